// A written meeting whose outcome is known: "Tom: Ninth, then. {D1}", and at its end "D1 The boiler is repaired on 9 December."
import { create } from '@bufbuild/protobuf';
import {
  TranscriptSegmentSchema,
  type TranscriptSegment,
} from '../../../src/schema/gen/summary/v1/transcript_pb';

export interface KnownMeeting {
  segments: readonly TranscriptSegment[];
  /** Decisions (D1, D2) and errands (T1) in the words of whoever knows them. */
  outcomes: ReadonlyMap<string, string>;
  /** By the id of the line, the outcomes that come about there. */
  marks: readonly string[][];
  startedAt: Date;
}

const millisecondsPerLetter = 65;

export function readMeeting(text: string): KnownMeeting {
  const [head = '', talk = '', end = ''] = text.split(/^---$/m);
  const language = /^language: (\w+)/m.exec(head)?.[1] ?? '';
  const startedAt = new Date(`${/^date: (\S+)/m.exec(head)?.[1]}T10:00:00Z`);
  const lines = talk.trim().split(/\n+/);
  let startMs = 0;
  const segments = lines.map((line, index) => {
    const [, name = '', words = ''] = /^([^:]+): *(.*)$/.exec(line) ?? [];
    const spoken = words.replace(/\s*\{\w+\}/g, '');
    const durationMs = spoken.length * millisecondsPerLetter;
    startMs += durationMs;
    return create(TranscriptSegmentSchema, {
      segmentId: String(index),
      text: spoken,
      speaker: { speakerId: name, displayName: name },
      startMs: BigInt(startMs - durationMs),
      durationMs: BigInt(durationMs),
      detectedLanguage: language,
    });
  });
  return {
    segments,
    outcomes: new Map(
      [...end.matchAll(/^([DT]\d+) (.+)$/gm)].map(([, id = '', outcome = '']) => [id, outcome]),
    ),
    marks: lines.map((line) => [...line.matchAll(/\{(\w+)\}/g)].map(([, id = '']) => id)),
    startedAt,
  };
}
