// What visitors without an account may read of somebody's recording.
import { clone, type DescMessage, type MessageShape } from '@bufbuild/protobuf';
import { reflect, type ReflectMessage } from '@bufbuild/protobuf/reflect';
import { SummarizeDocumentSchema, type SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import type { Transcript } from '../../src/schema/gen/summary/v1/transcript_pb';
import { withoutTakenOut, type OldLines, type PublicMinutes } from './stillSaid';

/**
 * They tell which speaker is its owner, whose voices he has registered, whose accounts are meant, where else he keeps his tasks,
 * and which words he has corrected.
 */
const ownFields = new Set([
  'Speaker.subject',
  'Speaker.voiceprint',
  'MeetingParticipant.user_id',
  'Task.assignee_user_id',
  'Decision.owner_user_id',
  'RiskIssue.owner_user_id',
  'Task.external_task',
  'Transcript.user_edited',
  'TranscriptSegment.origin',
  'TranscriptSegment.last_edited_at',
]);

/** A copy without what is nobody's business but its owner's. */
export function forStrangers<Desc extends DescMessage>(
  schema: Desc,
  message: MessageShape<Desc>,
): MessageShape<Desc> {
  const copy = clone(schema, message);
  clearOwnFields(reflect(schema, copy));
  return copy;
}

/**
 * Minutes as they may be read beside the transcript as it is now.
 * @param givenTitle what strangers know the recording by; the mind map would tell them what its owner calls it
 */
export function minutesForStrangers(
  { document, summary = '', oldLines }: { document: SummarizeDocument; summary?: string; oldLines: OldLines },
  transcript: Transcript | undefined,
  givenTitle: string,
): PublicMinutes & { title: string } {
  const copy = { document: forStrangers(SummarizeDocumentSchema, document), summary };
  const minutes = transcript ? withoutTakenOut(copy, transcript, oldLines) : copy;
  // Where nobody has given it a name, it bears that of its minutes.
  const title = givenTitle === document.title ? minutes.document.title : givenTitle;
  for (const { template } of minutes.document.templates)
    if (template.case === 'mindmapTemplate' && template.value.root) template.value.root.title = title;
  return { ...minutes, title };
}

function clearOwnFields(message: ReflectMessage): void {
  for (const field of message.fields) {
    if (!message.isSet(field)) continue;
    if (ownFields.has(`${field.parent.name}.${field.name}`)) message.clear(field);
    else if (field.fieldKind === 'message') clearOwnFields(message.get(field));
    else if (field.fieldKind === 'list' && field.listKind === 'message')
      for (const item of message.get(field)) clearOwnFields(item as ReflectMessage);
  }
}
