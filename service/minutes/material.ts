// What minutes are made from: the lines of a transcript or a text, taken apart into sentences that know where they stand.
import { create } from '@bufbuild/protobuf';
import { SpeakerSchema, SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import {
  SourceReferenceSchema,
  TextRangeSchema,
  TranscriptRangeSchema,
  type SourceReference,
} from '../../src/schema/gen/summary/v1/source_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import { knownTimeZone, localDay, type Day } from './dates';
import { detectLanguage } from './language/detect';
import type { SpokenLanguage, NameLookup, Reading, Word } from './language/language';
import { knownPeople } from './people';
import { capitalised } from './wording';
import type { Line, MomentWords } from './words';

/** Words and where they stand. */
export interface Passage {
  index: number;
  line: Line;
  /** As it stands in the line. */
  spoken: string;
  offset: number;
}

export interface Sentence extends Passage {
  /** Counts the changes of speaker: what somebody says without a break is one turn, however many lines it has. */
  turn: number;
  /** Its first words, where a pause has put them on a line of their own. */
  begunIn?: Passage;
  /** The same words without fillers. */
  text: string;
  words: Word[];
  /** What can be chosen among: its words, numbers and days. */
  values: ReadonlySet<string>;
  reading: Reading;
}

export interface Material {
  language: SpokenLanguage;
  lines: Line[];
  sentences: Sentence[];
  nameOf: NameLookup;
  /** "Okay, next one": said again and again, word for word. Such sentences hold the talk together and tell nothing. */
  formulas: ReadonlySet<string>;
  /** Words and numbers that run through the whole talk: whoever says them need not speak of the same matter. */
  usual: ReadonlySet<string>;
  /** The day on which "tomorrow" was said. */
  spokenOn: Day;
  timeZone: string | undefined;
}

export function linesOfTranscript(segments: readonly TranscriptSegment[]): Line[] {
  return segments
    .filter(({ text }) => text.trim())
    .map(({ text, speaker, startMs, durationMs, segmentId, confidence }) => ({
      text,
      speaker,
      voice: speaker?.speakerId || speaker?.displayName || '',
      startMs: Number(startMs),
      durationMs: Number(durationMs ?? 0n),
      confidence,
      place: { in: 'transcript', segmentId },
    }));
}

/** A heading, a quotation, a list entry, a box to tick. */
const lineMark =
  /^\s*(?:(#{1,6})\s+|>\s?|(?:[-*+•·]\s+|\d{1,3}(?:[)、]|\.(?! (?:jan|feb|mar|apr|ma[yi]|jun|jul|aug|sep|o[ck]t|nov|de[cz])))\s*)?(?:\[([ x✓])\]\s*)?)/i;

/** "Anna: …", also with the time that meeting programs write beside the name. */
const time = String.raw`[[(]?(?:\d{1,2}:)?\d{1,2}:\d\d[\])]?`;
const spokenBy = new RegExp(
  String.raw`^\s*(?:${time}\s+)?(\p{L}[\p{L}\p{M}.'’-]*(?: (?!\d+:\d)[\p{L}\p{M}\d.'’-]+){0,3})(?:\s+${time})?\s*[:：]\s*(?=\S)`,
  'u',
);

/** Every paragraph or list entry is a line of its own. Offsets count as JavaScript counts: in UTF-16 units. */
function linesOfText(text: string, isDocument: boolean): Line[] {
  const paragraphs = [...text.matchAll(/[^\r\n]+/g)];
  const isTranscript = isConversation(paragraphs.map(([paragraph]) => spokenBy.exec(paragraph)?.[1]));
  let speaker: Line['speaker'];
  return paragraphs.flatMap(({ 0: line, index }) => {
    const spoken = isTranscript ? spokenBy.exec(line) : null;
    const [mark = '', heading, box] = spoken ?? lineMark.exec(line) ?? [];
    if (spoken) speaker = create(SpeakerSchema, { displayName: spoken[1] });
    const words = line.slice(mark.length);
    if (!words.trim()) return [];
    const ticked = box === ' ' ? 'to do' : 'done';
    return {
      text: words,
      speaker,
      voice: speaker?.displayName ?? '',
      startMs: 0,
      durationMs: 0,
      place: { in: 'text', offset: index + mark.length },
      mark: spoken ? undefined : heading ? 'heading' : box ? ticked : undefined,
      isQuoted: isDocument && !isTranscript,
    };
  });
}

/** "Date: …, Place: …" are no speakers: these come back. */
function isConversation(names: readonly (string | undefined)[]): boolean {
  const spoken = names.filter((name) => name !== undefined);
  const speakers = new Set(spoken).size;
  return speakers > 1 && spoken.length > speakers && spoken.length >= names.length / 2;
}

export function linesOf(words: MomentWords, userName = ''): Line[] {
  const lines =
    words.in === 'text'
      ? linesOfText(words.text, words.kind === 'document')
      : linesOfTranscript(words.segments);
  return lines.some(isUser) ? lines : lines.map((line) => asUsers(line, userName));
}

/** "Maria: …" is the user, who is called Maria Lund. */
function asUsers(line: Line, userName: string): Line {
  const name = nameOfSpeaker(line).toLowerCase();
  const isTheirs =
    name !== '' && [userName, userName.split(' ')[0]!].some((one) => one.toLowerCase() === name);
  return isTheirs ? { ...line, speaker: { ...line.speaker!, subject: SpeakerSubject.SELF } } : line;
}

export function readMaterial(
  words: MomentWords,
  { startedAt, timeZone: timeZoneName, userName }: { startedAt: Date; timeZone?: string; userName?: string },
): Material {
  const timeZone = knownTimeZone(timeZoneName);
  const lines = linesOf(words, userName);
  const languageTag =
    words.in === 'text' ? '' : words.segments.find((line) => line.detectedLanguage)?.detectedLanguage;
  const language = detectLanguage(lines.map(({ text }) => text).join('\n'), languageTag);
  const nameOf = knownPeople(lines, language);
  const sentences = sentencesOf(lines, language, nameOf);
  return {
    language,
    lines,
    sentences,
    nameOf,
    formulas: formulasIn(sentences),
    usual: usualIn(sentences),
    spokenOn: localDay(startedAt, timeZone),
    timeZone,
  };
}

/** Who wants to be heard says it twice, perhaps three times. */
const mostRepeats = 3;

export function formulasIn(sentences: readonly Sentence[]): Set<string> {
  const counts = new Map<string, number>();
  for (const { text } of sentences) counts.set(text, (counts.get(text) ?? 0) + 1);
  return new Set([...counts].filter(([, count]) => count > mostRepeats).map(([text]) => text));
}

const mostAboutOneMatter = 10;

export function usualIn(sentences: readonly Sentence[]): Set<string> {
  const counts = new Map<string, number>();
  for (const { values } of sentences)
    for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return new Set([...counts].filter(([, count]) => count > mostAboutOneMatter).map(([value]) => value));
}

export function sentencesOf(
  lines: readonly Line[],
  language: SpokenLanguage,
  nameOf: NameLookup,
): Sentence[] {
  const sentences: Sentence[] = [];
  const stop = language.wordSpace ? '.' : '。';
  let turn = 0;
  lines.forEach((line, at) => {
    const lineBefore = lines[at - 1];
    if (lineBefore && (line.voice === '' || line.voice !== lineBefore.voice)) turn += 1;
    const textOf = ({ spoken, isBegun, isCut }: Piece) => {
      const text = language.tidy(withoutMarkup(line, spoken)) + (isCut ? stop : '');
      return isBegun ? capitalised(text) : text;
    };
    const read = (piece: Piece) => readingOf(line, textOf(piece), language, nameOf);
    // A heading or a to-do is one thing, whatever full stops it has.
    const pieces: Piece[] = line.mark
      ? [{ spoken: line.text.trim(), offset: 0 }]
      : splitSentences(line.text).flatMap((piece) => cutAtSeams(piece, language, read));
    for (const piece of pieces) {
      const { spoken, offset } = piece;
      let text = textOf(piece);
      if (!/[\p{L}\p{N}]/u.test(text)) continue;
      let before = sentences.at(-1);
      let begunIn: Passage | undefined;
      if (before?.turn === turn && before.line !== line && language.isUnfinished(before.text)) {
        begunIn = before;
        const end = text.startsWith('I') ? text : text.charAt(0).toLowerCase() + text.slice(1);
        text = before.text.replace(/[.,。，]$/, '') + language.wordSpace + end;
        sentences.pop();
        before = sentences.at(-1);
      }
      // A short "okay" is often too little to know the voice by.
      const isOneTurn = before?.turn === turn || (before?.line.voice === '' && before.turn === turn - 1);
      sentences.push({
        index: sentences.length,
        line,
        turn,
        spoken,
        offset,
        begunIn,
        text,
        words: language.contentWords(text),
        values: new Set(language.valuesIn(text)),
        reading: readingAfter(isOneTurn ? before!.text : '', line, text, language, nameOf),
      });
    }
  });
  return sentences;
}

interface Piece {
  spoken: string;
  offset: number;
  /** Another piece of the same sentence stands before it. */
  isBegun?: boolean;
  /** Another one follows. */
  isCut?: boolean;
}

/** A sentence with more of them is a text without full stops. */
const mostSeams = 10;

/** "I'll call him tomorrow, please send me the address by Friday": each errand has an owner and a day of its own. */
function cutAtSeams(piece: Piece, language: SpokenLanguage, read: (piece: Piece) => Reading): Piece[] {
  const { spoken, offset } = piece;
  const seams = language.seam ? [...spoken.matchAll(language.seam)] : [];
  if (seams.length === 0 || seams.length > mostSeams || !isTaskOrDecision(read(piece))) return [piece];
  for (const { 0: seam, index } of seams.toReversed()) {
    const end = index + seam.length;
    const first = { ...piece, spoken: spoken.slice(0, index), isCut: true };
    const rest = { ...piece, spoken: spoken.slice(end), offset: offset + end, isBegun: true };
    if (areTwoThings(language, read(first), read(rest))) return [...cutAtSeams(first, language, read), rest];
  }
  return [piece];
}

function isTaskOrDecision({ does }: Reading): boolean {
  return does === 'task' || does === 'decide';
}

function areTwoThings(language: SpokenLanguage, one: Reading, other: Reading): boolean {
  if (one.does !== 'task' || other.does !== 'task') return isTaskOrDecision(one) && isTaskOrDecision(other);
  const [first, second] = [one, other].map(({ owner }) => (owner.who === 'person' ? owner.name : owner.who));
  // One errand: "I'll write the letter and I'll send it", "海报我画，周四给你看草稿".
  const goesOn = language.wordSpace === '' || language.pointsBack(other.action);
  return first !== second || !goesOn;
}

/** "Good. Two euros." settles something, which "two euros" alone doesn't. */
function readingAfter(
  before: string,
  line: Line,
  text: string,
  language: SpokenLanguage,
  nameOf: NameLookup,
): Reading {
  const reading = readingOf(line, text, language, nameOf);
  const isAssent = language.reply(before) !== 'other' && language.valuesIn(before).length === 0;
  if (!isAssent || (reading.does !== 'tell' && reading.does !== 'propose')) return reading;
  const together = readingOf(line, before + language.wordSpace + text, language, nameOf);
  return together.does === 'propose' ? together : reading;
}

function readingOf(line: Line, text: string, language: SpokenLanguage, nameOf: NameLookup): Reading {
  if (line.mark === 'heading') return { does: 'open subject', subject: text.replace(/[:：]$/, '') };
  if (line.mark) return { does: 'task', owner: { who: 'nobody' }, action: text, settled: true };
  const reading = language.read(text, nameOf);
  const holdsForReaders = ['tell', 'ask', 'decide', 'define'].includes(reading.does);
  return line.isQuoted && !holdsForReaders ? { does: 'tell' } : reading;
}

function withoutMarkup({ place }: Line, text: string): string {
  if (place.in === 'transcript') return text;
  return text.replace(/!?\[([^[\]]*)\]\([^()]*\)/g, '$1').replace(/\*\*|__|`/g, '');
}

/** "Dr." and "e.g." end no sentence, nor does the point in "3.5" or in an initial, or the "?" in an address. */
const abbreviation =
  /(?<![\p{L}'’])(?:mr|mrs|ms|dr|prof|st|vs|etc|e\.g|i\.e|approx|inc|ltd|jr|sr|\p{Lu})\.$/iu;
/** As in "2. January" and "no. 5". */
const goesOn: [before: RegExp, after: RegExp][] = [
  [/(?<!\S)\d\d?\.$/, /^ (?:jan|feb|mar|apr|ma[yi]|jun|jul|aug|sep|o[ck]t|nov|de[cz])/i],
  [/(?<!\S)no\.$/i, /^ ?\d/],
];
const longestAbbreviation = 8;
const sentenceEnd = /(?:[。！？…]|[!?](?!\w))+["'”’」』)]*|\.+["'”’)]*(?=\s|$)/g;

/** Nobody says more in one sentence; a text without any full stop is taken in pieces. */
const longestSentence = 600;

export function splitSentences(text: string): { spoken: string; offset: number }[] {
  const sentences: { spoken: string; offset: number }[] = [];
  const lastLetter = text.trimEnd().length;
  let start = 0;
  const add = (end: number) => {
    while (start < end) {
      let piece = text.slice(start, Math.min(end, start + longestSentence));
      const lastSpace = piece.lastIndexOf(' ');
      if (start + piece.length < end && lastSpace > 0) piece = piece.slice(0, lastSpace);
      const spoken = piece.trim();
      if (spoken) sentences.push({ spoken, offset: start + piece.indexOf(spoken) });
      start += piece.length;
    }
  };
  for (const match of text.matchAll(sentenceEnd)) {
    const end = match.index + match[0].length;
    const before = text.slice(Math.max(start, end - longestAbbreviation), end);
    const isAbbreviation =
      match[0] === '.' &&
      end < lastLetter &&
      (abbreviation.test(before) ||
        goesOn.some(
          ([start, rest]) => start.test(before) && rest.test(text.slice(end, end + longestAbbreviation)),
        ));
    if (!isAbbreviation) add(end);
  }
  add(text.length);
  return sentences;
}

/** Sentences that follow each other in one line are one piece of evidence. */
export function referencesTo(sentences: readonly (Passage | Sentence)[]): SourceReference[] {
  const pieces: { line: Line; start: number; end: number; last: number }[] = [];
  const passages = sentences.flatMap((one) => ('begunIn' in one && one.begunIn ? [one.begunIn, one] : one));
  for (const { index, line, offset, spoken } of passages) {
    const end = offset + spoken.length;
    const piece = pieces.at(-1);
    if (piece?.line === line && index === piece.last + 1) Object.assign(piece, { end, last: index });
    else pieces.push({ line, start: offset, end, last: index });
  }
  return pieces.map(({ line, start, end }) =>
    create(SourceReferenceSchema, {
      text: line.text.slice(start, end),
      speaker: line.speaker,
      locator: locatorOf(line, start, end),
    }),
  );
}

export function referenceTo(sentence: Sentence): SourceReference | undefined {
  return referencesTo([sentence])[0];
}

function locatorOf(
  { place, startMs, durationMs }: Line,
  start: number,
  end: number,
): SourceReference['locator'] {
  if (place.in === 'text') {
    const value = { startOffset: BigInt(place.offset + start), length: BigInt(end - start) };
    return { case: 'textRange', value: create(TextRangeSchema, value) };
  }
  const value = { segmentId: place.segmentId, startMs: BigInt(startMs), durationMs: BigInt(durationMs) };
  return { case: 'transcriptRange', value: create(TranscriptRangeSchema, value) };
}

const longestMemo = 40;

/** One person who notes something down, and not a talk or a lesson. */
export function isMemo({ lines, sentences }: Pick<Material, 'lines' | 'sentences'>): boolean {
  return sentences.length <= longestMemo && new Set(lines.map(({ voice }) => voice)).size < 2;
}

export function nameOfSpeaker({ speaker }: Line): string {
  return speaker?.displayName ?? '';
}

export function isUser({ speaker }: Line): boolean {
  return speaker?.subject === SpeakerSubject.SELF;
}
