// What a new conversation proposes to ask, drawn from what the memory holds.
import type { ProfileRecord } from '../../../api/records/profile';
import { i18n } from '../../../core/language/i18n';

/** Names under which the service files whatever fits nowhere else; it writes them in Chinese always. */
const genericTopicNames = new Set([
  '产品与体验',
  '技术与工程',
  '商业与市场',
  '团队与组织',
  '流程与效率',
  '学习与成长',
  '其他',
  '更多想法',
]);
/**
 * The literal types let each name complete a translation key. The order matters, as the list is
 * cut from its end.
 */
const genericChatPrompts = ['profileOverview', 'recentRecords', 'recentFocus', 'peopleAndEvents'] as const;
const mostTopics = 2;
const mostSuggestions = 4;

export function hasProfileMemories(profile: ProfileRecord | null): boolean {
  if (!profile) return false;
  const { thoughts, fact_count, goals, relations } = profile;
  return thoughts.length > 0 || fact_count > 0 || goals.length > 0 || relations.length > 0;
}

export function chatSuggestions(profile: ProfileRecord, hasRemoteSessions: boolean): string[] {
  // One conversation at the service is enough to go on, even with an empty profile; the generic
  // prompts are then what is left.
  if (!hasProfileMemories(profile) && !hasRemoteSessions) return [];
  // The first active goal with a title that is not blank; the others are not proposed.
  const goal = profile.goals.find(({ status, title }) => status === 'active' && title.trim());
  // From the most specific to the most general, so the cut takes the generic prompts first. Two
  // topics, a goal and the summary make four and leave no room for them; one topic and the summary
  // leave room for two.
  return [
    ...topicsOf(profile).map((topic) => i18n.t('chat.suggestions.aboutTopic', { topic })),
    ...(goal ? [i18n.t('chat.suggestions.goalProgress', { goal: goal.title.trim() })] : []),
    ...(profile.thoughts.length > 0 ? [i18n.t('chat.suggestions.summarizeThoughts')] : []),
    ...genericChatPrompts.map((prompt) => i18n.t(`chat.suggestions.${prompt}`)),
  ].slice(0, mostSuggestions);
}

function topicsOf({ thoughts }: ProfileRecord): string[] {
  const topics = new Map<string, string>();
  for (const { topic } of thoughts) {
    const name = topic.trim();
    const key = name.toLowerCase();
    // Compared in lower case but shown as first written: "Fog cards" and then "fog cards " give
    // one topic, "Fog cards".
    if (name && !genericTopicNames.has(name) && !topics.has(key)) topics.set(key, name);
  }
  return [...topics.values()].slice(0, mostTopics);
}
