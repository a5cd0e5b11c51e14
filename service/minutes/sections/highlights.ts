// Sections of single sentences that stand out: days that were named, strong words, explanations in a lesson.
import type { SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { instantOf, partsOf } from '../dates';
import { nameOfSpeaker, referencesTo, referenceTo, type Sentence } from '../material';
import { explains, tellingness } from '../vocabulary';
import { section, titleOf, type Source } from './section';

/**
 * Picks out single sentences worth showing by themselves and builds a timeline, quotes and
 * knowledge points from them. Each builder filters the sentences of the material by its own tests
 * and returns undefined when too little is left. The timeline also consults the findings, so that
 * tasks stay out of it and decisions get easier entry.
 */
const leastEvents = 2;

/** Days and years that were named, apart from what is still to do. */
export function timelineSection(source: Source): SummarizeTemplate | undefined {
  const { material, findings } = source;
  // All the evidence counts, not just the main sentence, so a date mentioned while a task was
  // being agreed doesn't turn up as an event.
  const tasks = new Set(findings.tasks.flatMap(({ evidence }) => evidence));
  const decisions = new Set(findings.decisions.flatMap(({ evidence }) => evidence));
  const events = new Map<number, { sentence: Sentence; yearOnly: boolean }>();
  for (const sentence of material.sentences) {
    const isDecided = decisions.has(sentence);
    // A decision gets in even when it isn't phrased as a statement, but being evidence for a task
    // keeps a sentence out in either case.
    if ((sentence.reading.does !== 'tell' && !isDecided) || tasks.has(sentence)) continue;
    if (/^(?:if|如果|要是)/i.test(sentence.text)) continue;
    // "I'm away on Friday" is no event; "we start on Friday", once decided, is one.
    const date = material.language
      .findDates(sentence.text, material.spokenOn)
      .find(
        ({ precision }) => precision === 'date' || precision === 'year' || (precision === 'day' && isDecided),
      );
    // One event per day: the first sentence to name it stays, unless a decided one comes later and
    // takes its place. Among several decided ones the last wins.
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
  if (yearOnly) return tag === 'zh' ? `${partsOf(day).year}年` : String(partsOf(day).year);
  // The instant is midnight UTC, so it has to be formatted in UTC as well; a zone to the west
  // would show the day before.
  return new Intl.DateTimeFormat(tag, { dateStyle: 'full', timeZone: 'UTC' }).format(
    instantOf(day, 0, 'UTC'),
  );
}

const mostQuotes = 3;
/**
 * Shortest and longest length in characters, both inclusive. Any language other than Chinese uses
 * the English pair.
 */
const quoteLength = { en: [28, 150], zh: [10, 45] };

/** Strong sentences, word for word. Without punctuation the recogniser is too unsure of them. */
export function quotesSection({ material, vocabulary }: Source): SummarizeTemplate | undefined {
  const { language, sentences } = material;
  const [shortest = 0, longest = 0] = quoteLength[language.tag === 'zh' ? 'zh' : 'en'];
  // Two sorts with different jobs: the first ranks by score so that the slice keeps the best
  // three, the second returns those to the order they were spoken in. Strength weighs four times
  // as much as tellingness: strength 2 with tellingness 1 scores 2.25, ahead of strength 1 with
  // tellingness 4, which scores 2.
  const quotes = sentences
    .filter(({ reading, spoken, text, words, line }) => {
      // Text that differs from what was spoken is passed over, since a quote has to match the
      // speaker's words.
      if (reading.does !== 'tell' || line.place.in === 'text' || spoken !== text || words.length < 2)
        return false;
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

export function knowledgeSection({ material, vocabulary, isLesson }: Source): SummarizeTemplate | undefined {
  if (!isLesson) return undefined;
  const points = new Map<string, { sentence: Sentence; meaning: string }>();
  for (const sentence of material.sentences) {
    const { reading } = sentence;
    // A term is taken only once a sentence has passed explains, so a poor first definition doesn't
    // block a better one later. After that, further definitions of it are ignored.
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
