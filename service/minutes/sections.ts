// Turns what was found into the sections of a summary document. A section that the words don't support is left out.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import {
  SummarizeTemplateSchema,
  TemplateOrigin,
  type SummarizeTemplate,
} from '../../src/schema/gen/summary/v1/document_pb';
import {
  AnsweredQuestionSchema,
  ConflictStatus,
  ConflictType,
  MeetingAttendanceStatus,
  MeetingParticipantRole,
  OpenQuestionSchema,
  RiskIssueStatus,
  RiskIssueType,
} from '../../src/schema/gen/summary/v1/sections_more_pb';
import { ContentItemType, TaskStatus } from '../../src/schema/gen/summary/v1/sections_pb';
import { type Chapter } from './chapters';
import { joined, type Findings, type Task } from './conversation';
import { instantOf, partsOf } from './dates';
import { nameOfSpeaker, referencesTo, referenceTo, type Material, type Sentence } from './material';
import { isRealName } from './people';
import { distinctPhrases, explains, isHeardBadly, tellingness, type Vocabulary } from './vocabulary';
import { capitalised, clip } from './wording';

/** Everything that sections are made from, read once. */
export interface Source {
  material: Material;
  findings: Findings;
  chapters: Chapter[];
  /**
   * Of the whole material. Each chapter has a vocabulary of its own, which outline,
   * chaptersSection and mindmapSection use instead.
   */
  vocabulary: Vocabulary;
  /**
   * Turns knowledgeSection on, and empties the list of participants in overviewSection.
   */
  isLesson: boolean;
}

/**
 * The plain-object form of the template, so that builders can hand over nested literals and create
 * makes the messages from them.
 */
type Content = MessageInitShape<typeof SummarizeTemplateSchema>['template'];

/**
 * A single badly heard sentence in the evidence marks the whole section for review. Builders that
 * pass no evidence get needsReview false, however their sentences were heard.
 */
function section(templateId: string, template: Content, evidence: Sentence[] = []): SummarizeTemplate {
  return create(SummarizeTemplateSchema, {
    templateId,
    template,
    needsReview: evidence.some(({ line }) => isHeardBadly(line)),
    revision: 1n,
    origin: TemplateOrigin.GENERATED,
  });
}

const longestTitle = 160;

/** A sentence as a heading: without "okay, so", and not without end when nobody drew breath. */
function titleOf({ material: { language } }: Source, { text }: Pick<Sentence, 'text'>): string {
  // Just one full stop at the end goes; a question mark or an exclamation mark stays.
  return clip(language.withoutLeadIn(text).replace(/[.。]$/, ''), longestTitle);
}

function gistOf({ material: { language } }: Source, { text }: Pick<Sentence, 'text'>): string {
  return clip(language.gist(text).replace(/[.。]$/, ''), longestTitle);
}

/** Less is a date, or a word cut differently: whoever reads it has read it in the title. */
const worthDetails = 0.3;

/** The words of a task where they say more than its title, its owner and its date. */
function detailsOf({ language, nameOf }: Material, { action, sentence }: Task): string {
  // Words are compared by key, not by how they were written, so another form with the same key
  // counts as told. Names are left out because the owner has a field of his own.
  const told = new Set(language.contentWords(action).map(({ key }) => key));
  const untold = sentence.words.filter(({ key, shown }) => !told.has(key) && !nameOf(shown));
  const untoldLength = untold.reduce((sum, { shown }) => sum + shown.length, 0);
  // Both sides count characters: beside an action of 40, the untold words need more than 12
  // together. Below that the details are empty, not the whole sentence.
  return untoldLength > action.length * worthDetails ? language.withoutLeadIn(sentence.text) : '';
}

/**
 * The review mark looks at the sentence of each task, while the sources cite all of its evidence.
 * A task without a due date leaves dueAt unset.
 */
