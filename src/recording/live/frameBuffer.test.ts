import { expect, test } from 'vitest';
import { FrameBuffer } from './frameBuffer';

/** Ten frames fit. */
function buffer(): FrameBuffer {
  return new FrameBuffer(100);
}

function record(frames: FrameBuffer, count: number): boolean {
  return Array.from({ length: count }, () => frames.add(new Uint8Array(10))).some(Boolean);
}

function send(frames: FrameBuffer, count = Infinity): number[] {
  const sent: number[] = [];
  for (let frame = frames.nextUnsent; frame && sent.length < count; frame = frames.nextUnsent) {
    sent.push(frame.sequence);
    frames.markSent();
  }
  return sent;
}

test('frames are sent once and in order, and on a new connection all that are kept, under the same numbers', () => {
  const frames = buffer();
  record(frames, 3);
  expect(send(frames)).toEqual([1, 2, 3]);
  record(frames, 9);
  expect(send(frames, 2)).toEqual([4, 5]);
  frames.connectionLost();
  frames.sendAllAgain();
  expect(send(frames)).toEqual([3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
});

test('only sound that was never sent counts as lost when it has to go', () => {
  const frames = buffer();
  record(frames, 10);
  send(frames);
  frames.connectionLost();
  frames.sendAllAgain();
  expect(record(frames, 10)).toBe(false);
  expect(record(frames, 1)).toBe(true);
  // Sent again, but nobody knows whether it arrived.
  frames.sendAllAgain();
  send(frames);
  frames.connectionLost();
  frames.sendAllAgain();
  expect(record(frames, 1)).toBe(true);
});

test('a session that the service has lost goes on with what it has not heard', () => {
  const frames = buffer();
  record(frames, 6);
  send(frames);
  frames.connectionLost();
  record(frames, 2);
  // A connection that ends before the service says anything changes nothing.
  frames.sendAllAgain();
  send(frames);
  frames.connectionLost();
  frames.startAnewFrom(frames.unheardFrom);
  expect(send(frames)).toEqual([1, 2]);
  expect(frames.lastSequence).toBe(2);

  frames.serviceAnswered();
  expect(frames.unheardFrom).toBe(1);
});

test('a session that the service has ended is followed by new sound alone', () => {
  const frames = buffer();
  record(frames, 6);
  send(frames, 5);
  frames.startAnewFrom(frames.neverSentFrom);
  record(frames, 1);
  expect(send(frames)).toEqual([1, 2]);
});

test('a pause keeps its length in a new session, too', () => {
  const frames = buffer();
  record(frames, 2);
  frames.add(new Uint8Array(10), 78);
  frames.startAnewFrom(2);
  record(frames, 1);
  expect(send(frames)).toEqual([1, 80, 81]);
});

test('a frame that is larger than the whole buffer is kept alone, an empty one not at all', () => {
  const frames = new FrameBuffer(5);
  frames.add(new Uint8Array(0));
  expect(frames.nextUnsent).toBeUndefined();
  record(frames, 2);
  expect(frames.nextUnsent?.sequence).toBe(2);
});
