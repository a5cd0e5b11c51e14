// What is being talked about, where somebody has named it in a few words: "Okay. The pancake breakfast."
import type { Word } from './language/language';
import type { Material, Sentence } from './material';

/** After so many turns without a word of it they may talk about something else. */
const quietTurns = 5;
/** "Let's start with the maps" holds longer than a word that is only named. */
const quietTurnsOfOpened = 8;
const sentencesBefore = 24;
const sentencesAfter = 12;

/**
 * For each sentence the subject that stands over it, or an empty text: none is better than a wrong one.
 * @param areOnlyNamed also takes "the pancake breakfast", and not only "next point, pricing"; in a long talk that is as often a joke
 */
export function subjectsOf(material: Material, leader: string, { areOnlyNamed = true } = {}): string[] {
  const { language, sentences } = material;
  let subject = '';
  let keys: string[] = [];
  let lastSaid = 0;
  let longestQuiet = quietTurns;
  return sentences.map((sentence) => {
    const { turn, values } = sentence;
    const isOpened = sentence.reading.does === 'open subject';
    const named = areOnlyNamed || isOpened ? newNameIn(material, sentence) : '';
    if (named) {
      longestQuiet = isOpened ? quietTurnsOfOpened : quietTurns;
      // Whatever else is named ends the subject before it.
      subject = isAnnounced(material, sentence, leader) ? named : '';
      keys = language.contentWords(subject).map(({ key }) => key);
    }
    if (named || keys.some((key) => values.has(key))) lastSaid = turn;
    else if (turn - lastSaid > longestQuiet) subject = '';
    return subject;
  });
}

/** Words that stand alone, and are new. */
export function newNameIn(
  { sentences, language, nameOf }: Material,
  { reading, text, index, turn, words }: Sentence,
): string {
  if (!language.headingIn) return '';
  if (reading.does === 'open subject') return reading.subject;
  const named = language.headingIn(text);
  const [before, after] = [sentences[index - 1], sentences[index + 1]];
  // "Stickers?"
  const isProposal = language.isQuestion(text) && after?.turn !== turn && text.length <= named.length + 1;
  const isAnswer = before !== undefined && language.isQuestion(before.text);
  if (!named || isProposal || isAnswer || words.some(({ shown }) => nameOf(shown))) return '';
  return isSaidIn(sentences.slice(Math.max(0, index - sentencesBefore), index), words) ? '' : named;
}

/** Begins what somebody says, and is asked about or taken up: "Ugh" and "Shame" are not. */
function isAnnounced({ sentences, language }: Material, sentence: Sentence, leader: string): boolean {
  const { reading, index, turn, words, line } = sentence;
  if (reading.does === 'open subject') return true;
  const [before, after] = [sentences[index - 1], sentences[index + 1]];
  const isFirst = before?.turn !== turn || before.words.length === 0;
  const goesOn = after?.turn === turn;
  const leads = goesOn || (line.voice !== '' && line.voice === leader);
  const isTakenUp = isSaidIn(sentences.slice(index + 1, index + 1 + sentencesAfter), words);
  return isFirst && leads && (isTakenUp || (goesOn && language.isQuestion(after.text)));
}

function isSaidIn(others: readonly Sentence[], words: readonly Word[]): boolean {
  return words.some(({ key }) => others.some(({ values }) => values.has(key)));
}
