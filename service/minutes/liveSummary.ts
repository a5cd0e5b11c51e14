// The notes that grow while people speak. What stands on the page stays: a passage is read once it is over, and its points come at the end.
import { create } from '@bufbuild/protobuf';
import {
  LiveSummaryBlockKind,
  LiveSummaryBlockType,
  RealtimeLiveSummaryBlocksSchema,
  type RealtimeLiveSummaryBlock,
  type RealtimeLiveSummaryBlocks,
} from '../../src/schema/gen/summary/v1/realtime_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import { findingsOf, type Findings, type Task } from './conversation';
import { knownTimeZone, localDay } from './dates';
import { detectLanguage } from './language/detect';
import type { SpokenLanguage } from './language/language';
import {
  formulasIn,
  linesOfTranscript,
  nameOfSpeaker,
  referencesTo,
  sentencesOf,
  type Material,
  type Sentence,
} from './material';
import { block, deadlineBlocks, headingBlock, titleBlock } from './liveBlocks';
import { knownPeople } from './people';
import { distinctPhrases, mostTelling, vocabularyOf } from './vocabulary';
import type { Line } from './words';
import { capitalised, escaped } from './wording';

/** Goes into `RealtimeLiveSummaryPayload` and `RealtimeLiveSummary` alike. */
export interface LiveSummaryUpdate {
  revision: bigint;
  blocks: RealtimeLiveSummaryBlocks;
  final: boolean;
}

/** One for each recording; it lives as long as the recording, over all its sessions. */
export interface LiveSummary {
  /** Takes the final segments that are new since the last call; answers an update when they are worth one. */
  hear(segments: readonly TranscriptSegment[]): LiveSummaryUpdate | undefined;
  /** Everything once more, for a client that joins or lost a revision; nothing while there is nothing to show. */
  whole(): LiveSummaryUpdate | undefined;
  /** The last update, whole, after the last segment. */
  finish(): LiveSummaryUpdate | undefined;
}

export interface AboutRecording {
  startedAt: Date;
  timeZone?: string;
  /** Stands over the notes; without one they begin with their first section. */
  title?: string;
  /** Where numbering goes on after a restart of the service; pages ignore updates that are not newer than what they have. */
  afterRevision?: bigint;
}

/** Two or three sentences, of which one is worth a note: so the page moves about every ten seconds. */
const passageMs = 7000;
const passageLength = 110;
/** Fewer words say nothing, however long they took. */
const leastPassageLength = 50;
/** A passage that ends with a question waits for the answer, but not for ever. */
const answerWithinMs = 20_000;
/** So much talk shows what it is about. Shorter pieces use other words each time. */
const stretchLength = 600;
/** Only a section of some length can be left behind. */
const leastPointsBeforeDrift = 6;
const drifted = 0.06;
/** Sentences; the last ten minutes or so. */
const enoughToName = 200;

interface Section {
  /** The first notes have none, until it is clear what people talk about. */
  heading?: RealtimeLiveSummaryBlock;
  /** Somebody named the subject; a heading made of frequent words is made anew once more of them were heard. */
  isAnnounced: boolean;
  sentences: Sentence[];
  words: Set<string>;
  /** What was said in it since somebody last looked whether it is still about the same. */
  latest: Sentence[];
  points: number;
}

interface Subject {
  title: string;
  isAnnounced: boolean;
}