export function todoSection({ material, findings }: Source): SummarizeTemplate | undefined {
  if (findings.tasks.length === 0) return undefined;
  const evidence = findings.tasks.map(({ sentence }) => sentence);
  return section(
    'todo',
    {
      case: 'todoTemplate',
      value: {
        tasks: findings.tasks.map((task) => ({
          taskId: task.taskId,
          title: clip(task.action, longestTitle),
          content: detailsOf(material, task),
          assigneeDisplayName: task.owner,
          dueAt: task.due && timestampFromDate(task.due),
          status: task.done ? TaskStatus.COMPLETED : TaskStatus.PENDING,
          sources: referencesTo(task.evidence),
        })),
      },
    },
    evidence,
  );
}

/**
 * The evidence of all decisions is put together for the review mark, while each decision cites
 * just its own.
 */
export function decisionsSection(source: Source): SummarizeTemplate | undefined {
  const { decisions } = source.findings;
  if (decisions.length === 0) return undefined;
  const evidence = decisions.flatMap((decision) => decision.evidence);
  return section(
    'decisions',
    {
      case: 'decisionsTemplate',
      value: {
        decisions: decisions.map(({ decision, reason, evidence }) => ({
          title: gistOf(source, { text: decision }),
          reason,
          sources: referencesTo(evidence),
        })),
      },
    },
    evidence,
  );
}

/**
 * Whether a question is open hangs on undefined alone: an answer that is an empty string would
 * still make it answered. No evidence is passed on, so this section is not marked for review.
 */
export function questionsSection({ findings: { questions } }: Source): SummarizeTemplate | undefined {
  if (questions.length === 0) return undefined;
  return section('questions', {
    case: 'questionsTemplate',
    value: {
      questions: questions.map(({ question, answer, evidence }) => ({
        question,
        sources: referencesTo(evidence),
        resolution:
          answer === undefined
            ? { case: 'open' as const, value: create(OpenQuestionSchema) }
            : { case: 'answered' as const, value: create(AnsweredQuestionSchema, { answer }) },
      })),
    },
  });
}

const warningTypes = { risk: RiskIssueType.RISK, issue: RiskIssueType.ISSUE, blocker: RiskIssueType.BLOCKER };

/**
 * The ids follow the order of the findings, from "risk-1" on, so they hold within this document
 * only: another warning in front moves those behind it. A warning cites its own sentence first,
 * then its details.
 */
export function risksSection(source: Source): SummarizeTemplate | undefined {
  const { warnings } = source.findings;
  if (warnings.length === 0) return undefined;
  const evidence = warnings.map(({ sentence }) => sentence);
  return section(
    'risks',
    {
      case: 'risksIssuesTemplate',
      value: {
        items: warnings.map(({ of, sentence, details }, index) => ({
          riskIssueId: `risk-${index + 1}`,
          type: warningTypes[of],
          title: gistOf(source, sentence),
          description: joined(source.material, details),
          status: RiskIssueStatus.OPEN,
          sources: referencesTo([sentence, ...details]),
        })),
      },
    },
    evidence,
  );
}

export function conflictsSection(source: Source): SummarizeTemplate | undefined {
  const { material, findings, chapters } = source;
  if (findings.disagreements.length === 0) return undefined;
  return section('conflicts', {
    case: 'conflictsTemplate',
    value: {
      conflicts: findings.disagreements.map(({ claim, objection, settledBy }, index) => {
        // The chapter in which the objection begins; it lends its title where both sides share no
        // phrase. With an empty objection no chapter matches.
        const chapter = chapters.find(({ sentences }) => objection[0] && sentences.includes(objection[0]));
        // The claim comes first, the objection second, and the speaker of each side is whoever
        // said its first sentence.
        const positions = [claim, objection].map((sentences) => ({
          speaker: sentences[0]?.line.speaker,
          position: joined(material, sentences),
          sources: referencesTo(sentences),
        }));
        // A decision that settled the matter gives both the resolution and the status, so a
        // conflict is never resolved without one being looked up. The title falls back from the
        // shared phrase to the chapter, then to nothing.
        return {
          conflictId: `conflict-${index + 1}`,
          type: ConflictType.VIEWPOINT,
          title: sharedSubject(source, claim, objection) || chapter?.title || '',
          positions,
          resolution: settledBy ? gistOf(source, { text: settledBy.decision }) : '',
          status: settledBy ? ConflictStatus.RESOLVED : ConflictStatus.OPEN,
          sources: referencesTo([...claim, ...objection]),
        };
      }),
    },
  });
}

