/*
 * Plays realtime events into the live state of a session and checks the lines, the open line and
 * the notes that result. Each event is built from its schema and applied to the state that the one
 * before it left, so a test can stop midway and go on from there.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { RealtimeEventSchema } from '../../../schema/gen/summary/v1/realtime_pb';
import { applyConferenceLiveEvent, nothingSaid, type ConferenceLiveState } from './liveState';

type Event = MessageInitShape<typeof RealtimeEventSchema>['event'];

/**
 * Sequence numbers begin at 1 in each call, also when it goes on from an earlier state.
 */
function after(events: Event[], state: ConferenceLiveState = nothingSaid): ConferenceLiveState {
  return events.reduce<ConferenceLiveState>(
    (state, event, index) =>
      applyConferenceLiveEvent(
        state,
        create(RealtimeEventSchema, { sequence: BigInt(index + 1), event }),
        'en',
      ),
    state,
  );
}

const said = (text: string, segmentId = ''): Event => ({ case: 'asrFinal', value: { segmentId, text } });
const words = ({ segments }: ConferenceLiveState) => segments.map(({ text }) => text);

test('the open line gives way to the settled one, and its punctuation to the line before', () => {
  const open = after([said('The tide turns', 'a'), { case: 'asrPartial', value: { text: 'at no' } }]);
  // The id ends in 2, as the open line came with the second event.
  expect(open.partial).toMatchObject({ id: 'partial-2', text: 'at no', partial: true });
  const settled = after([said('. At noon', 'b'), said('!')], open);
  expect(settled.partial).toBeNull();
  // The leading full stop went to the line before, and the lone '!' closed the last line instead
  // of opening a third.
  expect(words(settled)).toEqual(['The tide turns.', 'At noon!']);
  // The recogniser takes back what it could not understand.
  expect(after([{ case: 'asrPartial', value: {} }], open).partial).toBeNull();
});

test('a correction takes the place of what it replaces, and notes lose only words that are gone', () => {
  const cite = (segmentId: string) =>
    ({ locator: { case: 'transcriptRange', value: { segmentId } } }) as const;
  const upserts = [{ blockId: 'note', markdown: 'Tides', sources: [cite('a'), cite('b')] }];
  const notes: Event = {
    case: 'liveSummary',
    value: { revision: 1n, change: { case: 'blocks', value: { full: true, upserts } } },
  };
  const before = after([said('Tights', 'a'), said('turn', 'b'), said('twice', 'c'), notes]);
  const revise = (replaces: string[]): Event => ({
    case: 'asrRevision',
    value: { replaces, segments: [{ segmentId: 'a', text: 'Tides turn' }] },
  });
  const corrected = after([revise(['a', 'b'])], before);
  // One line stands where two were, still ahead of the third.
  expect(words(corrected)).toEqual(['Tides turn', 'twice']);
  // The note cited a and b; b is gone, while a lives on in the correction.
  expect(corrected.summary.blocks[0]?.segment_ids).toEqual(['a']);
  // The very same object, not just an equal one: a correction of unknown lines changes nothing.
  expect(after([revise(['unknown'])], before)).toBe(before);
});
