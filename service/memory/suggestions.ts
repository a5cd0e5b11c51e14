// What the service proposes to keep. A suggestion lives as long as a moment speaks for it and the user has not decided.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampDate, timestampFromMs, timestampNow } from '@bufbuild/protobuf/wkt';
import { MemorySource } from '../../src/schema/gen/common/v1/common_pb';
import {
  AcceptSuggestionsRequestSchema,
  AcceptSuggestionsResponseSchema,
  DismissSuggestionsRequestSchema,
  DismissSuggestionsResponseSchema,
  GetSuggestionEventCursorRequestSchema,
  GetSuggestionEventCursorResponseSchema,
  ListSuggestionsRequestSchema,
  ListSuggestionsResponseSchema,
  RefreshSuggestionsRequestSchema,
  RefreshSuggestionsResponseSchema,
  StreamSuggestionEventsRequestSchema,
  SuggestionAction,
  SuggestionChangedSchema,
  SuggestionEventSchema,
  SuggestionSchema,
  SuggestionSkipReason,
  type AcceptedSuggestionSchema,
  type AcceptSuggestionItem,
  type Suggestion,
} from '../../src/schema/gen/parlevo/v1/suggestion_pb';
import { SuggestionKind, type SuggestionCandidate } from '../../src/schema/gen/suggestion/v1/payload_pb';
import { cursorPageByNumbers } from '../core/paging';
import { followOnRequest } from '../core/sockets';
import type { Service } from '../pieces';
import { NotKept, type Keeping } from './keeping';
import { merged } from './relations';
import { createSuggestionTable, type SuggestionRow } from './suggestionTable';

type DestinationOf = ReturnType<Keeping['destinationsFor']>;

/**
 * What other parts of the service may do with suggestions; everything the user does goes through
 * the routes.
 */
export interface Suggestions {
  /** Replaces what this moment proposed before. Clients that follow hear of what is new. */
  propose(moment: { id: number; userId: number }, candidates: readonly SuggestionCandidate[]): void;
  /**
   * To be called when a moment goes. Open suggestions that no other moment speaks for go with it,
   * while decided ones stay.
   */
  forget(moment: { id: number; userId: number }): void;
  /** Whether the user has accepted or dismissed it. */
  isDecidedOn(userId: number, dedupeKey: string): boolean;
}

/** The client has no page that would show them once they are accepted. */
const kindsWithoutPlace = new Set<SuggestionKind>([
  SuggestionKind.SCHEDULE_EVENT,
  SuggestionKind.PROFILE_RELATION_EDGE,
]);

/** Not what should have been done by now, and no stranger of whom one moment knows no more than the name. */
function isWorthAsking({ action, kind, payload, mentionCount }: Suggestion): boolean {
  if (kindsWithoutPlace.has(kind)) return false;
  const isKnown = action === SuggestionAction.MERGE_INTO_RESOURCE;
  // A mere name from one moment is left out; the same name from two moments, or with one role, is
  // shown. Somebody who can be joined to a known person is shown in any case.
  if (payload.case === 'relation') return isKnown || payload.value.roles.length > 0 || mentionCount > 1;
  const dueAt = payload.case === 'todo' ? payload.value.content?.dueAt : undefined;
  // Without a due date it can't be overdue. This is judged at each reading, so a to-do drops out
  // of the lists when its time comes, though its row stays open.
  return !dueAt || timestampDate(dueAt).getTime() > Date.now();
}

/** As many as the client asks for when it names no number. */
const usualPage = 20;
const mostEvidence = 5;

/**
 * Registers the routes and the socket and returns what the rest of the service calls. `keeping`
 * decides where something belongs and keeps it; the table knows only rows and sources.
 */
