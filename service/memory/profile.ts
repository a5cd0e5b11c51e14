// The profile: what the user keeps returning to, has said about themselves, wants, and who is around them.
import { create, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs, timestampNow } from '@bufbuild/protobuf/wkt';
import { createHash } from 'node:crypto';
import { MemorySource } from '../../src/schema/gen/common/v1/common_pb';
import {
  GetProfileRequestSchema,
  GetProfileResponseSchema,
  ProfileVisibility,
  type ProfileGoal,
  type ProfileRelation,
} from '../../src/schema/gen/parlevo/v1/profile_pb';
import {
  ParlevoProfileFactTemporalMode,
  type ParlevoProfileFactCategorySchema,
  type ParlevoProfileThoughtSectionSchema,
} from '../../src/schema/gen/userprofile/v1/profile_pb';
import { clientLanguage, type ClientLanguage } from '../core/translations';
import type { Service } from '../pieces';
import type { Chat } from './chat/chat';
import { categoryNames, type Fact, type FactCategory } from './facts';
import { goalsPageSize } from './goals';
import type { Keepsakes } from './keepsakes';
import { factsAbout, type SettledFact } from './knownFacts';
import { nameKey } from './names';
import type { Recollection, Recollections } from './recollections';
import { relationsPageSize } from './relations';
import { topicsOf, type RankedTopic } from './topics';
import { clip } from '../minutes/wording';

/**
 * Answers one route, GET /profile, with a message put together anew for each request; no state is
 * kept here between requests. The newest moments are ranked into topics, and these topics then
 * label the thoughts, form the groups and stand in for the positioning when no current job or
 * employer is known. Facts are settled separately and sorted into categories, while goals and
 * relations contribute their first page. The finished answer is hashed into an etag before the
 * etag and the time are added to it.
 */
export interface ProfileSources {
  recollections: Recollections;
  goals: Keepsakes<ProfileGoal>;
  relations: Keepsakes<ProfileRelation>;
  chat: Chat;
  titleOf(momentId: number): string;
}

/** Older moments no longer tell what is on somebody's mind. */
const momentsLookedAt = 300;

export function addProfile(
  { routes }: Service,
  { recollections, goals, relations, chat, titleOf }: ProfileSources,
): void {
  routes.route(
    'GET /profile',
    { request: GetProfileRequestSchema, response: GetProfileResponseSchema },
    ({ caller: { userId } }) => {
      // The same list, newest first, feeds the topics, the thoughts and the time window, so all
      // three speak of the same moments. The facts do not come from it.
      const recent = recollections.recent(userId, momentsLookedAt);
      const topics = topicsOf(recent);
      const facts = factsAbout(userId, { recollections, chat });
      // Only a first page is sent along; hasMore becomes the truncated flag, which tells the
      // client to fetch the rest from the list route.
      const firstGoals = goals.page(userId, undefined, { usual: goalsPageSize });
      const firstRelations = relations.page(userId, undefined, { usual: relationsPageSize });
      const answer = create(GetProfileResponseSchema, {
        profile: {
          overview: {
            factCount: facts.length,
            conceptCount: topics.length,
            positioning: positioningOf(facts, topics),
          },
          thoughts: thoughtsOf(recent, topics, titleOf),
          factCategories: categoriesOf(facts, clientLanguage(routes.languagesOf(userId))),
        },
        settings: { visibility: ProfileVisibility.PRIVATE },
        goals: firstGoals.rows,
        goalsTruncated: firstGoals.pageInfo.hasMore,
        relations: firstRelations.rows,
        relationsTruncated: firstRelations.pageInfo.hasMore,
      });
      // Hashed while profileEtag and generatedAt are still missing: with the time inside, the etag
      // would differ on every read though nothing had changed. Whatever should change the etag
      // must be in the answer by now or be added to the hash.
      const content = createHash('sha256')
        .update(toBinary(GetProfileResponseSchema, answer))
        // After a question, clients read the profile again and again until its etag changes.
        .update(chat.latestAnswer(userId));
      return { ...answer, profileEtag: content.digest('base64url'), generatedAt: timestampNow() };
    },
  );
}

/**
 * Counted after repeated texts are dropped. The groups are cut from the same timeline, so they
 * share this limit.
 */
const mostThoughts = 40;
const headlineLength = 80;