export function startLiveSummary(about: AboutRecording): LiveSummary {
  const timeZone = knownTimeZone(about.timeZone);
  const blocks: RealtimeLiveSummaryBlock[] = [];
  /** One line of each speaker, so that their names are known in every passage. */
  const voices = new Map<string, Line>();
  const tasks: Task[] = [];
  let pending: Line[] = [];
  let linesHeard = 0;
  let language: SpokenLanguage | undefined;
  let section = newSection();
  /** Of the next section; nothing worth a note was said about it yet. */
  let next: Subject | undefined;
  /** How often each word came in the whole recording: what comes back is worth a note. */
  const counts = new Map<string, number>();
  /** What is said again is in the notes already. */
  const noted = new Set<string>();
  let revision = about.afterRevision ?? 0n;
  let isShown = false;
  let isFinished = false;

  function update(upserts: RealtimeLiveSummaryBlock[], full: boolean): LiveSummaryUpdate {
    revision += 1n;
    isShown = true;
    const change = create(RealtimeLiveSummaryBlocksSchema, { upserts, full });
    return { revision, final: isFinished, blocks: change };
  }

  /** Adds the blocks of the passage to the notes; answers those that are new or changed. */
  function closePassage(): RealtimeLiveSummaryBlock[] {
    const material = readPassage();
    pending = [];
    for (const key of wordsOf(material.sentences)) counts.set(key, (counts.get(key) ?? 0) + 1);
    return partsOf(material).flatMap(addPart);
  }

  function addPart(part: Material): RealtimeLiveSummaryBlock[] {
    const findings = findingsOf(part);
    const points = pointsOf(part, findings, counts, noted);
    const opening = part.sentences[0]?.reading;
    if (opening?.does === 'open subject' && opening.subject)
      next = { title: opening.subject, isAnnounced: true };
    if (points.length === 0) return [];

    const changed: RealtimeLiveSummaryBlock[] = [];
    const add = (block: RealtimeLiveSummaryBlock) => {
      blocks.push(block);
      changed.push(block);
    };
    if (next) {
      changed.push(...rename(part));
      const id = `section-${blocks.length + 1}`;
      const heading = headingBlock(id, capitalised(next.title), part.sentences[0]);
      section = newSection(heading, next.isAnnounced);
      next = undefined;
      add(heading);
    }
    for (const { sentence, kind } of points) {
      noted.add(sentence.text.toLowerCase());
      add(pointBlock(part, sentence, kind));
    }
    tasks.push(...findings.tasks);
    section.points += points.length;
    section.sentences.push(...part.sentences);
    section.latest.push(...part.sentences);
    return [...changed, ...lookBack(part)];
  }

  /** After some more talk: is it still about the same, and does its heading say so? */
  function lookBack(material: Material): RealtimeLiveSummaryBlock[] {
    const { heading, latest, words } = section;
    if (latest.reduce((sum, { text }) => sum + lengthOf(text), 0) < stretchLength) return [];
    section.latest = [];
    const title = frequentWords(material, latest);
    if (title && (!heading || turnsAway(section, latest))) {
      section.sentences.splice(-latest.length);
      next = { title, isAnnounced: false };
      return [];
    }
    const isFirstLook = words.size === 0;
    for (const key of wordsOf(latest)) words.add(key);
    return isFirstLook ? rename(material) : [];
  }

  function readPassage(): Material {
    // A greeting is little to go by; with the first notes the language is settled.
    if (!language || blocks.length === 0)
      language = detectLanguage(pending.map(({ text }) => text).join('\n'));
    const spoken = language;
    const nameOf = knownPeople([...voices.values(), ...pending], spoken);
    const firstLine = linesHeard - pending.length;
    const sentences = pending
      .flatMap((line, index) => sentencesOf(line, firstLine + index, spoken, nameOf))
      .map((sentence, index) => ({ ...sentence, index }));
    return {
      language,
      lines: pending,
      sentences,
      nameOf,
      formulas: formulasIn(sentences),
      spokenOn: localDay(about.startedAt, timeZone),
      timeZone,
    };
  }

  /** What was said in a section names it better than its first words. Nobody reads the same heading twice for nothing. */
  function rename(material: Material): RealtimeLiveSummaryBlock[] {
    const { heading, sentences, isAnnounced } = section;
    if (!heading || isAnnounced) return [];
    const title = capitalised(frequentWords(material, sentences.slice(-enoughToName)));
    if (!title || title === heading.content) return [];
    section.heading = { ...heading, content: title, markdown: `## ${escaped(title)}` };
    blocks[blocks.indexOf(heading)] = section.heading;
    return [section.heading];
  }

  function pointBlock(
    material: Material,
    sentence: Sentence,
    kind: LiveSummaryBlockKind,
  ): RealtimeLiveSummaryBlock {
    const name = voices.size > 1 ? nameOfSpeaker(sentence.line) : '';
    const words = escaped(material.language.withoutLeadIn(sentence.text));
    return block(`point-${blocks.length + 1}`, LiveSummaryBlockType.POINT, {
      markdown: name ? `**${escaped(name)}:** ${words}` : words,
      kind,
      speaker: name,
      sectionId: section.heading?.blockId,
      sources: referencesTo([sentence]),
    });
  }

  const whole = () => (isShown ? update([...blocks], true) : undefined);

  return {
    hear(segments) {
      const isFirst = !isShown;
      const changed: RealtimeLiveSummaryBlock[] = [];
      for (const line of linesOfTranscript(segments)) {
        pending.push(line);
        linesHeard += 1;
        if (!voices.has(line.voice)) voices.set(line.voice, line);
        if (isPassage(pending) && !waitsForAnswer(pending, readPassage)) changed.push(...closePassage());
      }
      if (changed.length === 0) return undefined;
      if (!isFirst) return update(changed, false);
      if (about.title) blocks.unshift(titleBlock(about.title));
      return update([...blocks], true);
    },
    whole,
    finish() {
      if (isFinished) return whole();
      isFinished = true;
      if (pending.length > 0) closePassage();
      if (blocks.length === 0) return undefined;
      if (about.title && !isShown) blocks.unshift(titleBlock(about.title));
      if (language) rename(readPassage());
      if (language) blocks.push(...deadlineBlocks(language, tasks, timeZone));
      return update([...blocks], true);
    },
  };
}