export function addSuggestions(
  { database, events, routes, sockets }: Service,
  keeping: Keeping,
): Suggestions {
  const table = createSuggestionTable(database);

  // Builds the suggestion anew from its sources at each reading, so it follows at once when a
  // moment is added or goes. Sources come newest first, which decides whose evidence is within the
  // limit and which moment is named as the source. The score is the highest of all, and 0 when
  // there are none.
  function toMessage(row: SuggestionRow, destinationOf: DestinationOf): Suggestion {
    const sources = table.sourcesOf(row.id);
    const candidates = sources.map(({ candidate }) => candidate);
    const payload = together(candidates);
    const destination = destinationOf(payload);
    // Only 'part of' leads to merging; for other destinations the action is to create.
    const target = destination.is === 'part of' ? destination : undefined;
    return create(SuggestionSchema, {
      suggestionId: String(row.id),
      kind: row.kind,
      dedupeKey: row.dedupeKey,
      score: Math.max(0, ...candidates.map(({ score }) => score)),
      // Of records, as the interface says it, however often each of them does.
      mentionCount: sources.length,
      producers: [...new Set(candidates.map(({ producer }) => producer))],
      evidence: candidates.flatMap(({ evidence }) => evidence).slice(0, mostEvidence),
      firstSuggestedAt: timestampFromMs(row.firstSuggestedAt),
      updatedAt: timestampFromMs(row.updatedAt),
      etag: row.etag,
      payload,
      action: target ? SuggestionAction.MERGE_INTO_RESOURCE : SuggestionAction.CREATE,
      targetResourceId: target?.id,
      resolutionReason: target?.reason,
      sourceMomentId: BigInt(sources[0]?.momentId ?? 0),
    });
  }

  // For rows that are already chosen; those not worth asking drop out without a replacement.
  const shown = (rows: readonly SuggestionRow[], destinationOf: DestinationOf) =>
    rows.map((row) => toMessage(row, destinationOf)).filter(isWorthAsking);

  // Brings the sources of a moment in line with its candidates, all in one transaction, so that
  // nobody sees it half replaced.
  const propose = database.transaction(
    (
      { id: momentId, userId }: { id: number; userId: number },
      candidates: readonly SuggestionCandidate[],
    ) => {
      const destinationOf = keeping.destinationsFor(userId);
      // What the moment spoke for until now. Whatever is still in this set after the loop wasn't
      // proposed again and loses this source.
      const before = new Set(table.ofMoment(momentId));
      const changed: number[] = [];
      const now = Date.now();
      // The last to come stands first in the lists.
      for (const candidate of candidates.toSorted((one, other) => one.score - other.score)) {
        const { kind, dedupeKey, payload } = candidate;
        if (kindsWithoutPlace.has(kind)) continue;
        const known = table.withKey(userId, dedupeKey);
        // Skipped before `before.delete`, so a source that the moment had here is removed below.
        // The decided row itself remains.
        if (known && known.state !== 'open') continue;
        if (destinationOf(payload).is === 'known already') continue;
        // An open suggestion with this key is joined, whichever moment began it; only an unknown
        // key gets a new row.
        const id = known?.id ?? table.add({ userId, kind, dedupeKey, now });
        // Only what is new to the table counts as changed. A moment that is learnt from again with
        // the same result makes no event.
        if (table.keepSource(id, momentId, candidate, now)) changed.push(id);
        before.delete(id);
      }
      for (const id of before) table.removeSource(id, momentId);
      // Reads the row again after all sources are written, because the mentions and roles decide
      // whether it is shown. A name from a first moment is kept silently, and announced when a
      // second one brings it up.
      const isShown = (id: number) => {
        const row = table.withId(userId, String(id));
        return row !== undefined && isWorthAsking(toMessage(row, destinationOf));
      };
      tellClients(userId, changed.filter(isShown), {
        triggerSource: MemorySource.PARLEVO_MOMENT,
        triggerExternalId: String(momentId),
      });
    },
  );

  /** Also of decisions: the user's other windows still show what was decided in this one. */
  function tellClients(
    userId: number,
    changed: readonly (number | string)[],
    trigger: MessageInitShape<typeof SuggestionChangedSchema> = {},
  ): void {
    // An event without ids would tell the followers nothing, yet use up a sequence.
    if (changed.length === 0) return;
    events.add(topicOf(userId), SuggestionEventSchema, (sequence) => ({
      sequence,
      changed: { ...trigger, suggestionIds: changed.map(String) },
      occurredAt: timestampNow(),
    }));
  }

  /** Undone as a whole when it can't be kept. */
  const accept = database.transaction(
    (item: AcceptSuggestionItem, userId: number): MessageInitShape<typeof AcceptedSuggestionSchema> => {
      // One item, checked in full before anything is written. Each reason not to keep it is thrown
      // as `NotKept`, which the route turns into a skipped item.
      const { suggestionId, expectedEtag, alsoCreateHotwords, override } = item;
      const row = table.withId(userId, suggestionId);
      // An id of another user ends here as well, so the answer doesn't reveal that it exists.
      if (!row) throw new NotKept(SuggestionSkipReason.RESOURCE_MISSING);
      // The decisions are looked at before the etag, so that somebody with an old page hears what
      // became of the suggestion and not just that the page is old.
      if (row.state === 'accepted') throw new NotKept(SuggestionSkipReason.ALREADY_ACCEPTED);
      if (row.state === 'dismissed') throw new NotKept(SuggestionSkipReason.DISMISSED);
      // The etag changes whenever a moment says something new, so nobody accepts content that they
      // haven't seen.
      if (row.etag !== expectedEtag) throw new NotKept(SuggestionSkipReason.STALE_ETAG);
      const suggestion = toMessage(row, keeping.destinationsFor(userId));
      // An override may change the content but not the sort of thing: a to-do can't be accepted as
      // a goal.
      if (override.case && override.case !== suggestion.payload.case)
        throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
      const payload = override.case ? override : suggestion.payload;
      // If `keep` throws after this, the transaction takes the decision back and the suggestion
      // stays open for another try.
      table.decide(row.id, 'accepted');
      return { suggestionId, ...keeping.keep(userId, suggestion, payload, { alsoCreateHotwords }) };
    },
  );

  routes.route(
    'GET /suggestions',
    { request: ListSuggestionsRequestSchema, response: ListSuggestionsResponseSchema },
    ({ request: { kind, momentId, page, suggestionIds }, caller: { userId } }) => {
      const destinationOf = keeping.destinationsFor(userId);
      // Ids that are asked for by name come in the order of the request, and kind, moment and page
      // are ignored. Unknown and decided ones are left out.
      if (suggestionIds.length > 0) {
        const named = suggestionIds.flatMap((id) => table.withId(userId, id) ?? []);
        const open = named.filter(({ state }) => state === 'open');
        return { suggestions: shown(open, destinationOf) };
      }
      // The cursor holds the time and id of the last row shown. On the first page both are
      // missing, and the highest time lets every row through, so the id of 0 doesn't matter.
      const { rows, pageInfo } = cursorPageByNumbers(
        page,
        (limit, [updatedAt = Number.MAX_SAFE_INTEGER, id = 0]) => {
          const found: { row: SuggestionRow; suggestion: Suggestion }[] = [];
          // Filters while it fills the page, since whether a suggestion is worth asking can't be
          // told in SQL. With a limit of 20 and 5 rows unfit among the first 25, it reads on to
          // the 25th.
          for (const row of table.openBefore({ userId, kind, momentId, updatedAt, id })) {
            if (found.length === limit) break;
            const suggestion = toMessage(row, destinationOf);
            if (isWorthAsking(suggestion)) found.push({ row, suggestion });
          }
          return found;
        },
        ({ row: { updatedAt, id } }) => [updatedAt, id],
        usualPage,
      );
      return { suggestions: rows.map(({ suggestion }) => suggestion), pageInfo };
    },
  );

  routes.route(
    'POST /suggestions:refresh',
    { request: RefreshSuggestionsRequestSchema, response: RefreshSuggestionsResponseSchema },
    ({ request: { kinds }, caller: { userId } }) => {
      const asked = table.newestOpen(userId, kinds);
      const destinationOf = keeping.destinationsFor(userId);
      // Looks at each open suggestion again in the light of what the user has by now, and settles
      // those that have become needless.
      const suggestions = asked.flatMap((row) => {
        const suggestion = toMessage(row, destinationOf);
        if (destinationOf(suggestion.payload).is !== 'known already')
          return isWorthAsking(suggestion) ? [suggestion] : [];
        // Meanwhile the user has added it by hand.
        table.decide(row.id, 'accepted');
        return [];
      });
      return { suggestions, refreshedAt: timestampNow() };
    },
  );

  routes.route(
    'POST /suggestions:accept',
    { request: AcceptSuggestionsRequestSchema, response: AcceptSuggestionsResponseSchema },
    ({ request, caller: { userId } }) => {
      const accepted: MessageInitShape<typeof AcceptedSuggestionSchema>[] = [];
      const skipped: { suggestionId: string; reason: SuggestionSkipReason }[] = [];
      // Each item has its own transaction, so one that is skipped doesn't undo the others. They
      // run in order, and a later item sees what an earlier one has kept.
      for (const item of request.items) {
        try {
          accepted.push(accept(item, userId));
        } catch (error) {
          // Only the expected reasons become skipped items; anything else is a real failure and
          // ends the request.
          if (!(error instanceof NotKept)) throw error;
          skipped.push({ suggestionId: item.suggestionId, reason: error.reason });
        }
      }
      // One event for the whole call, and none if everything was skipped.
      tellClients(
        userId,
        accepted.map(({ suggestionId }) => suggestionId!),
      );
      return { accepted, skipped };
    },
  );

  routes.route(
    'POST /suggestions:dismiss',
    { request: DismissSuggestionsRequestSchema, response: DismissSuggestionsResponseSchema },
    ({ request: { suggestionIds }, caller: { userId } }) => {
      // Unknown ids and those of others fall away, and what is accepted can't be dismissed
      // afterwards. Dismissing twice does no harm: the id is simply answered again.
      const dismissed = suggestionIds
        .flatMap((id) => table.withId(userId, id) ?? [])
        .filter(({ state }) => state !== 'accepted')
        .map(({ id }) => id);
      for (const id of dismissed) table.decide(id, 'dismissed');
      tellClients(userId, dismissed);
      return { dismissedSuggestionIds: dismissed.map(String) };
    },
  );

  // Lets a client learn where the events stand, so that it can follow from there instead of from
  // the beginning.
  routes.route(
    'GET /suggestions/events/cursor',
    { request: GetSuggestionEventCursorRequestSchema, response: GetSuggestionEventCursorResponseSchema },
    ({ caller }) => ({ latestSequence: events.latest(topicOf(caller.userId)) }),
  );

  // The client's request says after which sequence it wants to begin, so it also gets what it
  // missed while it was away.
  sockets.add(
    '/ws/suggestions/events',
    {
      subprotocol: 'parlevo.v1.suggestion-events',
      receives: StreamSuggestionEventsRequestSchema,
      sends: SuggestionEventSchema,
    },
    ({ caller, send }) =>
      followOnRequest((afterSequence) =>
        events.follow(topicOf(caller.userId), SuggestionEventSchema, afterSequence, send),
      ),
  );

  return {
    propose,
    forget({ id: momentId, userId }) {
      // Has to be read before the sources are removed, for they are the only link from a moment to
      // its suggestions.
      const proposed = table.ofMoment(momentId);
      for (const id of proposed) table.removeSource(id, momentId);
      // All of them are named, also those that another moment still speaks for, as their mentions
      // have changed.
      tellClients(userId, proposed);
    },
    isDecidedOn(userId, dedupeKey) {
      const known = table.withKey(userId, dedupeKey);
      // A key that was never proposed is not decided on, and neither is one that is still open.
      return known !== undefined && known.state !== 'open';
    },
  };
}

