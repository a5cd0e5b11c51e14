// What the service proposes to keep. A suggestion lives as long as a moment speaks for it and the user has not decided.
import { create, fromBinary, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs, timestampNow } from '@bufbuild/protobuf/wkt';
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
import {
  SuggestionCandidateSchema,
  type SuggestionCandidate,
  type SuggestionKind,
} from '../../src/schema/gen/suggestion/v1/payload_pb';
import { newEtag } from '../core/etags';
import { cursorPage } from '../core/paging';
import type { Service } from '../pieces';
import { NotKept, type Keeping } from './keeping';
import { merged } from './relations';

type DestinationOf = ReturnType<Keeping['destinationsFor']>;
type State = 'open' | 'accepted' | 'dismissed';

interface SuggestionRow {
  id: number;
  kind: SuggestionKind;
  dedupeKey: string;
  state: State;
  etag: string;
  firstSuggestedAt: number;
  updatedAt: number;
}

interface SourceRow {
  momentId: number;
  candidate: Buffer;
}

export interface Suggestions {
  /** Replaces what this moment proposed before. Clients that follow hear of what is new. */
  propose(moment: { id: number; userId: number }, candidates: readonly SuggestionCandidate[]): void;
  forget(momentId: number): void;
}

/** As many as the client asks for when it names no number. */
const usualPage = 20;
const mostEvidence = 5;
/** A colleague's voice is in thousands of moments; what the newest ones tell of it is enough. */
const mostSources = 50;
/** A refresh answers all in one piece. Nobody reads further than this. */
const mostRefreshed = 1000;

