// Answers in the words that were said about something.
import type { ProfileGoal } from '../../../src/schema/gen/parlevo/v1/profile_pb';
import { lengthOf } from '../../minutes/wording';
import { nameKey } from '../names';
import type { FoundPassage, SearchedPlaces, Span } from '../search';
import type { OutcomeKind } from './outcomes';
import { answerWithMoments, standingOf } from './overviews';
import { isNameOf, knownSpeakers, speakerNamed } from './people';
import type { Question } from './question';
import { number } from './questionPatterns';
import { formsOf, plain } from './quoting';
import type { Answer, Writer } from './writer';

/** A handful is read; of more, the first ones only. */
const mostQuotations = 6;
const mostLetters = 1200;
/** "Very good" tells little; from this length on, a line counts in full. */
const fullLength = 60;
/** How much more a line counts that has a number, or is the user's, where that was asked for. */
const wantedCounts = 1.25;
const momentsWithTitles = 2000;
/** Of what was asked for; with less, something else may be meant. */
const fits = 0.6;
const comesClose = 0.2;
/** How much of the best score another line has to have in the same moment, and elsewhere. */
const worthReading = 0.5;
const comparable = 0.7;

export function answerWithQuotations(writer: Writer): Answer {
  const { question, texts, sources, userId, answer } = writer;
  const moment = linesAboutMoment(writer);
  // "Who was in the workshop?"
  if (moment.length > 0 && (question.asksForSummary || question.about === 'people'))
    return answer(texts.found, moment);
  const { passages, isUnsure } = search(writer);
  const forms = formsOf(question.words);
  // Under a title that has all words, only what has them too tells more.
  const telling = passages.filter(
    ({ text }) => moment.length === 0 || forms.some((form) => form.test(nameKey(text))),
  );
  const known = [...linesAboutPerson(writer), ...moment];
  if (passages.length > 0 || known.length > 0) {
    const isFound = known.length > 0 || (!isUnsure && question.about !== 'aboutMe');
    return answer(isFound ? texts.found : texts.closest, [...known, ...quotations(writer, telling)]);
  }
  if (question.span) return answerWithMoments(writer);
  return answer(sources.recentMoments(userId, 1).length > 0 ? texts.nothing : texts.empty);
}

/** Minutes say what was decided; why, and what else belongs to it, stands in the talk. */
export function withQuotations(writer: Writer, outcomes: Answer): Answer {
  const speaker = speakerNamed(writer.question, knownSpeakers(writer.sources.recollections, writer.userId));
  const isAboutSubject = writer.question.words.some((word) => !speaker || !isNameOf(word, speaker));
  const { passages } = isAboutSubject ? search(writer) : { passages: [] };
  const room = Math.max(0, mostQuotations - outcomes.references.length);
  const lines = quotations(writer, passages.slice(0, room));
  return { ...outcomes, text: [outcomes.text, ...lines].join('\n') };
}

/** In the languages in which conversations are understood. */
const sayings: Record<OutcomeKind, string[]> = {
  decisions: ['decided', 'decision', '决定'],
  promises: ['promised', '答应', '承诺'],
};

/** "I promised Anna to…": undefined where nobody said so. */
export function answerWithSayings(writer: Writer, kind: OutcomeKind): Answer | undefined {
  const { question, userId, sources, texts, answer } = writer;
  const forms = formsOf(sayings[kind]);
  const passages = sources.recollections
    .search(userId, sayings[kind], { span: question.span })
    .filter(({ text }) => forms.some((form) => form.test(nameKey(text))))
    .filter(({ isUser, speaker }) => !question.ownWords || isUser || !speaker)
    .slice(0, mostQuotations);
  return passages.length > 0 ? answer(texts.found, quotations(writer, passages)) : undefined;
}

/** How far it is, and what was said about it. */
export function answerAboutGoal(writer: Writer, goal: ProfileGoal): Answer {
  const { passages, isUnsure } = search(writer);
  return writer.answer(
    standingOf(writer, goal),
    isUnsure || passages.length === 0 ? [] : ['', writer.texts.said, ...quotations(writer, passages)],
  );
}

/** The best first. */
function search(writer: Writer): { passages: FoundPassage[]; isUnsure: boolean } {
  const { question, userId, sources } = writer;
  const { recollections } = sources;
  const { words, phrases, span } = question;
  const speaker = speakerNamed(question, knownSpeakers(recollections, userId));
  if (speaker && words.every((word) => isNameOf(word, speaker)))
    return { passages: recollections.latestOf(userId, speaker, mostQuotations, span), isUnsure: false };

  const find = (where: SearchedPlaces) => {
    const { speaker: sayer } = where;
    // Nobody says their own name.
    const sought = sayer ? phrases.filter((phrase) => !isNameOf(phrase, sayer)) : phrases;
    const found = recollections
      .search(userId, sought, { titled: titlesWith(writer, where.span), ...where })
      .map((passage) => ({ ...passage, score: passage.score * tellingOf(passage, question) }))
      .sort((one, other) => other.score - one.score);
    const best = found[0];
    if (!best || best.match < comesClose) return [];
    return found.filter(
      ({ momentId, score }) => score >= best.score * (momentId === best.momentId ? worthReading : comparable),
    );
  };
  const inTime = span ? find({ span }) : [];
  // "The website on 8 June": with a subject, the time may also be what was spoken of.
  const ever = span && words.length === 0 ? [] : find({});
  const isInTime = inTime.length > 0 && inTime[0]!.match >= (ever[0]?.match ?? 0) * comparable;
  const all = isInTime ? inTime : ever;
  const said = speaker && question.asksForSaying ? find({ speaker, span: isInTime ? span : undefined }) : [];
  return { passages: aHandful(said.length > 0 ? said : all), isUnsure: (all[0]?.match ?? 0) < fits };
}