function thoughtsOf(
  recent: readonly Recollection[],
  topics: readonly RankedTopic[],
  titleOf: (momentId: number) => string,
): MessageInitShape<typeof ParlevoProfileThoughtSectionSchema> {
  // Compares exact texts. As the newest moments come first, the latest mention stays and older
  // ones go. Set.add returns the set, which is truthy, so one expression both tests and records.
  const known = new Set<string>();
  const timeline = recent
    .flatMap(({ thoughts, ...moment }) =>
      thoughts.map((thought, index) => ({ ...moment, ...thought, index })),
    )
    // Who notes the same again has no new thought.
    .filter(({ text }) => !known.has(text) && known.add(text))
    .slice(0, mostThoughts)
    .map(({ momentId, occurredAt, text, quote, topics: about, index }) => {
      // The first match in ranked order wins, so a thought about several topics stands under one
      // name and in one group at most.
      const topic = topics.find(({ key }) => about.includes(key))?.name;
      const when = timestampFromMs(occurredAt);
      // The index was taken before repeats were filtered out, so it is the place within the
      // moment: the second thought of moment 7 is "7-1", even if the first was dropped.
      return {
        thoughtId: `${momentId}-${index}`,
        topic: topic ?? '',
        // A thought of its own is known by where it was said.
        headline: topic ? '' : titleOf(momentId),
        content: text,
        occurredAt: when,
        evidence: [
          { source: MemorySource.PARLEVO_MOMENT, externalId: String(momentId), occurredAt: when, quote },
        ],
      };
    });
  // A topic needs at least two thoughts in the timeline to become a group; a single one is found
  // in the timeline alone. The headline is taken from the newest thought.
  const groups = topics
    .map(({ key, name }) => ({
      groupId: key,
      name,
      thoughts: timeline.filter(({ topic }) => topic === name),
    }))
    .filter(({ thoughts }) => thoughts.length > 1)
    .map((group) => ({ ...group, headline: clip(group.thoughts[0]?.content ?? '', headlineLength) }));
  // All ranked topics are listed, also those without a group, and the record count includes
  // moments without thoughts. The list runs from newest to oldest, so its last entry starts the
  // window and its first ends it; without moments both ends stay unset.
  return {
    topics: topics.map(({ name, score, mentions }) => ({ name, score, mentionCount: mentions })),
    timeline,
    groups,
    sourceRecordCount: recent.length,
    windowStartedAt: recent.length > 0 ? timestampFromMs(recent.at(-1)?.occurredAt ?? 0) : undefined,
    windowEndedAt: recent.length > 0 ? timestampFromMs(recent[0]?.occurredAt ?? 0) : undefined,
  };
}

/**
 * Being a Record, it stops compiling when a new value of holds has no mode yet.
 */
const temporalModes: Record<Fact['holds'], ParlevoProfileFactTemporalMode> = {
  stable: ParlevoProfileFactTemporalMode.STABLE,
  current: ParlevoProfileFactTemporalMode.CURRENT,
  historical: ParlevoProfileFactTemporalMode.HISTORICAL,
};

/**
 * Sets the order in the answer. A fact whose category is not listed here does not reach the
 * client, and the compiler does not check that the list is complete.
 */
const categories: FactCategory[] = ['work', 'home', 'life', 'likes', 'health'];

/**
 * Facts keep their given order within a category, and empty categories are left out. The factId
 * contains the key of the title, so a title with another key gives the fact another id.
 */
function categoriesOf(
  facts: readonly SettledFact[],
  language: ClientLanguage,
): MessageInitShape<typeof ParlevoProfileFactCategorySchema>[] {
  return categories
    .map((category) => ({ category, own: facts.filter((fact) => fact.category === category) }))
    .filter(({ own }) => own.length > 0)
    .map(({ category, own }) => ({
      categoryId: category,
      name: categoryNames[language][category],
      facts: own.map(({ title, text, holds, occurredAt, externalId, said }) => ({
        factId: `${category}-${externalId}-${nameKey(title)}`,
        title,
        content: text,
        temporalMode: temporalModes[holds],
        occurredAt: timestampFromMs(occurredAt),
        evidence: said.map((one) => ({
          source: one.source,
          externalId: one.externalId,
          occurredAt: timestampFromMs(one.occurredAt),
          quote: one.quote,
        })),
      })),
    }));
}

const topicsOfPositioning = 3;

/** What the user said to be; else what the user speaks about most. */
function positioningOf(facts: readonly SettledFact[], topics: readonly RankedTopic[]): string {
  // Past and lasting facts do not count, only current ones; of several, the first in the given
  // order is taken.
  const about = (subject: string) =>
    facts.find((fact) => fact.subject === subject && fact.holds === 'current');
  // A job gives its title, an employer its whole text. Failing both, topics ranked Garden, Chess,
  // Bikes, Tea give "Garden · Chess · Bikes"; without topics the result is an empty string.
  return (
    about('job')?.title ??
    about('employer')?.text ??
    topics
      .slice(0, topicsOfPositioning)
      .map(({ name }) => name)
      .join(' · ')
  );
}
