// The notes that grow while people speak. What stands on the page stays: a passage is read once it is over, and its points come at the end.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  LiveSummaryBlockKind,
  LiveSummaryBlockType,
  LiveSummaryContentFormat,
  RealtimeLiveSummaryBlockSchema,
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
import { knownPeople } from './people';
import { mostTelling } from './sections';
import { distinctPhrases, vocabularyOf } from './vocabulary';
import type { Line } from './words';
import { capitalised } from './wording';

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

/** Long enough to tell what matters in it, short enough that the page moves every minute. */
const passageMs = 40_000;
const passageLength = 600;
/** The first notes come sooner: people look whether it works. */
const firstPassageMs = 20_000;
const firstPassageLength = 250;
/** A passage that ends with a question waits for the answer, but not for ever. */
const mostLines = 40;
const pointsInPassage = 3;
/** Words change from minute to minute; only a section of some length can be left behind. */
const leastPointsBeforeDrift = 6;
const drifted = 0.06;

interface Section {
  heading: RealtimeLiveSummaryBlock;
  /** Somebody named the subject; a heading made of frequent words is made anew when the section is over. */
  isAnnounced: boolean;
  sentences: Sentence[];
  words: Set<string>;
  points: number;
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
  let section: Section | undefined;
  /** Named by a speaker, and nothing worth a note was said about it yet. */
  let announced = '';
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
    const changed: RealtimeLiveSummaryBlock[] = [];
    for (const part of partsOf(material)) {
      const findings = findingsOf(part);
      const points = pointsOf(part, findings);
      const opening = part.sentences[0]?.reading;
      if (opening?.does === 'open subject') announced = opening.subject;
      if (points.length === 0) continue;
      if (!section || announced || turnsAway(section, part)) {
        if (section && !section.isAnnounced) changed.push(renameSection(section, part));
        section = openSection(part, announced);
        announced = '';
        blocks.push(section.heading);
        changed.push(section.heading);
      }
      section.sentences.push(...part.sentences);
      for (const word of wordsOf(part)) section.words.add(word);
      section.points += points.length;
      tasks.push(...findings.tasks);
      for (const { sentence, kind } of points) {
        const block = pointBlock(part, sentence, kind);
        blocks.push(block);
        changed.push(block);
      }
    }
    return changed;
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

  function openSection(material: Material, subject: string): Section {
    const sectionId = `section-${blocks.length + 1}`;
    const title = capitalised(subject || frequentWords(material, material.sentences));
    return {
      isAnnounced: subject !== '',
      sentences: [],
      words: new Set(),
      points: 0,
      heading: headingBlock(sectionId, title, material.sentences[0]),
    };
  }

  /** A section that is over knows better what it was about. */
  function renameSection({ heading, sentences }: Section, material: Material): RealtimeLiveSummaryBlock {
    const title = capitalised(frequentWords(material, sentences)) || heading.content;
    const renamed = { ...heading, content: title, markdown: `## ${escaped(title)}` };
    blocks[blocks.indexOf(heading)] = renamed;
    return renamed;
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
      sectionId: section?.heading.blockId,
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
        if (isPassage(pending, blocks.length === 0) && !waitsForAnswer(pending, readPassage))
          changed.push(...closePassage());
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
      if (section && !section.isAnnounced && language) renameSection(section, readPassage());
      if (language) blocks.push(...deadlineBlocks(language, tasks, timeZone));
      return update([...blocks], true);
    },
  };
}

function isPassage(lines: readonly Line[], isFirst: boolean): boolean {
  const first = lines[0];
  const last = lines.at(-1);
  if (!first || !last) return false;
  const length = lines.reduce(
    (sum, { text }) => sum + text.length + 2 * (text.match(/\p{Script=Han}/gu)?.length ?? 0),
    0,
  );
  const heardMs = last.startMs + last.durationMs - first.startMs;
  // Long silences with little in between are no passage yet.
  const enoughWords = length > firstPassageLength / 2;
  if (isFirst) return length >= firstPassageLength || (heardMs >= firstPassageMs && enoughWords);
  return length >= passageLength || (heardMs >= passageMs && enoughWords);
}

