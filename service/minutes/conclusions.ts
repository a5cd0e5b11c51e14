// Whether a sentence says what a discussion has come to: many signs, each too weak alone.
import {
  acceptanceOf,
  haveCommon,
  isOpenChoice,
  isPromise,
  saidBefore,
  sentencesInMind,
  votesFor,
} from './exchange';
import type { Material, Sentence } from './material';
import { lengthOf } from './wording';

/** The weights and this sum were fitted to meetings whose decisions are known: most of what reaches it is one. */
const enoughSigns = 5;
/** "It stays." And not "it is". */
const shortestConclusion = 8;
/** So many turns before and after tell whether the talk has moved on. */
const turnsAround = 6;
/** Words of what was said before that come up again: with so many the talk is still about it. */
const stillTheMatter = 3;
/** Of a meeting, while people still say hello. */
const beginning = 0.06;
const shortAssent = 20;
/** In sentences. */
const shortWhile = 5;
/** Of a sentence by itself: below, it tells of something else, whatever is said around it. */
export const leastSound = -3;

export function isConclusion(material: Material, sentence: Sentence, leader: string): boolean {
  const { language, sentences, nameOf, usual } = material;
  const { text, words, values, line, turn, index } = sentence;
  const isAccepted = acceptanceOf(material, sentence) !== undefined;
  const isOffered = isAccepted && isOpenChoice(sentence);
  const sounds = language.soundsDecided?.(isOffered ? text.replace(/[?？]$/, '') : text) ?? 0;
  if (language.isUnfinished(text) || (values.size === 0 && lengthOf(text) < shortestConclusion)) return false;
  // "No objections here."
  if (language.reply(text) === 'consents' && values.size === 0) return false;
  // "Okay. Jonas." And not "then it's Jonas".
  if (sounds < 1 && values.size === words.filter(({ shown }) => nameOf(shown)).length) return false;
  if (sounds < leastSound) return false;
  if (language.isQuestion(text) && !isAccepted) return false;

  const before = saidBefore(material, sentence);
  const telling = [...values].filter((value) => !usual.has(value));
  const onTheMatter = before.filter((one) => telling.some((value) => one.values.has(value)));
  const takenUp = telling.filter((value) => onTheMatter.some((one) => one.values.has(value)));
  const last = sentences[index - 1];
  const lately = sentences.slice(Math.max(0, index - shortWhile), index).filter((one) => one.turn !== turn);
  const after = sentences.slice(index + 1, index + 1 + sentencesInMind);
  const votes = votesFor(material, sentence);

  const signs: [weight: number, holds: boolean][] = [
    // The sentence itself.
    [sounds, true],
    // Only what is said around it speaks for it.
    [-1, sounds <= 0],
    [3, line.voice === leader],
    [-3, index < Math.floor(sentences.length * beginning)],
    // "Okay. Christmas."
    [2, last?.turn === turn && last.text.length < shortAssent && language.reply(last.text) !== 'other'],

    // What it comes after.
    [1, before.some(isOpenChoice)],
    // "On the island, or against the outside wall? – Outside wall."
    [1, before.some((one) => isOpenChoice(one) && haveCommon(one, sentence))],
    [2, takenUp.length > 1],
    [2, new Set(onTheMatter.map((one) => one.line.voice)).size > 1],
    [-2, values.size > 0 && takenUp.length === 0],
    [-2, answersQuestion(material, sentence)],
    // It only tells when or how somebody does an errand.
    [-2, lately.some(({ reading }) => reading.does === 'task')],

    // What comes of it.
    [2, isAccepted],
    [5, isOffered],
    [1, votes.length > 0],
    [2, (votes.length > 1 && votes.some((vote) => vote !== 'nods')) || isPutToVote(material, sentence)],
    // "Then there's no trip. I'll write back and thank them."
    [2, after.some((one) => one.turn <= turn + 3 && isPromise(one))],
    // The same voice goes on to something else.
    [2, after[0]?.turn === turn],
    [1, after.some((one) => one.turn === turn && language.isQuestion(one.text))],
    [-1, after.some((one) => one.turn > turn && one.turn <= turn + turnsAround && haveCommon(one, sentence))],
    [-2, staysWithMatter(material, sentence)],
  ];
  return signs.reduce((sum, [weight, holds]) => sum + (holds ? weight : 0), 0) >= enoughSigns;
}

/** One that can't be settled by choosing: "What if it breaks? – Then we shut." And not "okay, then we shut". */
function answersQuestion({ sentences, language }: Material, { index, turn, text }: Sentence): boolean {
  const before = sentences[index - 1];
  const isAnswer = before?.turn !== turn && language.reply(text) !== 'nods';
  return isAnswer && before?.reading.does === 'ask' && !before.reading.isChoice;
}

/** "Two hundred pounds for the strikers. – Seconded. – Is anyone against?" */
function isPutToVote({ sentences, language }: Material, { index }: Sentence): boolean {
  const next = sentences
    .slice(index + 1, index + 1 + sentencesInMind)
    .find((one) => language.reply(one.text) === 'other');
  return next !== undefined && language.callsForVotes?.(next.text) === true;
}

/** Whoever has come to something moves on. */
function staysWithMatter({ sentences, usual }: Material, { index, turn }: Sentence): boolean {
  const near = sentences.slice(Math.max(0, index - sentencesInMind), index + sentencesInMind);
  const valuesBetween = (from: number, to: number) =>
    new Set(near.filter((one) => one.turn >= from && one.turn <= to).flatMap(({ values }) => [...values]));
  const before = valuesBetween(turn - turnsAround, turn);
  const again = [...valuesBetween(turn + 1, turn + turnsAround)].filter(
    (value) => before.has(value) && !usual.has(value),
  );
  return again.length >= stillTheMatter;
}