function isPassage(lines: readonly Line[]): boolean {
  const length = lines.reduce((sum, { text }) => sum + lengthOf(text), 0);
  return length >= passageLength || (length >= leastPassageLength && durationOf(lines) >= passageMs);
}

/** In Latin letters: a Chinese character says as much as three. */
function lengthOf(text: string): number {
  return text.length + 2 * (text.match(/\p{Script=Han}/gu)?.length ?? 0);
}

function durationOf(lines: readonly Line[]): number {
  const [first, last] = [lines[0], lines.at(-1)];
  return first && last ? last.startMs + last.durationMs - first.startMs : 0;
}

function waitsForAnswer(lines: readonly Line[], read: () => Material): boolean {
  if (durationOf(lines) >= answerWithinMs) return false;
  const open = read().sentences.findLast(
    ({ reading }) =>
      reading.does === 'ask' || reading.does === 'propose' || (reading.does === 'task' && !reading.settled),
  );
  return open !== undefined && open.line === lines.at(-1);
}

/** Where somebody opens a new subject, another part begins. */
function partsOf(material: Material): Material[] {
  const { sentences } = material;
  const starts = sentences
    .filter(({ reading, index }) => index === 0 || reading.does === 'open subject')
    .map(({ index }) => index);
  return starts.map((start, at) => ({
    ...material,
    sentences: sentences.slice(start, starts[at + 1]).map((sentence, index) => ({ ...sentence, index })),
  }));
}

function turnsAway({ points, words }: Section, latest: readonly Sentence[]): boolean {
  if (points < leastPointsBeforeDrift) return false;
  const now = wordsOf(latest);
  return now.filter((key) => words.has(key)).length < now.length * drifted;
}

function wordsOf(sentences: readonly Sentence[]): string[] {
  return sentences.flatMap(({ words }) => words.map(({ key }) => key));
}

function frequentWords(material: Material, sentences: readonly Sentence[]): string {
  const { phrases } = vocabularyOf(material, sentences);
  // One word is no subject because somebody said it twice.
  const often = phrases.filter(({ count, keys }) => count > (keys.length > 1 ? 1 : 2));
  return material.language.list(distinctPhrases(often, 2).map(({ shown }) => shown));
}

interface Point {
  sentence: Sentence;
  kind: LiveSummaryBlockKind;
}

function pointsOf(
  material: Material,
  { decisions, tasks, warnings }: Findings,
  counts: ReadonlyMap<string, number>,
  noted: ReadonlySet<string>,
): Point[] {
  const kinds = new Map<Sentence | undefined, LiveSummaryBlockKind>([
    ...warnings.map(({ sentence }) => [sentence, LiveSummaryBlockKind.RISK] as const),
    ...tasks.map(({ sentence }) => [sentence, LiveSummaryBlockKind.ACTION] as const),
    ...decisions.map(({ evidence }) => [evidence[0], LiveSummaryBlockKind.DECISION] as const),
  ]);
  const sentences = material.sentences.filter(({ text }) => !noted.has(text.toLowerCase()));
  const found = sentences.filter((sentence) => kinds.has(sentence));
  const others = sentences.filter((sentence) => !kinds.has(sentence));
  const telling = found.length > 0 ? [] : mostTelling(material, { phrases: [], counts }, others, 1);
  return [...found, ...telling]
    .sort((one, other) => one.index - other.index)
    .map((sentence) => ({ sentence, kind: kinds.get(sentence) ?? LiveSummaryBlockKind.INFO }));
}

function newSection(heading?: RealtimeLiveSummaryBlock, isAnnounced = false): Section {
  return { heading, isAnnounced, sentences: [], words: new Set(), latest: [], points: 0 };
}
