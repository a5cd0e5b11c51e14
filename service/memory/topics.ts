// What the user keeps returning to, by how often it came up in the newest moments.
import type { Recollection } from './recollections';

export interface RankedTopic {
  key: string;
  name: string;
  mentions: number;
  /** From 0 to 100, by how often it came up lately. */
  score: number;
}

const mostTopics = 8;
/** Fewer mentions are chance. */
const leastMentions = 3;
/** After so long a mention weighs half. */
const halfLifeMs = 30 * 24 * 60 * 60 * 1000;
/** A long lecture has many topics, but is one thing on somebody's mind. */
const mostOfOneMoment = 3;

/** `recent` has the newest first. */
export function topicsOf(recent: readonly Recollection[]): RankedTopic[] {
  const now = recent[0]?.occurredAt ?? 0;
  const found = new Map<string, Omit<RankedTopic, 'score'> & { weight: number; moments: number[] }>();
  for (const { momentId, occurredAt, topics } of recent) {
    const fresh = 0.5 ** ((now - occurredAt) / halfLifeMs);
    for (const { key, name, mentions } of topics) {
      const topic = found.get(key) ?? { key, name, mentions: 0, weight: 0, moments: [] };
      topic.mentions += mentions;
      // The tenth mention in a meeting says less than the first in another.
      topic.weight += fresh * Math.log2(1 + mentions);
      topic.moments.push(momentId);
      found.set(key, topic);
    }
  }
  const ranked = [...found.values()]
    .filter(({ mentions }) => mentions >= leastMentions)
    .sort((one, other) => other.weight - one.weight);
  const chosen: typeof ranked = [];
  for (const topic of ranked) {
    if (chosen.length === mostTopics) break;
    // "Maps" after "Offline maps" says nothing new.
    const words = new Set(topic.key.split(' '));
    const isNew = !chosen.some(({ key }) => key.split(' ').some((word) => words.has(word)));
    const [moment, ...others] = topic.moments;
    const ofSameMoment = chosen.filter(({ moments }) => moments.length === 1 && moments[0] === moment).length;
    if (isNew && (others.length > 0 || ofSameMoment < mostOfOneMoment)) chosen.push(topic);
  }
  const heaviest = chosen[0]?.weight ?? 1;
  return chosen.map(({ key, name, mentions, weight }) => ({
    key,
    name,
    mentions,
    // The root keeps the smaller ones visible beside the largest.
    score: Math.round(100 * Math.sqrt(weight / heaviest)),
  }));
}