/** The first ones, as far as they are read. What the minutes say of a line that is there itself says it again. */
function aHandful(found: readonly FoundPassage[]): FoundPassage[] {
  const passages: FoundPassage[] = [];
  let letters = 0;
  for (const passage of found) {
    const { text, quote } = passage;
    if (quote !== undefined && found.some((other) => other.text.includes(quote))) continue;
    letters += lengthOf(text);
    if (passages.length === mostQuotations || (letters > mostLetters && passages.length > 0)) break;
    passages.push(passage);
  }
  return passages;
}

/** How likely it is that a line says something, and what was asked for. */
function tellingOf({ text, isUser }: FoundPassage, question: Question): number {
  const length = Math.min(1, lengthOf(text) / fullLength) ** 0.3;
  const hasNumber = question.asksForNumber && number.test(text);
  const isOwn = question.asksForSaying && question.ownWords && isUser;
  return length * (hasNumber || isOwn ? wantedCounts : 1);
}

/** Tells the moments with a word in their title. */
export function titlesWith({ userId, sources }: Writer, span: Span | undefined) {
  const titles = sources
    .recentMoments(userId, momentsWithTitles, span)
    .map(({ id, title }) => ({ id, title: nameKey(title) }));
  return (word: string): number[] => {
    const [form] = formsOf([word]);
    return titles.filter(({ title }) => form?.test(title)).map(({ id }) => id);
  };
}

/** Moment by moment, the best first; in a moment as it was said. */
function quotations(writer: Writer, found: readonly FoundPassage[]): string[] {
  const { userId, sources, texts, quote, comma, colon, headingOf, timeOf, refer } = writer;
  const outdated = sources.outdatedWords(userId);
  const byMoment = new Map<number, Map<number, FoundPassage>>();
  for (const passage of found) {
    const text = withoutOutdated(passage.text, outdated);
    if (!text) continue;
    const own = byMoment.get(passage.momentId) ?? new Map<number, FoundPassage>();
    byMoment.set(passage.momentId, own.set(passage.id, { ...passage, text }));
  }
  return [...byMoment].flatMap(([momentId, passages]) => {
    const own = [...passages.values()].sort((one, other) => one.id - other.id);
    return [
      '',
      `**${plain(headingOf(momentId, own[0]?.occurredAt))}**`,
      '',
      ...own.map(({ text, quote: origin, speaker, isUser, startMs, occurredAt }) => {
        const source = refer(momentId, occurredAt, origin ?? text);
        if (origin !== undefined) return `- ${plain(text)}${source}`;
        const who = isUser ? texts.you : speaker;
        const when = startMs > 0 ? timeOf(occurredAt + startMs) : '';
        const by = [who, when].filter(Boolean).join(comma);
        return `- ${by && plain(by) + colon}${quote(plain(text))}${source}`;
      }),
    ];
  });
}

/** The longest piece that still holds. */
export function withoutOutdated(text: string, outdated: readonly string[]): string {
  let rest = text;
  for (const words of outdated)
    if (words && rest.includes(words))
      rest = rest
        .split(words)
        .reduce((longest, piece) => (piece.length > longest.length ? piece : longest), '')
        .replace(/^[\s\p{P}]+/u, '');
  return rest.trim();
}

/** What is known of the newest moment whose title has all the words. */
function linesAboutMoment(writer: Writer): string[] {
  const { question, userId, sources, comma, headingOf, minutes, refer } = writer;
  const forms = formsOf(question.words);
  const moment = sources
    .recentMoments(userId, momentsWithTitles, question.span)
    .find(({ title }) => forms.length > 0 && forms.every((form) => form.test(nameKey(title))));
  if (!moment) return [];
  const { id, summary, occurredAt, durationSec } = moment;
  const people = sources.recollections
    .speakers(userId, 1, { from: occurredAt, to: occurredAt + 1 })
    .filter(({ momentId }) => momentId === id)
    .map(({ speaker }) => speaker);
  const heading = [`**${plain(headingOf(id, occurredAt))}**`, durationSec > 0 ? minutes(durationSec) : ''];
  const about = [people.join(comma), summary].filter(Boolean).map(plain);
  return [
    '',
    heading.filter(Boolean).join(' · ') + refer(id, occurredAt),
    ...about.flatMap((line) => ['', line]),
  ];
}

/** What the user wrote about somebody. */
function linesAboutPerson({ question: { words }, userId, sources, colon }: Writer): string[] {
  if (words.length === 0) return [];
  const person = sources.relations
    .all(userId)
    .find(({ personName }) => words.every((word) => isNameOf(word, personName)));
  if (!person?.description) return [];
  return ['', `**${plain(person.personName)}**${colon}${plain(person.description)}`];
}
