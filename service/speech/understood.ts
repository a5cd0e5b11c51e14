// Tells what somebody said from what the models invent: for them, music, noise and languages that they don't know are words, too.
import type { Utterance } from './listener';

type Judged = Pick<Utterance, 'text' | 'confidence'>;

/**
 * One line alone can be understood badly, or well by chance. So a line counts with its neighbours, and with a longer stretch of the
 * talk: in some languages, ten lines in a row can sound like English.
 */
const near = { lines: 10, leastShare: 0.6 };
const far = { lines: 50, leastShare: 0.5 };
/** While there are fewer lines than that to judge by, more of them must be understood. */
const leastShareOfFew = 0.65;

/** The share of words that were said surely. */
function shareUnderstood(lines: readonly Judged[]): number {
  let words = 0;
  let understood = 0;
  for (const { text, confidence } of lines) {
    const count = text.split(' ').length;
    words += count;
    understood += count * confidence;
  }
  return understood / words;
}

function isUnderstood(line: Judged, neighbours: readonly Judged[], stretch: readonly Judged[]): boolean {
  const leastShare = neighbours.length < near.lines ? leastShareOfFew : near.leastShare;
  return (
    line.text !== '' &&
    shareUnderstood(neighbours) >= leastShare &&
    shareUnderstood(stretch) >= far.leastShare
  );
}

/** Whether the words with which a talk begins can be shown while they are said. */
export const isSteady = ({ confidence }: Judged) => confidence >= near.leastShare;

/** Answers a function that gets one line after the other and tells whether it can be shown at once. */
export function createJudge(): (line: Judged) => boolean {
  const last: Judged[] = [];
  return (line) => {
    last.push(line);
    if (last.length > far.lines) last.shift();
    return isUnderstood(line, last.slice(-near.lines), last);
  };
}

/** Those that can stay, once all lines of a recording are known: what came after a line tells as much as what came before it. */
export function understoodLines<Line extends Judged>(lines: readonly Line[]): Line[] {
  const around = (index: number, count: number) =>
    lines.slice(Math.max(0, index - count / 2), index + count / 2 + 1);
  return lines.filter((line, index) =>
    isUnderstood(line, around(index, near.lines), around(index, far.lines)),
  );
}