/** What both sides speak about. */
function sharedSubject({ vocabulary }: Source, claim: Sentence[], objection: Sentence[]): string {
  // Takes the first phrase, in the order of the vocabulary, that occurs in a sentence of either
  // side. Sentences are compared by identity, so both sides must hold the very objects that the
  // vocabulary refers to, not copies.
  const phrase = vocabulary.phrases.find(
    ({ sentences }) =>
      claim.some((sentence) => sentences.includes(sentence)) &&
      objection.some((sentence) => sentences.includes(sentence)),
  );
  return capitalised(phrase?.shown ?? '');
}

/**
 * In sentences, over the whole material.
 */
const longestFullText = 40;
/**
 * In characters. It is looked at only where a new line begins, so a paragraph can grow longer.
 */
const paragraphLength = 400;

/** A short monologue in full, as paragraphs; of a conversation or a long talk what carries it, chapter by chapter. */
export function contentSection(source: Source): SummarizeTemplate | undefined {
  const { material, chapters } = source;
  // Decided once for the whole material, not by chapter: otherwise a short chapter in a long talk
  // would be in full beside outlines of the others.
  const isShort = isShownInFull(material);
  const groups = chapters
    .map((chapter) => ({
      title: chapters.length > 1 ? chapter.title : '',
      items: isShort ? paragraphs(source, chapter) : outline(source, chapter),
    }))
    .filter(({ items }) => items.length > 0);
  // Chapters without items are gone by now, such as one that holds nothing but headings when shown
  // in full.
  if (groups.length === 0) return undefined;
  return section('content', { case: 'fullContentTemplate', value: { sections: groups } });
}

/**
 * At most 40 sentences and fewer than two voices. chaptersSection and mindmapSection ask the same
 * and leave themselves out then, because the content already holds every word.
 */
function isShownInFull({ lines, sentences }: Material): boolean {
  return sentences.length <= longestFullText && new Set(lines.map(({ voice }) => voice)).size < 2;
}

