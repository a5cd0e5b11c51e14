// Minutes by plain rules: what a transcript or a text says, in its speakers' own words, each item with the place it came from.
import { create } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import type { SuggestionCandidate } from '../../src/schema/gen/suggestion/v1/payload_pb';
import {
  SummarizeDocumentSchema,
  SummaryMode,
  type SummarizeDocument,
} from '../../src/schema/gen/summary/v1/document_pb';
import { chaptersOf } from './chapters';
import { findingsOf, joined } from './conversation';
import { readMaterial, type Sentence } from './material';
import {
  conflictsSection,
  decisionsSection,
  questionsSection,
  risksSection,
  todoSection,
} from './sections/agreements';
import { chaptersSection, contentSection, mindmapSection, topicsSection } from './sections/content';
import { knowledgeSection, quotesSection, timelineSection } from './sections/highlights';
import { overviewSection, sharesOfVoices, speakersSection } from './sections/participants';
import type { Source } from './sections/section';
import { suggestionsFrom } from './suggestions';
import { distinctPhrases, explains, mostTelling, questionBefore, vocabularyOf } from './vocabulary';
import type { MomentWords } from './words';
import { capitalised, clip } from './wording';

/** What the service knows about the material besides its words. */
export interface AboutMaterial {
  documentId: string;
  /** The moment that the material belongs to; evidence of suggestions names it. */
  momentId: string;
  /** What somebody has called the moment; the recorder's "Recording · 14:05" is no such title. */
  givenTitle?: string;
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
  const source: Source = {
    material,
    findings: findingsOf(material),
    chapters: chaptersOf(material),
    vocabulary: vocabularyOf(material, material.sentences),
    isLesson: false,
  };
  const mode = modeOf(source);
  source.isLesson = mode === SummaryMode.CLASSROOM;

  const chosen = chosenTitle(words, about.givenTitle);
  const title = subjectOf(source) || (chosen ? '' : titleOf(source));
  const sections = [
    // Whoever wasn't there asks for these first.
    decisionsSection(source),
    todoSection(source),
    overviewSection(source, about.startedAt, about.durationMs ?? 0),
    knowledgeSection(source),
    contentSection(source),
    questionsSection(source),
    risksSection(source),
    conflictsSection(source),
    topicsSection(source),
    chaptersSection(source),
    timelineSection(source),
    quotesSection(source),
    speakersSection(source),
    mindmapSection(source, title || chosen),
  ];
  return {
    document: create(SummarizeDocumentSchema, {
      documentId: about.documentId,
      templates: sections.filter((section) => section !== undefined),
      resolvedMode: mode,
      revision: 1n,
      generatedAt: timestampFromDate(about.generatedAt),
      updatedAt: timestampFromDate(about.generatedAt),
      title,
      language: material.language.tag,
    }),
    summary: summaryOf(source),
    title,
    suggestions: suggestionsFrom(source, { ...about, occurredAt: about.startedAt }),
  };
}

/** In a lesson one voice explains words; in a talk one voice speaks; in a meeting nobody speaks most of the time. */
function modeOf({ material, vocabulary }: Source): SummaryMode {
  const mostOfTheTime = 0.6;
  const shares = sharesOfVoices(material);
  const leads = Math.max(0, ...shares.values()) > mostOfTheTime;
  const explained = material.sentences.filter((sentence) => explains(material, vocabulary, sentence));
  if (leads && explained.length > 1) return SummaryMode.CLASSROOM;
  if (shares.size > 1) return SummaryMode.MEETING;
  return shares.has('') ? SummaryMode.UNSPECIFIED : SummaryMode.TALK;
}

const longestTitle = 60;

/** Nobody chose the name of a file, nor the beginning of a note that was saved without a title. */
function chosenTitle(words: MomentWords, title = ''): string {
  const isFileName = /\.\p{L}\w{1,3}$/u.test(title);
  const beginning = title.replace(/…$/, '');
  const isBeginning = words.in === 'text' && words.text.trim().replace(/\s+/g, ' ').startsWith(beginning);
  return isFileName || isBeginning ? '' : title;
}

