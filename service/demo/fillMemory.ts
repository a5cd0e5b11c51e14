// What a user keeps by hand and what became of a few suggestions: people, goals, to-dos, hotwords, questions to the memory.
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { ProfileGoalStatus } from '../../src/schema/gen/parlevo/v1/profile_pb';
import {
  ListSuggestionsResponseSchema,
  type Suggestion,
} from '../../src/schema/gen/parlevo/v1/suggestion_pb';
import { UserTodoStatus } from '../../src/schema/gen/parlevo/v1/todo_pb';
import {
  ParlevoInferredGoalKind as GoalKind,
  ParlevoProfileRelationType as RelationType,
} from '../../src/schema/gen/userprofile/v1/profile_pb';
import type { Calendar } from './calendar';
import type { Client } from './calls';

const people = [
  { personName: 'Tom Okafor', roles: [RelationType.COLLEAGUE], description: 'Builds what others only draw.' },
  {
    personName: 'Priya Raman',
    roles: [RelationType.COLLEAGUE, RelationType.FRIEND],
    description: 'Draws with gloves on.',
  },
  {
    personName: 'Ingrid Solheim',
    roles: [RelationType.MENTOR],
    description: 'Asks the question that I avoid.',
  },
  { personName: 'Daniel', roles: [RelationType.SPOUSE], description: 'Cooks soup on Wednesdays.' },
  {
    personName: '陈立',
    aliases: ['Chen Li'],
    roles: [RelationType.COLLABORATOR],
    description: '云栈地图的联合创始人',
  },
  { personName: '妈妈', roles: [RelationType.FAMILY] },
  // The workshop knows her full name, which can be added.
  { personName: 'Elin', roles: [RelationType.FRIEND] },
];

const goals = [
  {
    content: { title: 'Walk 500 kilometres this year', kind: GoalKind.ONE_TIME },
    progressCurrent: 362,
    progressTarget: 500,
    progressUnit: 'km',
  },
  {
    content: {
      title: 'One evening a week without a screen',
      description: 'Wednesday. Daniel reminds me.',
      kind: GoalKind.HABIT,
    },
    progressCurrent: 3,
    progressTarget: 4,
  },
  {
    content: {
      title: '能用中文开会',
      description: '每天读一页，每周和陈立说一次。',
      kind: GoalKind.MILESTONE,
    },
    progressCurrent: 70,
    progressTarget: 100,
    progressUnit: '%',
  },
  {
    content: { title: 'Speak in front of more than a hundred people', kind: GoalKind.MILESTONE },
    status: ProfileGoalStatus.COMPLETED,
  },
  { content: { title: 'Learn to sail', kind: GoalKind.ONE_TIME }, status: ProfileGoalStatus.PAUSED },
];

const hotwords = ['云栈', '古道', 'Tromsdal', 'Skar hut', 'fog card'];

/** Suggestions that she has taken up, and others that she has turned down: pupils whom she heard once. */
const wanted = ['Call the mapping agency about the licence for the elevation data', '苏婉'];
const unwanted = ['李浩然', '王思雨'];

const questions = [
  'What did we decide about the emergency button?',
  '苏婉答应了什么？',
  'What did Noor say about the blue dot?',
];

/** What the user has written down: from then on it isn't suggested any more. */
export async function fillMemory(call: Client, { at }: Calendar): Promise<void> {
  const todos = [
    { title: 'Send the first version to Agnes', dueAt: at(9, '18:00') },
    { title: 'Book the train to Porto', dueAt: at(1, '12:00') },
    { title: '给陈立回信', content: '关于护林员的手机', dueAt: at(-1, '18:00') },
    { title: 'Write the opening of the talk', status: UserTodoStatus.IN_PROGRESS, dueAt: at(4, '18:00') },
    { title: 'Resole the brown boots', status: UserTodoStatus.COMPLETED, dueAt: at(-3, '18:00') },
    { title: 'Order paper for the leaflet', status: UserTodoStatus.CANCELLED },
  ];
  /* The next call begins when the last one has its answer, as with a person. */
  for (const { roles, ...person } of people)
    await call('createProfileRelation', {
      ...person,
      roles: roles.map((type) => ({ type })),
      syncHotwords: person.personName === '陈立',
    });
  for (const goal of goals) await call('createProfileGoal', goal);
  for (const { status, dueAt, ...content } of todos)
    await call('createTodo', { status, content: { ...content, dueAt: dueAt && timestampFromDate(dueAt) } });
  for (const phrase of hotwords) await call('createHotword', { phrase });
}

/** What the user has decided and asked since the moments are there. */
export async function consultMemory(call: Client): Promise<void> {
  const page = { limit: 100 };
  const { suggestions } = await call('listSuggestions', { page }, ListSuggestionsResponseSchema);
  const named = (names: string[]) => suggestions.filter((one) => names.includes(nameOf(one)));
  await call('acceptSuggestions', {
    items: named(wanted).map(({ suggestionId, etag }) => ({ suggestionId, expectedEtag: etag })),
  });
  await call('dismissSuggestions', {
    suggestionIds: named(unwanted).map(({ suggestionId }) => suggestionId),
  });
  for (const message of questions) await call('chatWithProfileStream', { message });
}

function nameOf({ payload }: Suggestion): string {
  if (payload.case === 'relation') return payload.value.personName;
  return (payload.case === 'todo' && payload.value.content?.title) || '';
}
