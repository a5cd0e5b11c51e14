// What was said around a sentence: the answer that it got, and what led to it.
import type { Reply } from './language/language';
import { nameOfSpeaker, type Material, type Sentence } from './material';
import { isRealName } from './people';

/** After so many others have spoken, a reply answers something else. */
export const replyWithinTurns = 2;
/** So far back stands what a conclusion ends. */
export const discussionTurns = 8;
/** Whoever speaks for long has left behind what was asked before. */
export const sentencesInMind = 30;

/** By others, in the last minute. */
export function saidBefore({ sentences }: Material, { index, turn }: Sentence): Sentence[] {
  return sentences
    .slice(Math.max(0, index - sentencesInMind), index)
    .filter((one) => one.turn >= turn - discussionTurns && one.turn !== turn);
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

export function isWanted(answer: Answer | undefined): boolean {
  return answer?.reply === 'consents' || answer?.reply === 'agrees';
}

export function isPromise({ reading }: Sentence): boolean {
  return reading.does === 'task' && reading.owner.who === 'speaker';
}

/** "One euro or two?", "shall we take the blue one?" */
export function isOpenChoice({ reading }: Sentence): boolean {
  return reading.does === 'propose' || (reading.does === 'ask' && reading.isChoice);
}

export function haveCommon(one: Sentence, other: Sentence): boolean {
  return [...other.values].some((value) => one.values.has(value));
}
