// Minutes by plain rules: what a transcript or a text says, in its speakers' own words, each item with the place it came from.
import { create } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import type { SuggestionCandidate } from '../../src/schema/gen/suggestion/v1/payload_pb';
import {
  SummarizeDocumentSchema,
  SummaryMode,
  type SummarizeDocument,
} from '../../src/schema/gen/summary/v1/document_pb';
import { chaptersOf, type Chapter } from './chapters';
import { findingsOf, joined, type Findings } from './conversation';
import { isMemo, readMaterial, type Material, type Sentence } from './material';
import { asMarkdown } from './markdown';
import { decisionsSection, risksSection, todoSection } from './sections/agreements';
import { contentSection } from './sections/content';
import { knowledgeSection } from './sections/knowledge';
import { overviewSection, sharesOfVoices, speakersSection } from './sections/participants';
import { isClear, type Source } from './sections/section';
import { suggestionsFrom } from './suggestions';
import { mostTelling, vocabularyOf } from './vocabulary';
import type { MomentWords } from './words';
import { capitalised, clip } from './wording';

/** What the service knows about the material besides its words. */
export interface AboutMaterial {
  documentId: string;
  /** The moment that the material belongs to; evidence of suggestions names it. */
  momentId: string;
  /** What somebody has called the moment; the recorder's "Recording · 14:05" is no such title. */
  givenTitle?: string;
  /** How the user is called, to know him among those who speak. */
  userName?: string;
  /** When it was recorded or written: "by Friday" is counted from here. */
  startedAt: Date;
  /** IANA name of the zone in which "tomorrow" was said; without one, that of this machine. */
  timeZone?: string;
  /** Length of the recording, when it is known better than from the last line. */
  durationMs?: number;
  generatedAt: Date;
}

export interface Minutes {
  document: SummarizeDocument;
  /** A sentence or two for the moment's card; empty when nothing stands out. */
  summary: string;
  /** For a moment that nobody has given one; empty when the text gives none. */
  title: string;
  /** What the material suggests for the user's memory: people, to-dos, hotwords, goals. */
  suggestions: SuggestionCandidate[];
}

export function minutesOf(words: MomentWords, about: AboutMaterial): Minutes {
  const material = readMaterial(words, about);
  const findings = findingsOf(material);
  const chapters = chaptersOf(material);
  const mode = modeOf(material);
  const source: Source = {
    material,
    findings,
    chapters,
    vocabulary: vocabularyOf(material, material.sentences),
    mode,
    isFreeTalk: mode === SummaryMode.MEETING && !isLed(material) && !isFormal(findings, chapters),
  };
  const summary = summaryOf(source);
  // One sentence of a meeting names it no better than its time.
  const isTalk = new Set(material.lines.map(({ voice }) => voice)).size > 1;
  const beginning = words.in === 'text' && !isTalk ? words.text : isMemo(material) ? summary : '';
  const title = subjectOf(source) || firstWordsOf(beginning, about.givenTitle);
  const sections = [
    // Whoever wasn't there asks for these first.
    decisionsSection(source),
    todoSection(source),
    risksSection(source),
    overviewSection(source, about.startedAt, about.durationMs ?? 0),
    knowledgeSection(source),
    contentSection(source),
    speakersSection(source),
  ];
  return {
    document: create(SummarizeDocumentSchema, {
      documentId: about.documentId,
      templates: sections.filter((section) => section !== undefined).map(asMarkdown),
      resolvedMode: mode,
      revision: 1n,
      generatedAt: timestampFromDate(about.generatedAt),
      updatedAt: timestampFromDate(about.generatedAt),
      title,
      language: material.language.tag,
    }),
    summary,
    title,
    suggestions: suggestionsFrom(source, { ...about, occurredAt: about.startedAt }),
  };
}

/** Somebody says "we've decided", or goes through an agenda; once may be by chance. */
function isFormal({ decisions }: Findings, chapters: readonly Chapter[]): boolean {
  const announced = decisions.filter(({ sentence }) => sentence.reading.does === 'decide');
  const subjects = chapters.filter(({ subject }) => subject);
  return announced.length + subjects.length > 1;
}

/** One voice speaks most of the time, as in a lesson or an interview. */
function isLed(material: Material): boolean {
  const mostOfTheTime = 0.6;
  return Math.max(0, ...sharesOfVoices(material).values()) > mostOfTheTime;
}

/** In a lesson one voice explains words; in a talk one voice speaks; in a meeting several do. */
function modeOf(material: Material): SummaryMode {
  const explained = material.sentences.filter(({ reading }) => reading.does === 'define');
  if (isLed(material) && explained.length > 1) return SummaryMode.CLASSROOM;
  const shares = sharesOfVoices(material);
  if (shares.size > 1) return SummaryMode.MEETING;
  return shares.has('') ? SummaryMode.UNSPECIFIED : SummaryMode.TALK;
}

const longestTitle = 60;

/** What the speakers said that it is about. */
function subjectOf({ material, chapters }: Source): string {
  for (const { reading, line, index } of material.sentences) {
    const isTitle = line.mark === 'heading' && index === 0;
    if (isTitle && reading.does === 'open subject') return clip(reading.subject, longestTitle);
    if (reading.does !== 'state purpose') continue;
    if (reading.subject) return capitalised(reading.subject);
    const purpose = reading.purpose.replace(/^(?:understand|learn|find out|see) (?=how|why|what|where)/i, '');
    if (purpose && purpose.length <= longestTitle) return capitalised(purpose);
  }
  const [first, second] = chapters.map(({ subject }) => subject).filter(Boolean);
  return first && second ? clip(capitalised(material.language.list([first, second])), longestTitle) : '';
}

/** Without a title, a note is called by its own beginning, and a memo by its summary's. */
function firstWordsOf(text: string, givenTitle = ''): string {
  const [line = ''] = text.trim().split(/\s*[\r\n]+|(?<=[.!?]) |(?<=[。！？])/);
  // The client may have called the note so.
  const isBeginning = text.trim().replace(/\s+/g, ' ').startsWith(givenTitle.replace(/…$/, ''));
  return isBeginning ? clip(line.replace(/[.。]$/, ''), longestTitle) : '';
}

const summaryLength = 200;

/** What was decided, else what is to do. A memo or a talk without either has the two sentences that say most; of a meeting they would be a quotation by chance. */
function summaryOf(source: Source): string {
  const { material, findings, vocabulary, mode } = source;
  const { language, sentences } = material;
  const isMeeting = mode === SummaryMode.MEETING && !isMemo(material);
  const found = [findings.decisions, findings.tasks]
    .map((all) => all.filter(({ before }) => before.length === 0).map(({ sentence }) => sentence))
    .find((all) => all.length > 0);
  const telling = isMeeting ? surestOf(source) : (found ?? mostTelling(material, vocabulary, sentences, 2));
  const anything = sentences.filter(({ reading, words }) => reading.does !== 'chat' && words.length > 0);
  const said = (telling.length > 0 || isMeeting ? telling : anything.slice(0, 1)).map(({ text }) => ({
    text: language.withoutLeadIn(text),
  }));
  return clip(joined(material, said, summaryLength), summaryLength);
}

/** "We've decided to …"; where nobody says so, one "so we …" that everybody understands. */
function surestOf(source: Source): Sentence[] {
  const clear = source.findings.decisions
    .map(({ sentence }) => sentence)
    .filter((sentence) => isClear(source, sentence));
  const announced = clear.filter(({ reading }) => reading.does === 'decide');
  return announced.length > 0
    ? announced
    : clear.filter(({ reading }) => reading.does === 'propose').slice(0, 1);
}
