import type { ProfileRecord, ProfileThoughtRecord, ThoughtGroupRecord } from '../../../api/records/profile';
import { comparableName } from '../../../core/util/text';

const mostGroups = 8;
const mostLooseThoughts = 8;

type TrailEntry =
  | { kind: 'group'; group: ThoughtGroupRecord }
  /** `groupName` when it comes from a group that has nothing to say as a whole. */
  | { kind: 'thought'; thought: ProfileThoughtRecord; groupName?: string };

/** What the user has thought lately, or about one topic: groups first, then what stands alone. */
export function thoughtTrail(
  { thought_groups, thoughts }: Pick<ProfileRecord, 'thought_groups' | 'thoughts'>,
  topicName?: string,
): TrailEntry[] {
  const topic = topicName && comparableName(topicName);
  const belongs = (thought: ProfileThoughtRecord) => !topic || comparableName(thought.topic) === topic;

  const groups = thought_groups
    .map((group) => ({ ...group, thoughts: group.thoughts.filter(belongs) }))
    .filter((group) => !topic || group.thoughts.length > 0)
    .slice(0, mostGroups);
  const grouped = new Set(groups.flatMap((group) => group.thoughts.map(({ thought_id }) => thought_id)));
  const loose = thoughts
    .filter(belongs)
    .slice(0, mostLooseThoughts)
    .filter(({ thought_id }) => !grouped.has(thought_id));

  return [
    ...groups.flatMap((group): TrailEntry[] =>
      group.headline
        ? [{ kind: 'group', group }]
        : group.thoughts.map((thought) => ({ kind: 'thought', thought, groupName: group.name })),
    ),
    ...loose.map((thought): TrailEntry => ({ kind: 'thought', thought })),
  ];
}
