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
import { findingsOf, type Findings } from './conversation';
import { knownTimeZone, localDay } from './dates';
import { detectLanguage } from './language/detect';
import type { SpokenLanguage } from './language/language';
import {
  formulasIn,
  linesOfTranscript,
  nameOfSpeaker,
  referencesTo,
  sentencesOf,
  usualIn,
  type Material,
  type Sentence,
} from './material';
import { block, deadlineBlocks, headingBlock, titleBlock } from './liveBlocks';
import { knownPeople } from './people';
import { mostTelling } from './vocabulary';
import type { Task } from './tasks';
import type { Line } from './words';
import { capitalised, escaped, lengthOf } from './wording';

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
const answerWithinMs = 15_000;

export function startLiveSummary(about: AboutRecording): LiveSummary {
  const timeZone = knownTimeZone(about.timeZone);
  const blocks: RealtimeLiveSummaryBlock[] = [];
  /** One line of each speaker, so that their names are known in every passage. */
  const voices = new Map<string, Line>();
  const tasks: Task[] = [];
  let pending: Line[] = [];
  let language: SpokenLanguage | undefined;
  let heading: RealtimeLiveSummaryBlock | undefined;
  /** Announced; nothing worth a note was said about it yet. */
  let subject = '';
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
    if (opening?.does === 'open subject' && opening.subject) subject = opening.subject;
    if (points.length === 0) return [];

    const added: RealtimeLiveSummaryBlock[] = [];
    const add = (block: RealtimeLiveSummaryBlock) => {
      blocks.push(block);
      added.push(block);
    };
    if (subject) {
      heading = headingBlock(`section-${blocks.length + 1}`, capitalised(subject), part.sentences[0]);
      subject = '';
      add(heading);
    }
    for (const { sentence, kind } of points) {
      noted.add(sentence.text.toLowerCase());
      add(pointBlock(part, sentence, kind));
    }
    tasks.push(...findings.tasks);
    return added;
  }

  function readPassage(): Material {
    // A greeting is little to go by; with the first notes the language is settled.
    if (!language || blocks.length === 0)
      language = detectLanguage(pending.map(({ text }) => text).join('\n'));
    const spoken = language;
    const nameOf = knownPeople([...voices.values(), ...pending], spoken);
    const sentences = sentencesOf(pending, spoken, nameOf);
    return {
      language,
      lines: pending,
      sentences,
      nameOf,
      formulas: formulasIn(sentences),
      usual: usualIn(sentences),
      spokenOn: localDay(about.startedAt, timeZone),
      timeZone,
    };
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
      sectionId: heading?.blockId,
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
      if (language) blocks.push(...deadlineBlocks(language, tasks, timeZone));
      return update([...blocks], true);
    },
  };
}

function isPassage(lines: readonly Line[]): boolean {
  const length = lines.reduce((sum, { text }) => sum + lengthOf(text), 0);
  return length >= passageLength || (length >= leastPassageLength && durationOf(lines) >= passageMs);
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

function wordsOf(sentences: readonly Sentence[]): string[] {
  return sentences.flatMap(({ words }) => words.map(({ key }) => key));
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