function waitsForAnswer(lines: readonly Line[], read: () => Material): boolean {
  const { sentences } = read();
  const openAt = sentences.findLastIndex(
    ({ reading }) =>
      reading.does === 'ask' || reading.does === 'propose' || (reading.does === 'task' && !reading.settled),
  );
  const open = sentences[openAt];
  if (!open || open.line !== lines.at(-1)) return false;
  return lines.length < mostLines;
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

function turnsAway(section: Section, part: Material): boolean {
  if (section.points < leastPointsBeforeDrift) return false;
  const words = wordsOf(part);
  return words.filter((word) => section.words.has(word)).length < words.length * drifted;
}

function wordsOf({ sentences }: Material): string[] {
  return sentences.flatMap(({ words }) => words.map(({ key }) => key));
}

function frequentWords(material: Material, sentences: readonly Sentence[]): string {
  const { phrases } = vocabularyOf(material, sentences);
  return material.language.list(distinctPhrases(phrases, 2).map(({ shown }) => shown));
}

interface Point {
  sentence: Sentence;
  kind: LiveSummaryBlockKind;
}

function pointsOf(material: Material, { decisions, tasks, warnings }: Findings): Point[] {
  const kinds = new Map<Sentence | undefined, LiveSummaryBlockKind>([
    ...warnings.map(({ sentence }) => [sentence, LiveSummaryBlockKind.RISK] as const),
    ...tasks.map(({ sentence }) => [sentence, LiveSummaryBlockKind.ACTION] as const),
    ...decisions.map(({ evidence }) => [evidence[0], LiveSummaryBlockKind.DECISION] as const),
  ]);
  const { sentences } = material;
  const found = sentences.filter((sentence) => kinds.has(sentence));
  const others = sentences.filter((sentence) => !kinds.has(sentence));
  const room = Math.max(0, pointsInPassage - found.length);
  const telling = mostTelling(material, vocabularyOf(material, sentences), others, room);
  return [...found, ...telling]
    .sort((one, other) => one.index - other.index)
    .map((sentence) => ({ sentence, kind: kinds.get(sentence) ?? LiveSummaryBlockKind.INFO }));
}

function block(
  blockId: string,
  blockType: LiveSummaryBlockType,
  rest: MessageInitShape<typeof RealtimeLiveSummaryBlockSchema>,
): RealtimeLiveSummaryBlock {
  return create(RealtimeLiveSummaryBlockSchema, { ...rest, blockId, blockType });
}

function titleBlock(title: string): RealtimeLiveSummaryBlock {
  const content = { content: title, contentFormat: LiveSummaryContentFormat.TEXT };
  return block('title', LiveSummaryBlockType.TITLE, {
    markdown: `# ${escaped(title)}`,
    level: 1,
    ...content,
  });
}

function headingBlock(sectionId: string, title: string, first?: Sentence): RealtimeLiveSummaryBlock {
  return block(sectionId, LiveSummaryBlockType.SECTION_HEADING, {
    markdown: `## ${escaped(title)}`,
    content: title,
    contentFormat: LiveSummaryContentFormat.TEXT,
    sectionId,
    level: 2,
    sources: referencesTo(first ? [first] : []),
  });
}

const leastDeadlines = 2;
const mostDeadlines = 12;

/** What is due when, once everything was said. */
function deadlineBlocks(
  language: SpokenLanguage,
  tasks: readonly Task[],
  timeZone?: string,
): RealtimeLiveSummaryBlock[] {
  const label = language.deadlinesHeading;
  const due = tasks
    .flatMap((task) => (task.due ? [{ ...task, due: task.due }] : []))
    .sort((one, other) => one.due.getTime() - other.due.getTime())
    .slice(0, mostDeadlines);
  if (!label || due.length < leastDeadlines) return [];
  const day = new Intl.DateTimeFormat(language.tag, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    timeZone,
  });
  const nodes = due.map((task) => ({
    label: day.format(task.due),
    description: task.owner ? `${task.owner}: ${task.action}` : task.action,
  }));
  return [
    headingBlock('deadlines', label),
    block('deadlines-timeline', LiveSummaryBlockType.TIMELINE, {
      markdown: nodes.map((node) => `- **${node.label}** ${escaped(node.description)}`).join('\n'),
      content: JSON.stringify({ label, nodes }),
      contentFormat: LiveSummaryContentFormat.JSON,
      kind: LiveSummaryBlockKind.ACTION,
      sectionId: 'deadlines',
      sources: referencesTo(due.map(({ sentence }) => sentence)),
    }),
  ];
}

/** Speech is no Markdown. */
function escaped(text: string): string {
  return text.replace(/[\\`*_[\]<>#|~]/g, '\\$&').replace(/^(\d+)([.)])/, '$1\\$2');
}
