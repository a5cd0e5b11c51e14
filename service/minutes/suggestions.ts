// What the material suggests for the user's memory: people, to-dos, names that the recogniser should know, goals.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { MemorySource, SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import {
  SuggestionCandidateSchema,
  SuggestionKind,
  SuggestionProducer,
  type SuggestionCandidate,
} from '../../src/schema/gen/suggestion/v1/payload_pb';
import {
  ParlevoInferredGoalKind,
  ParlevoProfileRelationType,
} from '../../src/schema/gen/userprofile/v1/profile_pb';
import type { Relation } from './language/language';
import { isUser, nameOfSpeaker, type Sentence } from './material';
import { isRealName } from './people';
import { withContext } from './sections/agreements';
import type { Source } from './sections/section';

export interface Origin {
  momentId: string;
  documentId: string;
  occurredAt: Date;
}

/** Nobody looks through more, and a long list of things to tick has thousands. */
const mostOfAKind = 50;

/** Known again after the minutes are made anew. */
export const todoKey = (momentId: string | number, taskId: string) => `todo:${momentId}:${taskId}`;

type Payload = MessageInitShape<typeof SuggestionCandidateSchema>['payload'];

/** Scores run to 100; what the user said of themselves comes before what was only heard. */
const scores = { task: 80, goal: 75, relation: 70, speaker: 50, hotword: 40 };

export function suggestionsFrom(source: Source, origin: Origin): SuggestionCandidate[] {
  const suggest = (
    kind: SuggestionKind,
    dedupeKey: string,
    score: number,
    sentences: readonly Sentence[],
    payload: Payload,
  ) => {
    // One piece of evidence a moment: lists of them tell their entries apart by the moment.
    const quoted = sentences.find(({ reading }) => reading.does !== 'chat') ?? sentences[0];
    const occurredAt = timestampFromDate(origin.occurredAt);
    return create(SuggestionCandidateSchema, {
      kind,
      producer: SuggestionProducer.SUMMARY,
      dedupeKey,
      score,
      mentionCount: sentences.length,
      evidence: [
        {
          source: MemorySource.PARLEVO_MOMENT,
          externalId: origin.momentId,
          occurredAt,
          quote: quoted?.spoken,
        },
      ],
      occurredAt,
      payload,
    });
  };

  return [
    ...todos(source)
      .slice(0, mostOfAKind)
      .map(({ taskId, action, due, owner, subject, sentence, before, evidence }) =>
        suggest(SuggestionKind.USER_TODO, todoKey(origin.momentId, taskId), scores.task, evidence, {
          case: 'todo',
          value: {
            content: {
              title: action,
              content:
                withContext({ before, sentence }, source.material) ||
                source.material.language.withoutLeadIn(sentence.text),
              dueAt: due && timestampFromDate(due),
              sourceTask: { documentId: origin.documentId, templateId: 'todo', taskId },
            },
            assigneeDisplayName: owner,
            assigneeSubject: subject,
          },
        }),
      ),
    ...goals(source)
      .slice(0, mostOfAKind)
      .map(({ sentence, goal, isHabit }) =>
        suggest(SuggestionKind.PROFILE_GOAL, `goal:${goal.toLowerCase()}`, scores.goal, [sentence], {
          case: 'goal',
          value: {
            content: {
              title: goal,
              kind: isHabit ? ParlevoInferredGoalKind.HABIT : ParlevoInferredGoalKind.ONE_TIME,
            },
          },
        }),
      ),
    ...people(source)
      .slice(0, mostOfAKind)
      .map(({ name, relation, sentences }) =>
        suggest(
          SuggestionKind.PROFILE_RELATION,
          `relation:${name.toLowerCase()}`,
          relation ? scores.relation : scores.speaker,
          sentences,
          {
            case: 'relation',
            value: { personName: name, roles: relation ? [roleOf(relation)] : [] },
          },
        ),
      ),
    ...hotwords(source)
      .slice(0, mostOfAKind)
      .map(({ shown, sentences }) =>
        suggest(SuggestionKind.USER_HOTWORD, `hotword:${shown.toLowerCase()}`, scores.hotword, sentences, {
          case: 'hotword',
          value: { phrase: shown },
        }),
      ),
  ];
}

