// Whether a sentence says what a discussion has come to: many signs, each too weak alone.
import {
  haveCommon,
  isOpenChoice,
  isPromise,
  isWanted,
  saidBefore,
  sentencesInMind,
  votesFor,
  type Answer,
} from './exchange';
import type { Material, Sentence } from './material';
import { lengthOf } from './wording';

const enoughSigns = 5;
/** "It stays." And not "it is". */
const shortestConclusion = 8;
/** A matter that is settled doesn't come up again for so long. */
const quietTurns = 6;
/** Who speaks for longer explains something. */
const sentencesInATurn = 4;
/** Of a meeting, while people still say hello. */
const beginning = 0.05;

export function isConclusion(
  material: Material,
  sentence: Sentence,
  answer: Answer | undefined,
  leader: string,
): boolean {
  const { language, sentences, nameOf, usual } = material;
  const { reading, text, words, values, line, turn, index } = sentence;
  const sounds = language.soundsDecided?.(text) ?? 0;
  // "No objections here."
  if (language.reply(text) === 'consents') return false;
  if (language.isUnfinished(text) || (values.size === 0 && lengthOf(text) < shortestConclusion)) return false;
  // "Okay. Jonas." And not "then it's Jonas".
  if (sounds < 3 && values.size === words.filter(({ shown }) => nameOf(shown)).length) return false;
  // "What about blue for the door? – Blue is fine."
  if (reading.does === 'propose' && isWanted(answer) && words.length > 1) return true;

  const before = saidBefore(material, sentence);
  const telling = [...values].filter((value) => !usual.has(value));
  const onTheMatter = before.filter((one) => telling.some((value) => one.values.has(value)));
  const takenUp = telling.filter((value) => onTheMatter.some((one) => one.values.has(value)));
  const next = sentences[index + 1];
  const after = sentences.slice(index + 1, index + 1 + sentencesInMind);
  const votes = votesFor(material, sentence);

  const signs: [weight: number, holds: boolean][] = [
    // The sentence itself.
    [sounds, true],
    [-1, sounds <= 0],
    [1, (language.choicesIn?.(text).size ?? 0) > 1],
    [2, line.voice === leader],
    [-2, index < sentences.length * beginning],
    [-2, [-sentencesInATurn, sentencesInATurn].some((away) => sentences[index + away]?.turn === turn)],

    // What it comes after.
    [1, before.some(isOpenChoice)],
    [1, takenUp.length > 1],
    [2, new Set(onTheMatter.map((one) => one.line.voice)).size > 1],
    [-1, values.size > 0 && takenUp.length === 0],
    [-4, answersQuestion(material, sentence)],
    // It only tells when or how somebody does what was just asked for.
    [-1, before.slice(-3).some(({ reading }) => reading.does === 'task')],

    // What comes of it.
    [1, isWanted(answer)],
    [3, answer?.reply === 'consents'],
    [2, votes.length > 1 && votes.some((vote) => vote !== 'nods')],
    [4, isPutToVote(material, sentence)],
    // "Then there's no trip. I'll write back and thank them."
    [2, after.some((one) => one.turn <= turn + 1 && isPromise(one))],
    // The same voice goes on to something else.
    [1, next?.turn === turn],
    [-2, after.some((one) => one.turn > turn && one.turn <= turn + quietTurns && haveCommon(one, sentence))],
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
function isPutToVote({ sentences, language }: Material, { index, text }: Sentence): boolean {
  const isProposal = (said: string) => language.reply(said) === 'other';
  const next = sentences.slice(index + 1, index + 1 + sentencesInMind).find((one) => isProposal(one.text));
  return isProposal(text) && next !== undefined && language.callsForVotes?.(next.text) === true;
}