export function addSuggestions(
  { database, events, routes, sockets }: Service,
  keeping: Keeping,
): Suggestions {
  database.tables('suggestions', [
    `CREATE TABLE suggestions (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       kind INTEGER NOT NULL,
       dedupe_key TEXT NOT NULL,
       state TEXT NOT NULL,
       etag TEXT NOT NULL,
       first_suggested_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL,
       UNIQUE (user_id, dedupe_key)
     ) STRICT;
     CREATE INDEX suggestions_in_order ON suggestions (user_id, state, updated_at, id);
     CREATE TABLE suggestion_sources (
       suggestion_id INTEGER NOT NULL REFERENCES suggestions (id) ON DELETE CASCADE,
       moment_id INTEGER NOT NULL,
       candidate BLOB NOT NULL,
       PRIMARY KEY (suggestion_id, moment_id)
     ) STRICT, WITHOUT ROWID;
     CREATE INDEX suggestion_sources_of_moment ON suggestion_sources (moment_id)`,
  ]);
  const byKey = database.prepare<[number, string], SuggestionRow>(
    'SELECT * FROM suggestions WHERE user_id = ? AND dedupe_key = ?',
  );
  const byId = database.prepare<[number, string], SuggestionRow>(
    'SELECT * FROM suggestions WHERE user_id = ? AND id = ?',
  );
  const openBefore = database.prepare<[object], SuggestionRow>(
    `SELECT * FROM suggestions WHERE user_id = @userId AND state = 'open' AND (updated_at, id) < (@updatedAt, @id)
       AND @kind IN (0, kind)
       AND (@momentId = 0 OR id IN (SELECT suggestion_id FROM suggestion_sources WHERE moment_id = @momentId))
     ORDER BY updated_at DESC, id DESC LIMIT @limit`,
  );
  const newestOpen = database.prepare<[object], SuggestionRow>(
    `SELECT * FROM suggestions WHERE user_id = @userId AND state = 'open'
       AND (@kinds = '[]' OR kind IN (SELECT value FROM json_each(@kinds)))
     ORDER BY updated_at DESC, id DESC LIMIT ${mostRefreshed}`,
  );
  const insert = database.prepare(
    `INSERT INTO suggestions (user_id, kind, dedupe_key, state, etag, first_suggested_at, updated_at)
     VALUES (@userId, @kind, @dedupeKey, 'open', @etag, @now, @now)`,
  );
  const touch = database.prepare('UPDATE suggestions SET etag = ?, updated_at = ? WHERE id = ?');
  const decide = database.prepare('UPDATE suggestions SET state = ?, updated_at = ? WHERE id = ?');
  const sourcesOf = database.prepare<[number], SourceRow>(
    `SELECT moment_id, candidate FROM suggestion_sources WHERE suggestion_id = ?
     ORDER BY moment_id DESC LIMIT ${mostSources}`,
  );
  const ofMoment = database.prepare<[number], { suggestionId: number; candidate: Buffer }>(
    'SELECT suggestion_id, candidate FROM suggestion_sources WHERE moment_id = ?',
  );
  const insertSource = database.prepare('INSERT OR REPLACE INTO suggestion_sources VALUES (?, ?, ?)');
  const removeSource = database.prepare(
    'DELETE FROM suggestion_sources WHERE suggestion_id = ? AND moment_id = ?',
  );
  const removeUnfounded = database.prepare(
    `DELETE FROM suggestions WHERE id = ? AND state = 'open'
       AND NOT EXISTS (SELECT 1 FROM suggestion_sources WHERE suggestion_id = suggestions.id)`,
  );

  function toMessage(row: SuggestionRow, destinationOf: DestinationOf): Suggestion {
    const sources = sourcesOf.all(row.id).map(({ momentId, candidate }) => ({
      momentId: momentId,
      candidate: fromBinary(SuggestionCandidateSchema, candidate),
    }));
    const candidates = sources.map(({ candidate }) => candidate);
    const payload = together(candidates);
    const destination = destinationOf(payload);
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

  const propose = database.transaction(
    (
      { id: momentId, userId }: { id: number; userId: number },
      candidates: readonly SuggestionCandidate[],
    ) => {
      const destinationOf = keeping.destinationsFor(userId);
      const before = new Map(ofMoment.all(momentId).map((source) => [source.suggestionId, source.candidate]));
      const changed: number[] = [];
      const now = Date.now();
      // The last to come stands first in the lists.
      for (const candidate of candidates.toSorted((one, other) => one.score - other.score)) {
        const { kind, dedupeKey, payload } = candidate;
        const known = byKey.get(userId, dedupeKey);
        if (known && known.state !== 'open') continue;
        if (destinationOf(payload).is === 'known already') continue;
        const etag = newEtag();
        const id = known?.id ?? Number(insert.run({ userId, kind, dedupeKey, etag, now }).lastInsertRowid);
        const words = Buffer.from(toBinary(SuggestionCandidateSchema, candidate));
        if (!before.get(id)?.equals(words)) {
          insertSource.run(id, momentId, words);
          touch.run(etag, now, id);
          changed.push(id);
        }
        before.delete(id);
      }
      for (const id of before.keys()) {
        removeSource.run(id, momentId);
        removeUnfounded.run(id);
      }
      tellClients(userId, changed, {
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
      const { suggestionId, expectedEtag, alsoCreateHotwords, override } = item;
      const row = byId.get(userId, suggestionId);
      if (!row) throw new NotKept(SuggestionSkipReason.RESOURCE_MISSING);
      if (row.state === 'accepted') throw new NotKept(SuggestionSkipReason.ALREADY_ACCEPTED);
      if (row.state === 'dismissed') throw new NotKept(SuggestionSkipReason.DISMISSED);
      if (row.etag !== expectedEtag) throw new NotKept(SuggestionSkipReason.STALE_ETAG);
      const suggestion = toMessage(row, keeping.destinationsFor(userId));
      if (override.case && override.case !== suggestion.payload.case)
        throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
      const payload = override.case ? override : suggestion.payload;
      decide.run('accepted', Date.now(), row.id);
      return { suggestionId, ...keeping.keep(userId, suggestion, payload, { alsoCreateHotwords }) };
    },
  );

  routes.route(
    'GET /suggestions',
    { request: ListSuggestionsRequestSchema, response: ListSuggestionsResponseSchema },
    ({ request: { kind, momentId, page, suggestionIds }, caller: { userId } }) => {
      const destinationOf = keeping.destinationsFor(userId);
      if (suggestionIds.length > 0) {
        const named = suggestionIds.flatMap((id) => byId.get(userId, id) ?? []);
        const open = named.filter(({ state }) => state === 'open');
        return { suggestions: open.map((row) => toMessage(row, destinationOf)) };
      }
      const { rows, pageInfo } = cursorPage(
        page,
        (limit, before) => {
          const [updatedAt = Number.MAX_SAFE_INTEGER, id = 0] = before ? before.split(' ').map(Number) : [];
          return openBefore.all({ userId, kind, momentId, updatedAt, id, limit });
        },
        ({ updatedAt, id }) => `${updatedAt} ${id}`,
        usualPage,
      );
      return { suggestions: rows.map((row) => toMessage(row, destinationOf)), pageInfo };
    },
  );

  routes.route(
    'POST /suggestions:refresh',
    { request: RefreshSuggestionsRequestSchema, response: RefreshSuggestionsResponseSchema },
    ({ request: { kinds }, caller: { userId } }) => {
      const asked = newestOpen.all({ userId, kinds: JSON.stringify(kinds) });
      const destinationOf = keeping.destinationsFor(userId);
      const suggestions = asked.flatMap((row) => {
        const suggestion = toMessage(row, destinationOf);
        if (destinationOf(suggestion.payload).is !== 'known already') return [suggestion];
        // Meanwhile the user has added it by hand.
        decide.run('accepted', Date.now(), row.id);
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
      for (const item of request.items) {
        try {
          accepted.push(accept(item, userId));
        } catch (error) {
          if (!(error instanceof NotKept)) throw error;
          skipped.push({ suggestionId: item.suggestionId, reason: error.reason });
        }
      }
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
      const dismissed = suggestionIds
        .flatMap((id) => byId.get(userId, id) ?? [])
        .filter(({ state }) => state !== 'accepted')
        .map(({ id }) => id);
      for (const id of dismissed) decide.run('dismissed', Date.now(), id);
      tellClients(userId, dismissed);
      return { dismissedSuggestionIds: dismissed.map(String) };
    },
  );

  routes.route(
    'GET /suggestions/events/cursor',
    { request: GetSuggestionEventCursorRequestSchema, response: GetSuggestionEventCursorResponseSchema },
    ({ caller }) => ({ latestSequence: events.latest(topicOf(caller.userId)) }),
  );

  sockets.add(
    '/ws/suggestions/events',
    {
      subprotocol: 'parlevo.v1.suggestion-events',
      receives: StreamSuggestionEventsRequestSchema,
      sends: SuggestionEventSchema,
    },
    ({ caller, send }) => {
      let stop = () => {};
      return {
        received({ afterSequence }) {
          stop();
          stop = events.follow(topicOf(caller.userId), SuggestionEventSchema, afterSequence, send);
        },
        closed: () => stop(),
      };
    },
  );

  return {
    propose,
    forget(momentId) {
      for (const { suggestionId } of ofMoment.all(momentId)) {
        removeSource.run(suggestionId, momentId);
        removeUnfounded.run(suggestionId);
      }
    },
  };
}

function topicOf(userId: number): string {
  return `suggestions/${userId}`;
}

/** What several moments propose as one: the newest, with all that the others know of a person or a voice. */
function together(candidates: readonly SuggestionCandidate[]): Suggestion['payload'] {
  const [newest, ...others] = candidates.map(({ payload }) => payload);
  if (newest?.case === 'relation') {
    const people = others.flatMap((other) => (other.case === 'relation' ? [other.value] : []));
    const bare = (person: typeof newest.value) => ({ ...person, evidence: [] });
    const { evidence: _none, ...person } = merged(bare(newest.value), people.map(bare));
    return { case: 'relation', value: { ...newest.value, ...person } };
  }
  if (newest?.case === 'voiceprint') {
    const occurrences = [newest, ...others].flatMap((voice) =>
      voice.case === 'voiceprint' ? voice.value.occurrences : [],
    );
    return { case: 'voiceprint', value: { ...newest.value, occurrences } };
  }
  return newest ?? { case: undefined };
}
