// What was said around a sentence: the answer that it got, and what led to it.
import type { Reply } from './language/language';
import { nameOfSpeaker, type Material, type Sentence } from './material';
import { isRealName } from './people';
import { lengthOf } from './wording';

/** After so many others have spoken, a reply answers something else. */
const replyWithinTurns = 2;
/** So far back stands what a conclusion ends. */
export const discussionTurns = 8;
const contextLength = 160;
const longestContext = 320;
/** Whoever speaks for long has left behind what was asked before. */
export const sentencesInMind = 30;

/** By others, in the last minute. */
export function saidBefore({ sentences }: Material, { index, turn }: Sentence): Sentence[] {
  return sentences
    .slice(Math.max(0, index - sentencesInMind), index)
    .filter((one) => one.turn >= turn - discussionTurns && one.turn !== turn);
}

/** As much of what was said before as one reads to know what "it" is, from where something is named. */
export function contextOf({ sentences, language }: Material, { index, turn }: Sentence): Sentence[] {
  const context: Sentence[] = [];
  let length = 0;
  for (let at = index - 1; at >= 0; at -= 1) {
    const before = sentences[at]!;
    if (before.turn < turn - discussionTurns) break;
    length += lengthOf(before.text);
    if (length > longestContext && context.length > 0) break;
    context.unshift(before);
    if (length >= contextLength && namesThing(before)) break;
  }
  const start = context.findIndex(namesThing);
  return context.slice(Math.max(0, start));

  function namesThing({ text, words }: Sentence): boolean {
    // The first word is large, whatever it is.
    return (
      words.some(({ isThing, shown }) => isThing && !text.startsWith(shown)) && !language.pointsBack(text)
    );
  }
}

export interface Answer {
  reply: Reply;
  sentence: Sentence;
}

/** How the next to speak took it; with a name, how that person did. */
export function replyTo(
  { sentences, language }: Material,
  sentence: Sentence,
  by?: string,
): Answer | undefined {
  // The next line of a text is no reply.
  if (sentence.line.place.in === 'text' && !sentence.line.voice) return undefined;
  for (let index = sentence.index + 1; index < sentences.length; index += 1) {
    const next = sentences[index];
    if (!next || next.turn > sentence.turn + replyWithinTurns) return undefined;
    if (next.turn === sentence.turn || (next.line.voice && next.line.voice === sentence.line.voice)) continue;
    if (by && isRealName(nameOfSpeaker(next.line)) && nameOfSpeaker(next.line) !== by) continue;
    const reply = language.reply(next.text);
    // "Ugh. Fine."
    const second = sentences[index + 1];
    if (reply === 'other' && second?.turn === next.turn)
      return { reply: language.reply(second.text), sentence: second };
    return { reply, sentence: next };
  }
  return undefined;
}

/** Who asks most leads the meeting, and has the last word more often than others. */
export function leaderOf({ sentences, language }: Material): string {
  const questions = new Map<string, number>();
  for (const { text, line } of sentences)
    if (language.isQuestion(text)) questions.set(line.voice, (questions.get(line.voice) ?? 0) + 1);
  const [first, second] = [...questions].sort(([, one], [, other]) => other - one);
  return first && first[1] > (second?.[1] ?? 0) ? first[0] : '';
}

/** Whoever speaks longer than that gives a lesson or a talk. */
const mostOfADiscussion = 0.8;

/** Between people who can be told apart, of whom nobody speaks nearly all the time. */
export function isDiscussion({ sentences }: Material): boolean {
  const lengths = new Map<string, number>();
  for (const { text, line } of sentences)
    lengths.set(line.voice, (lengths.get(line.voice) ?? 0) + text.length);
  const all = [...lengths.values()].reduce((sum, length) => sum + length, 0);
  return !lengths.has('') && Math.max(0, ...lengths.values()) < all * mostOfADiscussion;
}
