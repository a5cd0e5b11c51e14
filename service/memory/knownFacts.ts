// What is known about the user, from all that the user said.
import { MemorySource } from '../../src/schema/gen/common/v1/common_pb';
import type { Fact } from './facts';
import type { LearntFact } from './learn';
import { nameKey } from './names';
import type { Recollections } from './recollections';

/** Something that the user said about themselves, in a moment or in the chat. */
export type KnownFact = LearntFact & {
  source: MemorySource;
  externalId: string;
  /** Milliseconds since the epoch. */
  occurredAt: number;
};

export interface FactSources {
  recollections: Pick<Recollections, 'facts'>;
  chat: { facts(userId: number): KnownFact[] };
}

export type SettledFact = KnownFact & { said: KnownFact[] };

/** What the user said about themselves, in moments and in the chat. */
export function factsAbout(userId: number, sources: FactSources): SettledFact[] {
  return settled(factsTold(userId, sources));
}

/** The words of facts that were replaced or taken back later. */
export function outdatedWords(userId: number, sources: FactSources): string[] {
  const told = factsTold(userId, sources);
  // What is said of the past as such has no subject.
  const isReplaced = ({ holds, subject }: Fact) => subject !== undefined && holds === 'historical';
  const holding = new Set(settled(told).flatMap((fact) => (isReplaced(fact) ? [] : fact.said)));
  return told.filter((fact) => !fact.isDenied && !holding.has(fact)).map(({ quote }) => quote);
}

function factsTold(userId: number, { recollections, chat }: FactSources): KnownFact[] {
  return [
    ...chat.facts(userId),
    ...recollections.facts(userId).map(({ momentId, ...fact }) => ({
      ...fact,
      source: MemorySource.PARLEVO_MOMENT,
      externalId: String(momentId),
    })),
  ];
}

/** "I'm not a manager" speaks of "manager at the town library". */
export function takesBack(denied: Fact, { category, title }: Fact): boolean {
  return category === denied.category && nameKey(title).includes(nameKey(denied.title));
}

/** Each fact once, the newest first; what a later one replaces is history, and what it takes back is gone. */
function settled(facts: readonly KnownFact[]): SettledFact[] {
  const known = new Map<string, SettledFact>();
  const replaced = new Set<string>();
  const denials: KnownFact[] = [];
  for (const fact of facts.toSorted((one, other) => other.occurredAt - one.occurredAt)) {
    if (fact.isDenied) denials.push(fact);
    if (denials.some((denied) => takesBack(denied, fact))) continue;
    const key = nameKey(fact.text).replace(/[\p{P}\s]+/gu, ' ');
    const same = known.get(key);
    if (same) {
      same.said.push(fact);
      continue;
    }
    const isPast = fact.subject !== undefined && replaced.has(fact.subject);
    if (fact.subject) replaced.add(fact.subject);
    known.set(key, { ...fact, holds: isPast ? 'historical' : fact.holds, said: [fact] });
  }
  return [...known.values()];
}
