// Answers in the words that were said about something.
import type { ProfileGoal } from '../../../src/schema/gen/parlevo/v1/profile_pb';
import { nameKey } from '../names';
import type { FoundPassage } from '../recollections';
import type { OutcomeKind } from './outcomes';
import { answerWithFacts, standingOf } from './overviews';
import { isNameOf, knownSpeakers, speakerNamed } from './people';
import { excerptOf, formsOf, plain } from './quoting';
import type { Answer, Writer } from './writer';

const mostPassages = 6;
const momentsForSummary = 200;

export function answerWithQuotations(writer: Writer): Answer {
  const { question, texts, sources, userId, answer } = writer;
  const summed = question.asksForSummary ? summaryOfMoment(writer) : undefined;
  if (summed) return summed;
  const isAboutMe = question.about === 'aboutMe';
  const stated = isAboutMe && question.words.length > 0 ? answerWithFacts(writer, question.words) : undefined;
  if (stated) return stated;
  const { passages, isClose } = search(writer);
  const description = descriptionLines(writer);
  if (passages.length > 0 || description.length > 0)
    return answer(isClose ? texts.closest : texts.found, [...description, ...quotations(writer, passages)]);
  const known = isAboutMe ? answerWithFacts(writer) : undefined;
  return known ?? answer(sources.recentMoments(userId, 1).length > 0 ? texts.nothing : texts.empty);
}

/** In the languages in which conversations are understood. */
const sayings: Record<OutcomeKind, string[]> = {
  decisions: ['decided', 'decision', '决定'],
  promises: ['promised', '答应', '承诺'],
};

/** "I promised Anna to…": undefined where nobody said so. */
export function answerWithSayings(writer: Writer, kind: OutcomeKind): Answer | undefined {
  const { question, userId, sources, texts, answer } = writer;
  const words = sayings[kind];
  const passages = sources.recollections
    .search(userId, words, { span: question.span })
    .filter(({ isUser, speaker }) => !question.ownWords || isUser || !speaker)
    .slice(0, mostPassages);
  if (passages.length === 0) return undefined;
  return answer(texts.found, quotations({ ...writer, question: { ...question, words } }, passages));
}

/** How far it is, and what was said about it. */
export function answerAboutGoal(writer: Writer, goal: ProfileGoal): Answer {
  const { passages, isClose } = search(writer);
  return writer.answer(
    standingOf(writer, goal),
    isClose || passages.length === 0 ? [] : ['', writer.texts.said, ...quotations(writer, passages)],
  );
}

function search({ question, userId, sources: { recollections } }: Writer): {
  passages: FoundPassage[];
  isClose: boolean;
} {
  const { words, span } = question;
  const speaker = speakerNamed(words, knownSpeakers(recollections, userId));
  const others = speaker ? words.filter((word) => !isNameOf(word, speaker)) : words;
  if (speaker && others.length === 0)
    return { passages: recollections.latestOf(userId, speaker, mostPassages, span), isClose: false };

  // "What did Tom say": his own words first, then those of others about the same.
  const said = speaker ? recollections.search(userId, others, { span, speaker }) : [];
  const isSaid = (said[0]?.matches ?? 0) >= others.length / 2;
  const found = isSaid && said.length > 0 ? said : recollections.search(userId, others, { span });

  const best = found[0]?.matches ?? 0;
  // One common word out of three is chance.
  if (best < others.length / 2) return { passages: [], isClose: false };
  const fitting = found.filter(({ matches }) => matches === best);
  const own = question.ownWords ? fitting.filter(({ isUser }) => isUser) : [];
  return {
    passages: (own.length > 0 ? own : fitting).slice(0, mostPassages),
    isClose: best < others.length || (speaker !== undefined && found !== said),
  };
}

/** Moment by moment, the best first; in a moment as it was said. */
function quotations(writer: Writer, passages: readonly FoundPassage[]): string[] {
  const { question, texts, quote, comma, colon, headingOf, timeOf, refer } = writer;
  const byMoment = new Map<number, FoundPassage[]>();
  for (const passage of passages)
    byMoment.set(passage.momentId, [...(byMoment.get(passage.momentId) ?? []), passage]);
  return [...byMoment].flatMap(([momentId, own]) => [
    '',
    `**${plain(headingOf(momentId, own[0]?.occurredAt))}**`,
    '',
    ...own
      .sort((one, other) => one.startMs - other.startMs)
      .map(({ text: passage, speaker, isUser, startMs, occurredAt }) => {
        const text = excerptOf(passage, question.words);
        const source = refer(momentId, occurredAt, text);
        const who = isUser ? texts.you : speaker;
        const when = startMs > 0 ? timeOf(occurredAt + startMs) : '';
        const by = [who, when].filter(Boolean).join(comma);
        return `- ${by && plain(by) + colon}${quote(plain(text))}${source}`;
      }),
  ]);
}

/** Of the newest moment whose title has all the words. */
function summaryOfMoment(writer: Writer): Answer | undefined {
  const { question, userId, sources, texts, headingOf, refer, answer } = writer;
  const forms = formsOf(question.words);
  const moment = sources
    .recentMoments(userId, momentsForSummary, question.span)
    .find(({ title, summary }) => summary && forms.every((form) => form.test(nameKey(title))));
  if (!moment) return undefined;
  const source = refer(moment.id, moment.occurredAt);
  const heading = `**${plain(headingOf(moment.id, moment.occurredAt))}**`;
  return answer(texts.found, ['', heading, '', plain(moment.summary) + source]);
}

/** What the user wrote about somebody. */
function descriptionLines({ question: { words }, userId, sources, colon }: Writer): string[] {
  if (words.length === 0) return [];
  const person = sources.relations
    .all(userId)
    .find(({ personName }) => words.every((word) => isNameOf(word, personName)));
  if (!person?.description) return [];
  return ['', `**${plain(person.personName)}**${colon}${plain(person.description)}`];
}
