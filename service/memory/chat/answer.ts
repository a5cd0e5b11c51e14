// Answers a question from the user's own moments: in the words that were said, with the day on which they were.
import type { ProfileGoal } from '../../../src/schema/gen/parlevo/v1/profile_pb';
import { factDeniedIn, factIn } from '../facts';
import { takesBack } from '../knownFacts';
import { nameKey } from '../names';
import { answerTexts } from './answerTexts';
import { answerWithOutcomes } from './outcomes';
import { answerWithFacts, answerWithOverview } from './overviews';
import { isNameOf, knownSpeakers } from './people';
import { readQuestion, type Question } from './question';
import { answerAboutGoal, answerWithQuotations, answerWithSayings, withQuotations } from './quotations';
import { createWriter, type Answer, type AnswerSources, type Asker } from './writer';

/**
 * Goes from the surest reading to the widest: small talk, a fact told or taken back, a goal named
 * in quotes, outcomes, facts, and last an overview or quotations. The first that yields an answer
 * ends it, so moving a step changes which questions the later ones see.
 */
export function answerTo(text: string, asker: Asker, sources: AnswerSources): Answer {
  const question = inContext(text, asker, sources);
  const texts = answerTexts[question.language];
  if (question.isSmallTalk) return { text: texts.hello, references: [], facts: [] };
  const told = factIn(text.trim());
  // The trimmed text is kept as the quote, so the fact carries the user's own words.
  if (told) return { text: texts.noted, references: [], facts: [{ ...told, quote: text.trim() }] };
  const denied = factDeniedIn(text.trim());
  // A denial of something that was never known is treated as a question.
  if (denied && sources.facts(asker.userId).some((fact) => takesBack(denied, fact)))
    return { text: texts.noted, references: [], facts: [{ ...denied, quote: text.trim() }] };

  const writer = createWriter(question, asker, sources);
  const goal = question.quoted && goalNamed(question.quoted, sources.goals.all(asker.userId));
  if (goal) return answerAboutGoal(writer, goal);
  // "What does Tom have to do?"
  const isAboutTasks = question.about === 'todos' && question.words.length > 0;
  const outcome = question.outcome ?? (isAboutTasks ? 'promises' : undefined);
  // The minutes may not know; the words themselves may.
  const outcomes = outcome && answerWithOutcomes(writer, outcome);
  // isSearched is set here only on answers with outcomes or quotations; the other returns pass on
  // what their helper gave.
  if (outcomes) return { ...withQuotations(writer, outcomes), isSearched: true };
  // "What did I promise?" names nothing that could be looked for.
  const said =
    question.outcome &&
    question.words.length === 0 &&
    (answerWithSayings(writer, question.outcome) ??
      answerWithOutcomes(writer, question.outcome, { isGuess: true }));
  // Words said outright come before outcomes that are marked as a guess. If neither exists, facts
  // and quotations still get their turn.
  if (said) return said;
  const stated = answerWithFacts(writer);
  if (stated) return stated;
  const { words, phrases, about, asksForSummary, span } = question;
  // No words but a phrase, and nothing else that sets the subject, means the phrase itself is
  // looked for. With a span or a subject the same question gets an overview.
  const isAboutAll = phrases.length === 0 || about || asksForSummary || span;
  if (words.length === 0 && !question.outcome && isAboutAll) return answerWithOverview(writer);
  return { ...answerWithQuotations(writer), isSearched: true };
}

/** "And Tom?" goes on about what was asked before. */
function inContext(text: string, asker: Asker, sources: AnswerSources): Question {
  const question = readQuestion(text, asker);
  const before = asker.earlier.at(-1);
  const goesOn =
    /^(?:and|what about|how about|那|还有|y|et|それで|그럼)(?!\p{L})|^(?:那|还有)|呢[？?]?$/iu.test(
      text.trim(),
    );
  if (!before || !goesOn) return question;
  // Follows a chain of such questions back, one earlier question shorter each time, until one
  // stands on its own.
  const earlier = inContext(before, { ...asker, earlier: asker.earlier.slice(0, -1) }, sources);
  const people = knownSpeakers(sources.recollections, asker.userId);
  // An entry may hold several words, and each must fit a known speaker: with Tom as the only one,
  // "Tom budget" is no person and is kept.
  const isPerson = (words: string) =>
    words.split(/\s+/).every((word) => people.some((speaker) => isNameOf(word, speaker)));
  // "And Tom?" asks about him instead of whom the last question named.
  const isOther = question.words.some(isPerson);
  // New entries come first and duplicates vanish. If the new question names somebody, people from
  // the earlier one are dropped, while its other words stay.
  const together = (now: readonly string[], earlierOnes: readonly string[]) => [
    ...new Set([...now, ...earlierOnes.filter((words) => !isOther || !isPerson(words))]),
  ];
  // A yes from either question is enough for the flags; for subject, outcome and span the new
  // question goes first. Fields not named here are never inherited.
  return {
    ...question,
    words: together(question.words, earlier.words),
    phrases: together(question.phrases, earlier.phrases),
    asksForNumber: question.asksForNumber || earlier.asksForNumber,
    asksForSaying: question.asksForSaying || earlier.asksForSaying,
    about: question.about ?? earlier.about,
    outcome: question.outcome ?? earlier.outcome,
    span: question.span ?? earlier.span,
  };
}

/**
 * A goal without content counts as having an empty title, so it doesn't break the search.
 */
function goalNamed(title: string, goals: readonly ProfileGoal[]): ProfileGoal | undefined {
  return goals.find(({ content }) => nameKey(content?.title ?? '') === nameKey(title));
}
