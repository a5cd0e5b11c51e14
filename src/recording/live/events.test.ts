import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { beforeAll, expect, test } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import { ErrorSchema } from '../../schema/gen/common/v1/common_pb';
import { RealtimeTranscribeResultSchema } from '../../schema/gen/parlevo/v1/realtime_transcribe_pb';
import { expectedSequence, hearSpeech, nothingHeard, type Heard } from './events';
import type { LiveSummaryBlock } from './liveSummary';

type Payload = MessageInitShape<typeof RealtimeTranscribeResultSchema>['payload'];

beforeAll(() => startLanguage('en'));

function hear(payloads: Payload[], heard: Heard = nothingHeard): Heard {
  return payloads.reduce<Heard>(
    (before, payload, index) =>
      hearSpeech(
        before,
        create(RealtimeTranscribeResultSchema, { sequence: BigInt(index + 1), payload }),
        'own',
      ),
    heard,
  );
}

test('an open line changes until it is settled', () => {
  const open = hear([{ case: 'partial', value: { text: ' Hel ', speaker: { speakerId: '2' } } }]);
  expect(open.partialSegment).toMatchObject({ text: 'Hel', speaker: 'Speaker 2', partial: true });
  expect(hear([{ case: 'partial', value: { text: ' ' } }], open).partialSegment).toBeNull();
  expect(hear([{ case: 'segment', value: { text: '' } }], open)).toMatchObject(nothingHeard);

  const settled = hear(
    [
      { case: 'segment', value: { segmentId: 'a', text: 'Hello', speaker: { displayName: 'Maya' } } },
      { case: 'segment', value: { text: 'there' } },
    ],
    open,
  );
  expect(settled.partialSegment).toBeNull();
  expect(settled.segments).toEqual([
    { id: 'own:a', segment_id: 'own:a', text: 'Hello', speaker: 'Maya', speaker_subject: 'unspecified' },
    { id: 'final-own-2-1', text: 'there', speaker_subject: 'unspecified' },
  ]);
});

test('notes no longer cite a line that is gone, but still one that was only corrected', () => {
  const spoken = hear([
    { case: 'segment', value: { segmentId: 'a', text: 'Helo' } },
    { case: 'segment', value: { segmentId: 'b', text: 'wrld' } },
  ]);
  const note = { block_id: 'note', segment_ids: ['own:a', 'own:b'] } as LiveSummaryBlock;
  const heard = { ...spoken, liveSummary: { ...spoken.liveSummary, blocks: [note] } };
  const segments = [{ segmentId: 'a', text: 'Hello world' }, { text: ' ' }];
  const revised = hear([{ case: 'revision', value: { replaces: ['a', 'b', ''], segments } }], heard);
  expect(revised.segments.map(({ text }) => text)).toEqual(['Hello world']);
  expect(revised.liveSummary.blocks[0]!.segment_ids).toEqual(['own:a']);
});

test.each([
  ['17', 17],
  ['0', undefined],
  ['-3', undefined],
  ['', undefined],
  ['soon', undefined],
])('a lost session that expects "%s"', (text, sequence) => {
  expect(expectedSequence(create(ErrorSchema, { metadata: { expected_sequence: text } }))).toBe(sequence);
  expect(expectedSequence(create(ErrorSchema))).toBeUndefined();
});
