// What stays of a moment: its words in pieces that can be found again, and what they tell about the user.
import {
  isUser,
  linesOf,
  nameOfSpeaker,
  readMaterial,
  type Material,
  type Sentence,
} from '../minutes/material';
import { isRealName } from '../minutes/people';
import { saidByUser } from '../minutes/suggestions';
import { distinctPhrases, mostTelling, vocabularyOf, type Vocabulary } from '../minutes/vocabulary';
import type { Line, MomentWords } from '../minutes/words';
import { factIn, type Fact } from './facts';
import { capitalised } from '../minutes/wording';

/** What one speaker said without a break, as long as an answer can quote it. */
export interface Passage {
  text: string;
  /** Empty when nobody knows whose words they are. */
  speaker: string;
  isUser: boolean;
  /** Where it was said in the recording; 0 in a text. */
  startMs: number;
}

export interface Topic {
  /** The same for all forms of its words. */
  key: string;
  name: string;
  mentions: number;
}

/** Something that the user said and that carries more than most. */
export interface Thought {
  text: string;
  quote: string;
  /** What it is about, the most frequent first. */
  topics: Topic['key'][];
}

export interface LearntFact extends Fact {
  quote: string;
}

export const speechFunctions = ['informing', 'exploring', 'deciding', 'acting', 'relating'] as const;
/** What speaking served. */
export type SpeechFunction = (typeof speechFunctions)[number];

export interface Learnt {
  passages: Passage[];
  topics: Topic[];
  thoughts: Thought[];
  facts: LearntFact[];
  /** For how long the user spoke, by what for. Empty where it isn't known who the user is. */
  spokenMs: Partial<Record<SpeechFunction, number>>;
}

export function learnFrom(words: MomentWords, startedAt: Date): Learnt {
  const passages = passagesOf(linesOf(words));
  // Somebody else's text tells nothing about the user.
  if (words.in === 'text' && words.kind === 'document')
    return { passages, topics: [], thoughts: [], facts: [], spokenMs: {} };

  const material = readMaterial(words, { startedAt });
  const vocabulary = vocabularyOf(material, material.sentences);
  const own = saidByUser({ material });
  return {
    passages,
    topics: topicsOf(vocabulary),
    thoughts: thoughtsOf(material, vocabulary, own),
    facts: own.flatMap((sentence) => {
      const fact = factIn(sentence.text);
      return fact ? [{ ...fact, quote: sentence.spoken }] : [];
    }),
    spokenMs: words.in === 'transcript' ? spokenMsOf(own) : {},
  };
}

/** Chinese characters say more each. */
const longestPassage = { letters: 400, characters: 140 };

/** "Okay", "Mm-hmm": tells nothing, and whoever is speaking goes on. */
const interjection =
  /^(?:ok|okay|yeah|yes|yep|no|right|hm+|m+|uh|huh|um+|oh|ah|sure|great|cool|alright|exactly|[嗯对好的是哦啊]+|うん|はい|ええ|네|응|예|sí|claro|vale|oui|d|accord|)$/iu;

function passagesOf(lines: readonly Line[]): Passage[] {
  const passages: (Passage & { voice: string })[] = [];
  for (const line of lines) {
    const text = line.text.trim();
    if (text.split(/[\s\p{P}]+/u).every((word) => interjection.test(word))) continue;
    const last = passages.at(-1);
    const isDense = /\p{Script=Han}|\p{Script=Hiragana}/u.test(text);
    const longest = isDense ? longestPassage.characters : longestPassage.letters;
    const follows = last?.voice === line.voice && last.text.length + text.length < longest;
    if (last && follows) {
      last.text += /[。！？，；]$/u.test(last.text) ? text : ` ${text}`;
      continue;
    }
    const name = nameOfSpeaker(line);
    passages.push({
      text,
      speaker: isRealName(name) ? name : '',
      isUser: isUser(line),
      startMs: line.startMs,
      voice: line.voice,
    });
  }
  return passages.map(({ voice: _voice, ...passage }) => passage);
}

/** Also what was said only once: over several moments it may come back. */
const mostTopics = 16;

function topicsOf({ phrases }: Vocabulary): Topic[] {
  return distinctPhrases(phrases, mostTopics).map(({ key, shown, sentences }) => ({
    key,
    name: capitalised(shown),
    mentions: sentences.length,
  }));
}

const mostThoughts = 4;
/** "Light rain." is no thought. */
const shortestThought = { letters: 25, characters: 9 };
const topicsOfAThought = 6;

function thoughtsOf(material: Material, vocabulary: Vocabulary, own: readonly Sentence[]): Thought[] {
  // Facts stand by themselves.
  const free = own.filter(
    ({ text }) =>
      !factIn(text) &&
      text.length >= (/\p{Script=Han}/u.test(text) ? shortestThought.characters : shortestThought.letters),
  );
  return mostTelling(material, vocabulary, free, mostThoughts).map((sentence) => ({
    text: capitalised(material.language.withoutLeadIn(sentence.text)),
    quote: sentence.spoken,
    topics: vocabulary.phrases
      .filter(({ sentences }) => sentences.includes(sentence))
      .slice(0, topicsOfAThought)
      .map(({ key }) => key),
  }));
}

const functionOfReading: Record<Sentence['reading']['does'], SpeechFunction> = {
  tell: 'informing',
  define: 'informing',
  warn: 'informing',
  'state purpose': 'informing',
  'open subject': 'informing',
  ask: 'exploring',
  propose: 'deciding',
  decide: 'deciding',
  task: 'acting',
  chat: 'relating',
  excuse: 'relating',
};

const feelings =
  /\b(?:happy|sad|glad|angry|proud|afraid|scared|worried|lonely|tired of|miss(?:ed)? you|love you|sorry|grateful|thank|congratulations|excited|disappointed|hurt|feel(?:ing)? (?:bad|good|better|awful|great))\b|开心|高兴|难过|生气|骄傲|害怕|担心|孤独|想你|爱你|对不起|抱歉|谢谢|感谢|恭喜|激动|失望|伤心|感觉很/i;
const wondering =
  /\b(?:maybe|perhaps|i wonder|what if|not sure|could be|might be|let['’]s see|i guess)\b|也许|可能|说不定|会不会|不确定|要不要|我在想/i;

function functionOf({ reading, text }: Sentence): SpeechFunction {
  if (reading.does !== 'tell') return functionOfReading[reading.does];
  if (feelings.test(text)) return 'relating';
  return wondering.test(text) ? 'exploring' : 'informing';
}

/** A line's time is divided among its sentences by their length. */
function spokenMsOf(own: readonly Sentence[]): Learnt['spokenMs'] {
  const spokenMs: Learnt['spokenMs'] = {};
  for (const sentence of own) {
    const { line, spoken } = sentence;
    const share = spoken.length / line.text.length;
    const purpose = functionOf(sentence);
    spokenMs[purpose] = (spokenMs[purpose] ?? 0) + line.durationMs * Math.min(1, share);
  }
  return spokenMs;
}