/** The user's own and those that nobody took; when it isn't known who the user is, all of them. */
function todos({ material: { lines }, findings }: Source) {
  const user = lines.find(isUser);
  const userName = user && nameOfSpeaker(user);
  return findings.tasks
    .filter(({ owner, done }) => !done && (!user || !owner || owner === userName))
    .map((task) => {
      const someone = task.owner === userName ? SpeakerSubject.SELF : SpeakerSubject.OTHER;
      return { ...task, subject: user && task.owner ? someone : SpeakerSubject.UNSPECIFIED };
    });
}

/** What the user said; where nobody else is heard, it is assumed to be the user. */
export function saidByUser({ material: { lines, sentences } }: Pick<Source, 'material'>): Sentence[] {
  const isAlone = new Set(lines.map(({ voice }) => voice)).size === 1;
  return sentences.filter(({ line }) => isUser(line) || (isAlone && !line.isQuoted));
}

function goals(source: Source) {
  return saidByUser(source).flatMap((sentence) => {
    const found = sentence.reading.does === 'tell' && source.material.language.goalIn(sentence.text);
    return found ? [{ sentence, ...found }] : [];
  });
}

/** Everybody who took part, and whom the user calls "my manager Anna". */
function people(source: Source) {
  const { material } = source;
  const found = new Map<string, { name: string; relation?: Relation; sentences: Sentence[] }>();
  for (const sentence of material.sentences) {
    const speaker = nameOfSpeaker(sentence.line);
    if (!isRealName(speaker) || isUser(sentence.line)) continue;
    const known = found.get(speaker);
    if (known) known.sentences.push(sentence);
    else found.set(speaker, { name: speaker, sentences: [sentence] });
  }
  for (const sentence of saidByUser(source)) {
    const relation = material.language.relationIn(sentence.text);
    if (!relation) continue;
    const name = material.nameOf(relation.name) ?? relation.name;
    const known = found.get(name);
    found.set(name, { name, relation, sentences: [...(known?.relation ? known.sentences : []), sentence] });
  }
  return [...found.values()];
}

const relationTypes: Record<Relation['is'], ParlevoProfileRelationType> = {
  colleague: ParlevoProfileRelationType.COLLEAGUE,
  friend: ParlevoProfileRelationType.FRIEND,
  family: ParlevoProfileRelationType.FAMILY,
  mentor: ParlevoProfileRelationType.MENTOR,
  spouse: ParlevoProfileRelationType.SPOUSE,
  other: ParlevoProfileRelationType.OTHER,
};

function roleOf({ is, role }: Relation) {
  return { type: relationTypes[is], customType: is === 'other' ? role : '' };
}

const leastMentions = 3;
/** Recognisers know these. */
const everyday =
  /^(?:api|pdf|ceo|cto|cfo|ai|it|ui|ux|hr|pr|tv|pc|usa?|uk|eu|app|email|english|german|french|spanish|chinese|japanese|european?|american?|christmas|easter|excel|word|ok|vs|ppt|wifi|android)$/i;

/** Names that keep coming back and that no dictionary holds: written with a capital wherever they stand. */
function hotwords({ material, vocabulary }: Source) {
  return vocabulary.phrases.filter(({ shown, sentences }) => {
    if (sentences.length < leastMentions || everyday.test(shown) || material.nameOf(shown)) return false;
    if (material.language.tag === 'zh') return /^[A-Za-z][\w.-]{2,}$/.test(shown);
    const everywhere = sentences.map(({ text }) => text.indexOf(shown));
    return /^\p{Lu}/u.test(shown) && everywhere.every((at) => at >= 0) && everywhere.some((at) => at > 0);
  });
}
