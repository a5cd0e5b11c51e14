/*
 * Runs the minutes service on written meetings whose outcome is known, and measures how many
 * outcomes it finds and how many listed items are right. Segment ids are line positions given by
 * readMeeting, so a transcript source leads back to the marks of its line. Counts run over all
 * meetings before the two ratios are taken.
 */
import fs from 'node:fs';
import { expect, test } from 'vitest';
import type { SourceReference } from '../../../src/schema/gen/summary/v1/source_pb';
import { minutesOf } from '../minutes';
import { readMeeting } from './knownMeeting';

/** None of these is among the meetings that the weights were learnt from. */
const unseen = fs
  .readFileSync(new URL('unseen.txt', import.meta.url), 'utf8')
  .split(/^(?=language: )/m)
  .map(readMeeting);

test('of meetings that it hasn’t learnt from, most of what came of them is found, and little else', () => {
  const [known, found] = [new Set<string>(), new Set<string>()];
  let [listed, right] = [0, 0];
  for (const [meeting, { segments, marks, outcomes, startedAt }] of unseen.entries()) {
    // "D1" comes back in one meeting after another; the meeting's position in front keeps them
    // apart.
    for (const id of outcomes.keys()) known.add(`${meeting} ${id}`);
    const { document } = minutesOf(
      { in: 'transcript', segments },
      { documentId: '1', momentId: '1', startedAt, timeZone: 'UTC', generatedAt: startedAt },
    );
    const outcomesAt = (sources: readonly SourceReference[], kind: string) =>
      sources.flatMap(({ locator }) =>
        locator.case === 'transcriptRange'
          ? marks[Number(locator.value.segmentId)]!.filter((id) => id.startsWith(kind))
          : [],
      );
    const items = document.templates.flatMap(({ template }) => {
      if (template.case === 'decisionsTemplate')
        return template.value.decisions.map(({ sources }) => outcomesAt(sources, 'D'));
      if (template.case === 'todoTemplate')
        return template.value.tasks.map(({ sources }) => outcomesAt(sources, 'T'));
      return [];
    });
    listed += items.length;
    // One marked source is enough. Two items on the same mark are both right, but the set counts
    // that outcome once as found.
    right += items.filter((ids) => ids.length > 0).length;
    for (const id of items.flat()) found.add(`${meeting} ${id}`);
  }
  expect(found.size / known.size).toBeGreaterThan(0.55);
  // Some of the others say the same a line before or after.
  expect(right / listed).toBeGreaterThan(0.65);
});
