// What is being talked about, where somebody has named it in a few words: "Okay. The pancake breakfast."
import type { Material, Sentence } from './material';

/** After so many turns they may talk about something else that nobody has named. */
const subjectTurns = 12;
const sentencesBefore = 24;
const sentencesAfter = 12;

/** For each sentence the subject that stands over it, or an empty text. */
export function subjectsOf(material: Material, leader: string): string[] {
  let subject = '';
  let since = 0;
  return material.sentences.map((sentence) => {
    const named = subjectIn(material, sentence, leader);
    if (named) [subject, since] = [named, sentence.turn];
    return sentence.turn - since > subjectTurns ? '' : subject;
  });
}

/** Words that are new, and that lead into something: others take them up, or the same voice goes on. */
function subjectIn({ sentences, language, nameOf }: Material, sentence: Sentence, leader: string): string {
  const { reading, text, index, turn, words, line } = sentence;
  if (!language.headingIn) return '';
  if (reading.does === 'open subject') return reading.subject;
  const named = language.headingIn(text);
  const [before, after] = [sentences[index - 1], sentences[index + 1]];
  const goesOn = after?.turn === turn;
  // "Stickers?"
  const isProposal = language.isQuestion(text) && !goesOn && text.length <= named.length + 1;
  const isAnswer = before !== undefined && language.isQuestion(before.text);
  if (!named || isProposal || isAnswer || words.some(({ shown }) => nameOf(shown))) return '';
  const isSaidIn = (others: readonly Sentence[]) =>
    words.some(({ key }) => others.some((other) => other.values.has(key)));
  if (isSaidIn(sentences.slice(Math.max(0, index - sentencesBefore), index))) return '';
  const leads = line.voice !== '' && line.voice === leader;
  const isAnnounced = (leads && words.length > 1) || (goesOn && before?.turn !== turn);
  return isAnnounced || isSaidIn(sentences.slice(index + 1, index + 1 + sentencesAfter)) ? named : '';
}
