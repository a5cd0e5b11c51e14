// What the model's minutes suggest for the user's list of to-dos.
import { create } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { MemorySource, SpeakerSubject } from '../../../src/schema/gen/common/v1/common_pb';
import {
  SuggestionCandidateSchema,
  SuggestionKind,
  SuggestionProducer,
  type SuggestionCandidate,
} from '../../../src/schema/gen/suggestion/v1/payload_pb';
import type { SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { isUser, nameOfSpeaker } from '../material';
import type { AboutMaterial, Minutes } from '../minutes';
import { todoKey } from '../suggestions';
import type { Talk } from './talk';

const score = 80;

/** The user's own and those that nobody took; when it isn't known who the user is, all of them. The rest stays as the rules found it. */
export function suggestionsOf(
  { lines }: Talk,
  sections: readonly SummarizeTemplate[],
  { momentId, documentId, startedAt }: AboutMaterial,
  plain: Minutes,
): SuggestionCandidate[] {
  const user = lines.find(isUser);
  const userName = user && nameOfSpeaker(user);
  const tasks = sections.flatMap(({ template }) =>
    template.case === 'todoTemplate' ? template.value.tasks : [],
  );
  const todos = tasks
    .filter(({ assigneeDisplayName: owner }) => !user || !owner || owner === userName)
    .map(({ taskId, title, content, dueAt, assigneeDisplayName: owner, sources }) => {
      const someone = owner === userName ? SpeakerSubject.SELF : SpeakerSubject.OTHER;
      const occurredAt = timestampFromDate(startedAt);
      return create(SuggestionCandidateSchema, {
        kind: SuggestionKind.USER_TODO,
        producer: SuggestionProducer.SUMMARY,
        dedupeKey: todoKey(momentId, taskId),
        score,
        mentionCount: sources.length,
        evidence: [
          { source: MemorySource.PARLEVO_MOMENT, externalId: momentId, occurredAt, quote: sources[0]?.text },
        ],
        occurredAt,
        payload: {
          case: 'todo',
          value: {
            content: { title, content, dueAt, sourceTask: { documentId, templateId: 'todo', taskId } },
            assigneeDisplayName: owner,
            assigneeSubject: user && owner ? someone : SpeakerSubject.UNSPECIFIED,
          },
        },
      });
    });
  return [...todos, ...plain.suggestions.filter(({ kind }) => kind !== SuggestionKind.USER_TODO)];
}