/**
 * One topic for each user; writing, following and the cursor must all use it to count the same
 * sequence.
 */
function topicOf(userId: number): string {
  return `suggestions/${userId}`;
}

/** What several moments propose as one: the newest, with all that the others know of a person or a voice. */
function together(candidates: readonly SuggestionCandidate[]): Suggestion['payload'] {
  // Relies on the candidates coming newest first. Without any, `newest` is undefined and the
  // payload has no case.
  const [newest, ...others] = candidates.map(({ payload }) => payload);
  if (newest?.case === 'relation') {
    const people = others.flatMap((other) => (other.case === 'relation' ? [other.value] : []));
    // Evidence is kept out of the merging. The result takes that of the newest moment alone,
    // through `newest.value` below.
    const bare = (person: typeof newest.value) => ({ ...person, evidence: [] });
    const { evidence: _none, ...person } = merged(bare(newest.value), people.map(bare));
    // The merged fields come last and so win over those of the newest; only evidence is missing
    // from them.
    return { case: 'relation', value: { ...newest.value, ...person } };
  }
  if (newest?.case === 'voiceprint') {
    // Every moment in which the voice was heard adds its occurrences, the newest first, while the
    // name and the rest are those of the newest.
    const occurrences = [newest, ...others].flatMap((voice) =>
      voice.case === 'voiceprint' ? voice.value.occurrences : [],
    );
    return { case: 'voiceprint', value: { ...newest.value, occurrences } };
  }
  // Goals, to-dos and the like aren't merged: the newest moment's wording replaces the older ones.
  return newest ?? { case: undefined };
}
