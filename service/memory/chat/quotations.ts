// Answers in the words that were said about something.
import type { ProfileGoal } from '../../../src/schema/gen/parlevo/v1/profile_pb';
import { lengthOf } from '../../minutes/wording';
import { nameKey } from '../names';
import type { FoundPassage } from '../recollections';
import type { OutcomeKind } from './outcomes';
import { answerWithMoments, standingOf } from './overviews';
import { isNameOf, knownSpeakers, speakerNamed } from './people';
import { formsOf, plain } from './quoting';
import type { Answer, Writer } from './writer';

const mostStretches = 3;
/** From one place in a talk: an answer often follows only after the words that were looked for. */
const stretchLength = 450;
const mostPassages = 6;
/** "Very good", said near the words that were looked for, tells nothing. */
const longEnough = 40;
const momentsWithTitles = 2000;
/** Of what was asked for; with less, something else is meant. */
const fits = 0.9;
const fitsAsWell = 0.7;
const comesClose = 0.2;

export function answerWithQuotations(writer: Writer): Answer {
  const { question, texts, sources, userId, answer } = writer;
  const moment = linesAboutMoment(writer);
  // "Who was in the workshop?"
  if (moment.length > 0 && (question.asksForSummary || question.about === 'people'))
    return answer(texts.found, moment);
  const { stretches, isClose } = search(writer);
  const known = [...linesAboutPerson(writer), ...moment];
  if (stretches.length > 0 || known.length > 0) {
    const isUnsure = known.length === 0 && (isClose || question.about === 'aboutMe');
    return answer(isUnsure ? texts.closest : texts.found, [...known, ...quotations(writer, stretches)]);
  }
  if (question.span) return answerWithMoments(writer);
  return answer(sources.recentMoments(userId, 1).length > 0 ? texts.nothing : texts.empty);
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
    .slice(0, mostPassages);
  if (passages.length === 0) return undefined;
  return answer(
    texts.found,
    quotations(
      writer,
      passages.map((passage) => [passage]),
    ),
  );
}

/** How far it is, and what was said about it. */
export function answerAboutGoal(writer: Writer, goal: ProfileGoal): Answer {
  const { stretches, isClose } = search(writer);
  return writer.answer(
    standingOf(writer, goal),
    isClose || stretches.length === 0 ? [] : ['', writer.texts.said, ...quotations(writer, stretches)],
  );
}

/** The best places first, each with what was said around the words that were looked for. */
function search(writer: Writer): { stretches: FoundPassage[][]; isClose: boolean } {
  const { question, userId, sources } = writer;
  const { recollections } = sources;
  const { words, span } = question;
  const speaker = speakerNamed(question, knownSpeakers(recollections, userId));
  const others = speaker ? words.filter((word) => !isNameOf(word, speaker)) : words;
  if (speaker && others.length === 0) {
    const latest = recollections.latestOf(userId, speaker, mostPassages, span);
    return { stretches: latest.map((passage) => [passage]), isClose: false };
  }
  const titled = titlesWith(writer);
  // "What did Tom say": his own words first, then those of others about the same.
  const forms = formsOf(others);
  const said = speaker
    ? recollections
        .search(userId, others, { span, speaker, titled })
        .filter(({ text }) => lengthOf(text) >= longEnough || forms.some((form) => form.test(nameKey(text))))
    : [];
  const isSaid = (said[0]?.match ?? 0) >= comesClose;
  const found = isSaid ? said : recollections.search(userId, others, { span, titled });

  const best = found[0]?.match ?? 0;
  if (best < comesClose) return { stretches: [], isClose: false };
  const fitting = found.filter(({ match }) => match >= best * fitsAsWell);
  const own = question.ownWords ? fitting.filter(({ isUser }) => isUser) : [];
  const stretches = placesOf(own.length > 0 ? own : fitting, mostStretches).map((passage) =>
    isSaid || own.length > 0 || passage.quote !== undefined
      ? [passage]
      : recollections.around(passage, stretchLength),
  );
  return { stretches, isClose: best < fits || (speaker !== undefined && !isSaid) };
}

/** So many passages belong together. */
const placeSize = 2;

/** The best passage of each place in a talk. */
export function placesOf(found: readonly FoundPassage[], most: number): FoundPassage[] {
  const places: FoundPassage[] = [];
  for (const passage of found) {
    if (places.length === most) break;
    const isNew = places.every(
      ({ id, momentId, quote }) =>
        momentId !== passage.momentId ||
        (Math.abs(id - passage.id) > placeSize && !(quote && passage.text.includes(quote))),
    );
    if (isNew) places.push(passage);
  }
  return places;
}

/** Tells the moments with a word in their title. */
export function titlesWith({ userId, sources, question }: Pick<Writer, 'userId' | 'sources' | 'question'>) {
  const titles = sources
    .recentMoments(userId, momentsWithTitles, question.span)
    .map(({ id, title }) => ({ id, title: nameKey(title) }));
  return (word: string): number[] => {
    const [form] = formsOf([word]);
    return titles.filter(({ title }) => form?.test(title)).map(({ id }) => id);
  };
}

/** Moment by moment, the best first; in a moment as it was said. */
function quotations(writer: Writer, stretches: readonly FoundPassage[][]): string[] {
  const { userId, sources, texts, quote, comma, colon, headingOf, timeOf, refer } = writer;
  const outdated = sources.outdatedWords(userId);
  const byMoment = new Map<number, Map<number, FoundPassage>>();
  for (const passage of stretches.flat()) {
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
