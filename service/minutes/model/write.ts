// Minutes written by a language model: it takes notes of the talk, sees them as a whole, and adds what would help with this talk.
import { z } from 'zod';
import { OutOfReach, TooHard, type Mind } from '../../mind/mind';
import { SummaryMode, type SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { asMarkdown } from '../markdown';
import { nameOfSpeaker, referencesTo, type Passage } from '../material';
import type { AboutMaterial, Minutes } from '../minutes';
import { section } from '../sections/section';
import { escaped } from '../wording';
import type { MomentWords } from '../words';
import { extras, lesson, type Extra } from './extras';
import { takeNotes, type Chapter, type Note } from './notes';
import { mindmapOf, sectionsOf } from './sections';
import { suggestionsOf } from './suggestions';
import { readTalk, tokensIn, type Talk } from './talk';

const extraNames = Object.keys(extras) as (keyof typeof extras)[];
const mostExtras = 2;

const wholeShape = z.object({
  kind: z.enum(['meeting', 'talk', 'lesson', 'memo']),
  title: z.string(),
  summary: z.string(),
  purpose: z.string(),
  people: z.array(z.object({ name: z.string(), notes: z.array(z.number()), part: z.string() })),
  repeated: z.array(z.object({ earlier: z.number(), later: z.number() })),
  helpful: z.array(z.enum(extraNames)),
});

const aboutWhole = (
  language: string,
) => `You get the numbered notes that were taken of a talk, and finish its minutes.

Answer with one JSON object:
{"kind": "meeting", "title": "…", "summary": "…", "purpose": "…", "people": [{"name": "…", "notes": [3], "part": "…"}],
 "repeated": [{"earlier": 4, "later": 17}], "helpful": []}

kind: "meeting" where several people discuss, "lesson" where somebody teaches, "talk" where somebody tells others something, "memo" where somebody speaks to himself.
title: at most 8 words that tell this talk from others.
summary: what whoever has ten seconds must know: two sentences, results first.
purpose: what the talk was for, in one short sentence. Empty if the notes don't tell.
people: what each of them stood for or brought in, in one sentence, and the notes that say so.
repeated: two decisions, two tasks or two questions, of which the later one says the same again, changes it or takes it back. A decision and the task that carries it out are both kept. Usually none.
helpful: which of these would show something that the notes show badly. Usually none, at most ${mostExtras}:
${extraNames.map((name) => `- "${name}": ${extras[name].for}`).join('\n')}

Add nothing that the notes don't say. Write in ${language}.`;

const aboutExtra = (
  { form, wanted }: Extra,
  language: string,
) => `You get the numbered notes that were taken of a talk.

Answer with one JSON object:
${form}

${wanted} "notes" are the numbers of the notes that say it. Add nothing that the notes don't say. Write in ${language}.`;

/** With the instructions and the answer that is all that a small model takes in. */
const mostTokens = 5500;

/** In which whoever wasn't there asks for them. */
const order = [
  'decisions',
  'todo',
  'overview',
  'topics',
  'knowledge',
  'chapters',
  'content',
  'table',
  'flowchart',
  'timeline',
  'questions',
  'risks',
  'conflicts',
  'examples',
  'practice',
  'quotes',
  'speakers',
  'graph',
  'mindmap',
];

export interface Written extends Minutes {
  chapters: Chapter[];
}

/**
 * `plain` are the minutes that the rules made; what they know for certain, such as who was there, is kept. Calls `heard` with what has
 * been noted so far, and which share of the work that is.
 */
export async function writeMinutes(
  mind: Mind,
  { words, about, plain }: { words: MomentWords; about: AboutMaterial; plain: Minutes },
  signal: AbortSignal,
  heard: (chapters: readonly Chapter[], share: number) => void = () => {},
): Promise<Written> {
  const talk = readTalk(words, about);
  const shareOfNotes = 0.8;
  const chapters = await takeNotes(mind, talk, signal, (soFar, share) => heard(soFar, share * shareOfNotes));
  const notes = chapters.flatMap((chapter) => chapter.notes);
  if (notes.length === 0) throw new TooHard('finds nothing to note');
  const material = listed(chapters, notes);
  const whole = await mind.ask(wholeShape, { instructions: aboutWhole(talk.language), material }, signal);
  leaveOutRepeated(chapters, notes, whole.repeated);

  const title = whole.title.trim() || plain.title;
  const sections = [
    ...sectionsOf(talk, chapters),
    ...speakersOf(talk, notes, whole.people),
    ...mindmapOf(chapters, title),
  ];
  const chosen = [
    ...(whole.kind === 'lesson' ? Object.entries(lesson) : []),
    ...[...new Set(whole.helpful)].slice(0, mostExtras).map((name) => [name, extras[name]] as const),
  ];
  for (const [name, extra] of chosen) {
    const prompt = { instructions: aboutExtra(extra, talk.language), material };
    const evidence: Passage[] = [];
    const cite = (numbers: readonly number[]) => {
      const said = saidIn(notes, numbers);
      evidence.push(...said);
      return referencesTo(said);
    };
    try {
      const content = await extra.fill((shape) => mind.ask(shape, prompt, signal), cite);
      if (content) sections.push(section(name, content, evidence));
    } catch (error) {
      // Minutes are whole without them.
      if (error instanceof OutOfReach) break;
      if (!(error instanceof TooHard)) throw error;
    }
  }
  const suggestions = suggestionsOf(talk, sections, about, plain);
  const templates = [...sections.map(asMarkdown), ...overviewOf(plain, whole.purpose)];
  templates.sort((one, other) => order.indexOf(one.templateId) - order.indexOf(other.templateId));
  const modes = {
    meeting: SummaryMode.MEETING,
    talk: SummaryMode.TALK,
    lesson: SummaryMode.CLASSROOM,
    memo: SummaryMode.UNSPECIFIED,
  };
  return {
    title,
    summary: whole.summary.trim() || plain.summary,
    suggestions,
    document: { ...plain.document, title, templates, resolvedMode: modes[whole.kind] },
    chapters,
  };
}

/** Where they are too many, some kinds are left out: what came out of a talk matters more than how. */
function listed(chapters: readonly Chapter[], notes: readonly Note[]): string {
  const dispensable: Note['kind'][] = ['point', 'question', 'risk', 'disagreement', 'task'];
  for (let left = 0; ; left += 1) {
    const without = dispensable.slice(0, left);
    const list = chapters
      .flatMap((chapter) => [
        `# ${chapter.title}`,
        ...chapter.notes
          .filter(({ kind }) => !without.includes(kind))
          .map((note) => {
            const { kind, text, more, views, who, due } = note;
            const rest = [
              more,
              ...views.map((one) => `${one.who}: ${one.view}`),
              who && `for ${who}`,
              due && `due ${due}`,
            ];
            return `${notes.indexOf(note) + 1} ${kind}: ${[text, ...rest.filter(Boolean)].join(' | ')}`;
          }),
      ])
      .join('\n');
    if (tokensIn(list) <= mostTokens) return list;
    if (left === dispensable.length) return list.slice(0, mostTokens);
  }
}

/** The later one holds; it takes over where the earlier one was said. */
function leaveOutRepeated(
  chapters: Chapter[],
  notes: readonly Note[],
  repeated: readonly { earlier: number; later: number }[],
): void {
  for (const { earlier, later } of repeated) {
    const [old, valid] = [notes[earlier - 1], notes[later - 1]];
    if (!old || !valid || later <= earlier || old.kind !== valid.kind || old.kind === 'point') continue;
    if (old.who && valid.who && old.who !== valid.who) continue;
    valid.said = [...new Set([...old.said, ...valid.said])];
    valid.who ||= old.who;
    valid.due ||= old.due;
    for (const chapter of chapters) chapter.notes = chapter.notes.filter((note) => note !== old);
  }
}

function saidIn(notes: readonly Note[], numbers: readonly number[]): Passage[] {
  return [...new Set(numbers.flatMap((number) => notes[number - 1]?.said ?? []))];
}

/** Who was there is known without any model. */
function overviewOf({ document }: Minutes, purpose: string): SummarizeTemplate[] {
  return document.templates.flatMap((known) => {
    const { template } = known;
    if (template.case !== 'meetingOverviewTemplate') return [];
    const value = { ...template.value, objective: escaped(purpose.trim()) || template.value.objective };
    return [{ ...known, template: { ...template, value } }];
  });
}

function speakersOf(
  talk: Talk,
  notes: readonly Note[],
  people: readonly { name: string; notes: number[]; part: string }[],
): SummarizeTemplate[] {
  const known = people.flatMap(({ name, notes: numbers, part }) => {
    const own = saidIn(notes, numbers).filter(({ line }) => nameOfSpeaker(line) === talk.person(name));
    const speaker = own[0]?.line.speaker;
    return speaker && part.trim() ? [{ speaker, summary: part, own }] : [];
  });
  if (known.length < 2) return [];
  const speakers = known.map(({ own, ...rest }) => ({ ...rest, sources: referencesTo(own) }));
  return [
    section(
      'speakers',
      { case: 'speakersTemplate', value: { speakers } },
      known.flatMap(({ own }) => own),
    ),
  ];
}