function paragraphs({ material }: Source, { sentences }: Chapter) {
  const items: { text: string; sentences: Sentence[] }[] = [];
  for (const sentence of sentences) {
    if (sentence.line.mark === 'heading') continue;
    const { text, line } = sentence;
    const last = items.at(-1);
    // Lines are compared by identity. Before the first item there is no last line, so this is true
    // there.
    const isNewLine = last?.sentences.at(-1)?.line !== line;
    const isWritten = line.place.in === 'text';
    // A written line starts a paragraph of its own. A spoken one joins the last until that gets
    // too long: 380 characters and a sentence of 30 make 410, more than 400, so a new paragraph
    // begins. Further sentences of the same line are added whatever the length, so a line is never
    // split.
    if (!last || (isNewLine && (isWritten || last.text.length + text.length > paragraphLength))) {
      items.push({ text, sentences: [sentence] });
      continue;
    }
    // Speech without full stops keeps its lines: nobody said where the sentences end.
    const ends = /[.!?。！？…:：]["'”’」』)]*$/.test(last.text);
    // The last item is changed in place, and its sentences must grow with its text: they become
    // the sources, and the next round reads its line from them.
    last.text += (ends ? material.language.wordSpace : '\n') + text;
    last.sentences.push(sentence);
  }
  return items.map(({ text, sentences: own }) => ({ text, sources: referencesTo(own) }));
}

const outlineShare = 0.2;
const mostOutlinePoints = 7;

/**
 * The vocabulary here is the chapter's own, so sentences are rated by what matters in this chapter
 * rather than in the whole talk.
 */
function outline(source: Source, { sentences, vocabulary }: Chapter) {
  const { material, findings } = source;
  // A later mark replaces an earlier one, so the order of the loops below is a ranking: an open
  // question beats a risk, a risk a task, and a task a decision. A sentence that opens the
  // evidence of both a decision and a task is shown as an action. The map has to exist before the
  // loops run; the function mark is hoisted.
  const kinds = new Map<Sentence, { type: ContentItemType; assigneeHint?: string }>();
  for (const { evidence } of findings.decisions) mark(evidence, { type: ContentItemType.DECISION });
  for (const { evidence, owner } of findings.tasks)
    mark(evidence, { type: ContentItemType.ACTION, assigneeHint: owner });
  for (const { sentence } of findings.warnings) mark([sentence], { type: ContentItemType.RISK });
  for (const { evidence, answer } of findings.questions)
    if (answer === undefined) mark(evidence, { type: ContentItemType.QUESTION });
  // Only the first sentence of the evidence gets the mark, so that one finding makes one point.
  // The rest may still be chosen as ordinary sentences.
  function mark([first]: Sentence[], kind: { type: ContentItemType; assigneeHint?: string }) {
    if (first) kinds.set(first, kind);
  }

  // Findings cover the whole material; this keeps those of the chapter.
  const marked = sentences.filter((sentence) => kinds.has(sentence));
  // A fifth of the sentences, but from 2 to 7: 5 sentences want 2, 20 want 4, and 50 would want 10
  // but get 7. Marked sentences come on top of that, so an outline can be longer than 7.
  const wanted = Math.min(mostOutlinePoints, Math.max(2, Math.round(sentences.length * outlineShare)));
  const telling = mostTelling(
    material,
    vocabulary,
    sentences.filter((sentence) => !kinds.has(sentence)),
    wanted,
  );
  // Back into the order of the talk. The kind is spread after NORMAL so that it replaces it; for
  // an unmarked sentence there is nothing to spread and NORMAL stays.
  return [...marked, ...telling]
    .sort((one, other) => one.index - other.index)
    .map((sentence) => ({
      text: material.language.withoutLeadIn(sentence.text),
      type: ContentItemType.NORMAL,
      ...kinds.get(sentence),
      sources: referencesTo([sentence]),
    }));
}

/** What says less than this share of the best sentence is left out, even where there is room. */
const worthTelling = 0.35;

/** The best sentences, in the order in which they were said. */
export function mostTelling(
  material: Material,
  vocabulary: Vocabulary,
  sentences: readonly Sentence[],
  count: number,
): Sentence[] {
  // Said twice, it is told once.
  const different = new Map(sentences.toReversed().map((sentence) => [sentence.text, sentence]));
  // The map was filled from the end, so of the same words at index 4 and 90 the sentence at 4 is
  // kept. Equal scores go to the earlier one, too.
  const rated = [...different.values()]
    .map((sentence) => ({ sentence, score: tellingness(material, vocabulary, sentence) }))
    .sort((one, other) => other.score - one.score || one.sentence.index - other.sentence.index);
  // With a best score of 10, anything below 3.5 is left out.
  const least = (rated[0]?.score ?? 0) * worthTelling;
  // The cut to count comes before the filter, so fewer may come back, even none. The test for more
  // than 0 is needed by itself: where the best score is 0, the least is 0 as well and would let
  // empty sentences pass. The last sort restores the order of the talk.
  return rated
    .slice(0, count)
    .filter(({ score }) => score > 0 && score >= least)
    .map(({ sentence }) => sentence)
    .sort((one, other) => one.index - other.index);
}

const mostTopics = 5;
/**
 * For phrases of more than one key; a single word needs more.
 */
const sentencesOfATopic = 3;
/** "Phone" is a topic only where everybody keeps coming back to it. */
const sentencesOfAWord = 5;

export function topicsSection({ material, vocabulary }: Source): SummarizeTemplate | undefined {
  // Sentences that already summarise a topic, so that two topics don't read the same. Those that
  // are merely cited as further sources stay free for a later topic.
  const used = new Set<Sentence>();
  const topics = [];
  const often = vocabulary.phrases.filter(
    ({ sentences, keys }) => sentences.length >= (keys.length > 1 ? sentencesOfATopic : sentencesOfAWord),
  );
  for (const { shown, sentences } of distinctPhrases(often, mostTopics)) {
    const free = sentences.filter((sentence) => !used.has(sentence));
    const [best] = mostTelling(material, vocabulary, free, 1);
    // Nothing is left for this phrase, or nothing that scores above 0.
    if (!best) continue;
    used.add(best);
    topics.push({
      title: capitalised(shown),
      summary: material.language.withoutLeadIn(best.text),
      sources: referencesTo([best, ...free.filter((sentence) => sentence !== best).slice(0, 2)]),
    });
  }
  // One topic alone divides nothing, so it takes at least two.
  return topics.length > 1 ? section('topics', { case: 'topicsTemplate', value: { topics } }) : undefined;
}

export function chaptersSection({ material, chapters }: Source): SummarizeTemplate | undefined {
  const titled = chapters.filter(({ title }) => title);
  // Two chapters with titles are the least; chapters without one are neither counted nor listed.
  if (titled.length < 2 || isShownInFull(material)) return undefined;
  return section('chapters', {
    case: 'chaptersTemplate',
    value: {
      chapters: titled.map(({ title, sentences, vocabulary }) => {
        // Rated by the vocabulary of the chapter. Where no sentence scores, the summary is empty
        // and the first sentence is the only source.
        const telling = mostTelling(material, vocabulary, sentences, 1);
        return {
          title,
          summary: telling.map(({ text }) => material.language.withoutLeadIn(text)).join(''),
          // The first reference is where a jump lands: the beginning of the chapter.
          sources: referencesTo([...sentences.slice(0, 1), ...telling]),
        };
      }),
    },
  });
}

/**
 * Counted in different days, not in sentences.
 */
const leastEvents = 2;

/** Days and years that were named, apart from what is still to do. */
export function timelineSection(source: Source): SummarizeTemplate | undefined {
  const { material, findings } = source;
  // Sets of sentences by identity. What belongs to a task stays out of the timeline even if it is
  // also evidence of a decision.
  const tasks = new Set(findings.tasks.flatMap(({ evidence }) => evidence));
  const decisions = new Set(findings.decisions.flatMap(({ evidence }) => evidence));
  // By the number of the day, so that one date makes one event.
  const events = new Map<number, { sentence: Sentence; yearOnly: boolean }>();
  for (const sentence of material.sentences) {
    const isDecided = decisions.has(sentence);
    if ((sentence.reading.does !== 'tell' && !isDecided) || tasks.has(sentence)) continue;
    // A condition is no event, and this holds for decided sentences as well.
    if (/^(?:if|如果|要是)/i.test(sentence.text)) continue;
    // "I'm away on Friday" is no event; "we start on Friday", once decided, is one.
    const date = material.language
      .findDates(sentence.text, material.spokenOn)
      .find(
        ({ precision }) => precision === 'date' || precision === 'year' || (precision === 'day' && isDecided),
      );
    // The first sentence about a day keeps its place unless a decided one comes later: told at
    // index 5 and decided at index 40, the day shows the sentence at 40. Of several decided ones
    // the last stays.
    if (date && (!events.has(date.day) || isDecided))
      events.set(date.day, { sentence, yearOnly: date.precision === 'year' });
  }
  if (events.size < leastEvents) return undefined;
  return section('timeline', {
    case: 'timelineTemplate',
    value: {
      events: [...events]
        .sort(([one], [other]) => one - other)
        .map(([day, { sentence, yearOnly }]) => ({
          time: { case: 'timeText', value: dateInWords(source, day, yearOnly) },
          title: titleOf(source, sentence),
          sources: referencesTo([sentence]),
        })),
    },
  });
}

function dateInWords({ material }: Source, day: number, yearOnly: boolean): string {
  const tag = material.language.tag || 'en';
  // Chinese years take "年" behind the number; elsewhere the bare number is enough.
  if (yearOnly) return tag === 'zh' ? `${partsOf(day).year}年` : String(partsOf(day).year);
  // The instant is made and formatted in UTC. In a time zone behind it, the formatter could show
  // the day before.
  return new Intl.DateTimeFormat(tag, { dateStyle: 'full', timeZone: 'UTC' }).format(
    instantOf(day, 0, 'UTC'),
  );
}

const mostQuotes = 3;
/**
 * Shortest and longest in characters, both included. Languages other than Chinese use the numbers
 * for English.
 */
const quoteLength = { en: [28, 150], zh: [10, 45] };

/** Strong sentences, word for word. Without punctuation the recogniser is too unsure of them. */
export function quotesSection({ material, vocabulary }: Source): SummarizeTemplate | undefined {
  const { language, sentences } = material;
  const [shortest = 0, longest = 0] = quoteLength[language.tag === 'zh' ? 'zh' : 'en'];
  // Sorted twice: by score to choose the best three, then by index to show them in the order in
  // which they were said. The tellingness counts a quarter, so the strength of the wording weighs
  // more.
  const quotes = sentences
    .filter(({ reading, spoken, text, words, line }) => {
      // Where the spoken form differs from the text, the sentence is no longer word for word, so
      // it is passed over. Written material has no speaker's words to quote.
      if (reading.does !== 'tell' || line.place.in === 'text' || spoken !== text || words.length < 2)
        return false;
      // It has to end in a full stop or an exclamation mark, perhaps with a closing quotation mark
      // behind it. Questions drop out here.
      return spoken.length >= shortest && spoken.length <= longest && /[.!。！]["”’]?$/.test(spoken);
    })
    .filter(({ text }) => language.strength(text) > 0 && !language.leansOnOthers(text))
    .map((sentence) => ({
      sentence,
      score: language.strength(sentence.text) + tellingness(material, vocabulary, sentence) / 4,
    }))
    .sort((one, other) => other.score - one.score)
    .slice(0, mostQuotes)
    .sort((one, other) => one.sentence.index - other.sentence.index);
  if (quotes.length === 0) return undefined;
  return section('quotes', {
    case: 'quotesTemplate',
    value: {
      quotes: quotes.map(({ sentence }) => ({
        content: sentence.spoken,
        speaker: nameOfSpeaker(sentence.line),
        source: referenceTo(sentence),
      })),
    },
  });
}

/** How much of the talking each voice did: by the clock, or by the letters where there is none. */
export function sharesOfVoices({ lines }: Material): Map<string, number> {
  // One line without a duration is enough to count letters everywhere. Milliseconds and letters
  // must not be added up together.
  const timed = lines.every(({ durationMs }) => durationMs > 0);
  const amounts = new Map<string, number>();
  let total = 0;
  for (const { voice, durationMs, text } of lines) {
    const amount = timed ? durationMs : text.length;
    amounts.set(voice, (amounts.get(voice) ?? 0) + amount);
    total += amount;
  }
  // Parts of 1: voices with 180,000 and 60,000 ms get 0.75 and 0.25. Without lines the map is
  // empty and nothing is divided.
  return new Map([...amounts].map(([voice, amount]) => [voice, amount / total]));
}

const speakerSubjects = 3;
const speakerPoints = 2;
/** Who said less, and nothing worth a note, has no view to tell. */
const leastShare = 0.1;

export function speakersSection({ material, vocabulary }: Source): SummarizeTemplate | undefined {
  // Lines without a voice are dropped only now, after they went into the total, so the remaining
  // shares may add up to less than 1.
  const shares = [...sharesOfVoices(material)].filter(([voice]) => voice);
  if (shares.length < 2) return undefined;
  const speakers = shares
    .sort(([, one], [, other]) => other - one)
    .flatMap(([voice, share]) => {
      const sentences = material.sentences.filter(({ line }) => line.voice === voice);
      const own = new Set(sentences);
      // The count is replaced, in a copy, by the number of this voice's own sentences with the
      // phrase, so the shared vocabulary stays as it is. What somebody mentioned once is not his
      // subject.
      const often = vocabulary.phrases
        .map((phrase) => ({ ...phrase, count: phrase.sentences.filter((one) => own.has(one)).length }))
        .filter(({ count }) => count > 1)
        .sort((one, other) => other.count - one.count);
      const subjects = distinctPhrases(often, speakerSubjects).map(({ shown }) => shown);
      const points = mostTelling(material, vocabulary, sentences, speakerPoints);
      // A voice with 8 % and no points is left out; with 12 % it stays, with no points and its
      // first sentence as source.
      if (points.length === 0 && share < leastShare) return [];
      return {
        speaker: sentences[0]?.line.speaker,
        summary: material.language.describeShare(Math.round(share * 100), subjects),
        keyPoints: points.map(({ text }) => material.language.withoutLeadIn(text)),
        sources: referencesTo(points.length > 0 ? points : sentences.slice(0, 1)),
      };
    });
  // Asked again, because the step above may have left a single speaker.
  return speakers.length > 1
    ? section('speakers', { case: 'speakersTemplate', value: { speakers } })
    : undefined;
}

/** It is shown in minutes, and "0 min" tells nobody anything. */
const shortestMeetingMs = 30_000;

export function overviewSection(
  { material, isLesson }: Source,
  startedAt: Date,
  durationMs: number,
): SummarizeTemplate | undefined {
  const { lines, sentences, nameOf } = material;
  // The first one counts; later statements of a purpose are ignored.
  const purpose = sentences.find(({ reading }) => reading.does === 'state purpose');
  // By name, the first sentence of each, which becomes the source. Placeholders such as "Speaker
  // 1" are no participants.
  const present = new Map<string, Sentence>();
  for (const sentence of sentences) {
    const name = nameOfSpeaker(sentence.line);
    if (isRealName(name) && !present.has(name)) present.set(name, sentence);
  }
  // A second pass, because it needs everybody who spoke: whoever was excused at the start but
  // speaks later is present, not absent.
  const absent = new Map<string, Sentence>();
  for (const sentence of sentences) {
    const { reading } = sentence;
    if (reading.does !== 'excuse') continue;
    // The name as it was called is looked up first, so that it can match the full name under which
    // somebody is listed as present. An unknown one is kept as it was said.
    const name = nameOf(reading.name) ?? reading.name;
    if (!present.has(name) && !absent.has(name)) absent.set(name, sentence);
  }
  // A purpose is enough by itself; without one it takes two people with real names.
  if (!purpose && present.size < 2) return undefined;
  // A duration of 0 means that none is known, and the end of the last speech stands in. Below
  // 30,000 ms it is written as 0. It is rounded further down because BigInt throws on a fraction.
  const length = durationMs || lastMomentOf(lines);
  const attendance = (name: string, sentence: Sentence, attendanceStatus: MeetingAttendanceStatus) => ({
    displayName: name,
    role: MeetingParticipantRole.UNKNOWN,
    attendanceStatus,
    sources: referencesTo([sentence]),
  });
  // The ids are given after both lists are joined, so the numbers run on from those present to
  // those absent and none occurs twice.
  const participants = [
    ...[...present].map(([name, sentence]) => attendance(name, sentence, MeetingAttendanceStatus.PRESENT)),
    ...[...absent].map(([name, sentence]) => attendance(name, sentence, MeetingAttendanceStatus.ABSENT)),
  ].map((participant, index) => ({ ...participant, participantId: `participant-${index + 1}` }));
  return section('overview', {
    case: 'meetingOverviewTemplate',
    value: {
      objective: purpose?.reading.does === 'state purpose' ? purpose.reading.purpose : '',
      startedAt: timestampFromDate(startedAt),
      durationMs: length < shortestMeetingMs ? 0n : BigInt(Math.round(length)),
      // In a lesson the few voices are those who spoke up, not those who were there.
      participants: isLesson ? [] : participants,
      sources: referencesTo(purpose ? [purpose] : []),
    },
  });
}

function lastMomentOf(lines: Material['lines']): number {
  // The latest end, not the end of the last line: where one speaks from 0 to 9,000 ms and another
  // from 2,000 to 5,000, it is 9,000. Without lines it is 0.
  return lines.reduce((latest, { startMs, durationMs }) => Math.max(latest, startMs + durationMs), 0);
}

export function knowledgeSection({ material, vocabulary, isLesson }: Source): SummarizeTemplate | undefined {
  if (!isLesson) return undefined;
  // By term, exactly as it was read. The first definition that explains accepts is kept; a
  // rejected one isn't entered, so a later sentence can still define the term.
  const points = new Map<string, { sentence: Sentence; meaning: string }>();
  for (const sentence of material.sentences) {
    const { reading } = sentence;
    if (reading.does !== 'define' || points.has(reading.term)) continue;
    if (explains(material, vocabulary, sentence))
      points.set(reading.term, { sentence, meaning: reading.meaning });
  }
  if (points.size === 0) return undefined;
  return section('knowledge', {
    case: 'knowledgePointsTemplate',
    value: {
      knowledgePoints: [...points].map(([term, { sentence, meaning }], index) => ({
        knowledgePointId: `point-${index + 1}`,
        title: term,
        definition: meaning,
        sources: referencesTo([sentence]),
      })),
    },
  });
}

const leastBranches = 3;
/**
 * At most so many under one branch, decisions and subjects together.
 */
const leaves = 4;

/**
 * In characters. A longer decision is left out rather than cut; subjects are not measured.
 */
const longestLeaf = 60;

export function mindmapSection(source: Source, title: string): SummarizeTemplate | undefined {
  const { material, chapters, findings } = source;
  const branches = chapters.filter((chapter) => chapter.title);
  // Only chapters with a title become branches, and three are the least.
  if (!title || branches.length < leastBranches || isShownInFull(material)) return undefined;
  return section('mindmap', {
    case: 'mindmapTemplate',
    value: {
      root: {
        title,
        children: branches.map(({ title: branch, sentences, vocabulary }) => {
          // A decision belongs to the chapter that holds the first sentence of its evidence, so it
          // hangs on one branch even if the evidence runs on into the next chapter.
          const decided = findings.decisions
            .filter(({ evidence: [first] }) => first && sentences.includes(first))
            .map(({ decision, evidence }) => ({ title: gistOf(source, { text: decision }), said: evidence }))
            .filter((leaf) => leaf.title.length <= longestLeaf);
          // A phrase that the title of the branch already contains would only repeat it, whatever
          // its capitals.
          const subjects = distinctPhrases(
            vocabulary.phrases.filter(
              ({ shown, count }) => count > 1 && !branch.toLowerCase().includes(shown.toLowerCase()),
            ),
            leaves,
          ).map(({ shown, sentences: said }) => ({ title: capitalised(shown), said }));
          // Decisions come first and subjects fill what is left: with three decisions there is
          // room for one subject. Each leaf cites only the first sentence behind it, and the
          // branch the first of its chapter.
          return {
            title: branch,
            sources: referencesTo(sentences.slice(0, 1)),
            children: [...decided, ...subjects]
              .slice(0, leaves)
              .map((leaf) => ({ title: leaf.title, sources: referencesTo(leaf.said.slice(0, 1)) })),
          };
        }),
      },
    },
  });
}
