// What visitors without an account may read of somebody's recording.
import { clone, isMessage, type DescMessage, type MessageShape } from '@bufbuild/protobuf';
import { SpeakerSchema, SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';

/** A copy that doesn't tell which speaker the organiser is, nor whose voice the organiser has registered. */
export function forStrangers<Desc extends DescMessage>(
  schema: Desc,
  message: MessageShape<Desc>,
): MessageShape<Desc> {
  const copy = clone(schema, message);
  hideWhoSpeaks(copy);
  return copy;
}

function hideWhoSpeaks(value: unknown): void {
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return;
  if (isMessage(value, SpeakerSchema)) {
    value.subject = SpeakerSubject.UNSPECIFIED;
    delete value.voiceprint;
  } else for (const inner of Object.values(value)) hideWhoSpeaks(inner);
}