/** What the speakers said that it is about. */
function subjectOf({ material }: Source): string {
  for (const { reading, line, index } of material.sentences) {
    const isTitle = line.mark === 'heading' && index === 0;
    if (isTitle && reading.does === 'open subject') return clip(reading.subject, longestTitle);
    if (reading.does !== 'state purpose') continue;
    if (reading.subject) return capitalised(reading.subject);
    const purpose = reading.purpose.replace(/^(?:understand|learn|find out|see) (?=how|why|what|where)/i, '');
    if (purpose && purpose.length <= longestTitle) return capitalised(purpose);
  }
  return '';
}

/** The largest chapters, else the words that came back most. */
function titleOf(source: Source): string {
  const { chapters, vocabulary, material } = source;
  const { language } = material;
  const largest = chapters
    .filter(
      (chapter, at) => chapter.title && !chapters.slice(0, at).some(({ title }) => title === chapter.title),
    )
    .sort((one, other) => other.sentences.length - one.sentences.length)
    .slice(0, 2);
  const frequent = distinctPhrases(
    vocabulary.phrases.filter(({ count }) => count > 2),
    2,
  );
  const parts =
    largest.length > 1
      ? chapters.filter((chapter) => largest.includes(chapter)).flatMap(({ subjects }) => subjects)
      : frequent.map(({ shown }) => shown);
  // "Map" could be any of a hundred recordings.
  const saysLittle = parts.length === 1 && language.wordSpace !== '' && !parts[0]!.includes(' ');
  if (parts.length === 0 || saysLittle) return firstWordsOf(source) || capitalised(parts[0] ?? '');
  const all = language.list([...new Set(parts)]);
  return capitalised(all.length <= longestTitle ? all : clip(parts[0] ?? '', longestTitle));
}

/** In a short memo nothing comes back often: the beginning of a sentence that says much names it. */
function firstWordsOf(source: Source): string {
  const { material, vocabulary } = source;
  const { language, nameOf } = material;
  // A Chinese character is as wide as two letters.
  const longest = language.wordSpace ? longestTitle : longestTitle / 2;
  const beginningOf = (sentence: Sentence) => {
    const question = questionBefore(material, sentence);
    if (question) return clip(language.withoutLeadIn(question.text), longest);
    const { reading, text } = sentence;
    const said = language.gist(reading.does === 'task' ? reading.action : text);
    // "Tom, the list is ready" is about the list.
    const [addressed = '', name = ''] = /^([^,，]+)[,，]\s*/.exec(said) ?? [];
    return wholeClauses(nameOf(name) ? said.slice(addressed.length) : said, longest);
  };
  const best = [...essence(source), ...mostTelling(material, vocabulary, material.sentences, 6)];
  const beginnings = best.map(beginningOf).filter(Boolean);
  return beginnings.find((words) => !words.endsWith('…')) ?? beginnings[0] ?? '';
}

/** As many of them as there is room for; where these are only "If you make maps", the words after them too. */
function wholeClauses(text: string, length: number): string {
  const words = text.replace(/[\s,，;；:：.。!！]+$/, '');
  if (words.length <= length) return words;
  const [clauses = ''] = /^.+(?=[,;:.!?]\s|[，；：。！？])/.exec(words.slice(0, length + 1)) ?? [];
  return clauses.length > length / 2 ? clauses : clip(words, length);
}

const summaryLength = 200;

function summaryOf(source: Source): string {
  const { material } = source;
  const said = essence(source)
    .flatMap((sentence) => [questionBefore(material, sentence) ?? [], sentence].flat())
    .map(({ text }) => ({ text: material.language.withoutLeadIn(text) }));
  return clip(joined(material, said, summaryLength), summaryLength);
}

/** The two sentences that say most; of a note that holds nothing but a to-do, that one. */
function essence({ material, vocabulary }: Source): Sentence[] {
  const best = mostTelling(material, vocabulary, material.sentences, 2);
  if (best.length > 0) return best;
  const { language, sentences } = material;
  const said = sentences.filter(({ reading, words }) => reading.does !== 'chat' && words.length > 0);
  const standsAlone = ({ text }: Sentence) => !language.leansOnOthers(language.withoutLeadIn(text));
  const isLonger = ({ words }: Sentence) => words.length > 1;
  const first =
    said.find((sentence) => standsAlone(sentence) && isLonger(sentence)) ??
    said.find(standsAlone) ??
    said.find(isLonger);
  return first ? [first] : [];
}
