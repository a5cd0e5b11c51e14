// What visitors without an account may read of somebody's recording.
import { clone, type DescMessage, type MessageShape } from '@bufbuild/protobuf';
import { reflect, type ReflectMessage } from '@bufbuild/protobuf/reflect';
import { SummarizeDocumentSchema, type SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';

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

/** @param title what strangers know the recording by; the mind map would tell them what its owner calls it */
export function minutesForStrangers(minutes: SummarizeDocument, title: string): SummarizeDocument {
  const copy = forStrangers(SummarizeDocumentSchema, minutes);
  for (const { template } of copy.templates)
    if (template.case === 'mindmapTemplate' && template.value.root) template.value.root.title = title;
  return copy;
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
