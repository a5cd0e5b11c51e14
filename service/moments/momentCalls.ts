// The calls on moments: list, create, read, rename, delete, add a source, fetch a file.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampMs } from '@bufbuild/protobuf/wkt';
import type { WarningSchema } from '../../src/schema/gen/common/v1/common_pb';
import * as schema from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  MomentInclude,
  MomentStatus,
  MomentType,
  SourceType,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import { Failure } from '../core/errors';
import { offsetPage } from '../core/paging';
import type { Runs } from '../runs/runs';
import type { Service } from '../pieces';
import type { Moment, Moments, NewSource } from './moment';

/** Nobody attaches more at once, and everybody waits while they are stored. */
const mostSources = 50;
/** What a search finds beyond the next pages is not counted: that would take longer the more there is. */
const mostCounted = 200;

/**
 * The handlers that are given the id of a moment or a file first pass it with the caller's user id
 * to a `require`, and work only with what comes back. Keep that in a new handler: nothing further
 * on asks again whose moment it is.
 */
export function addMomentCalls({ routes }: Service, moments: Moments, runs: Runs): void {
  const { assets } = moments;

  /** What the client tells about a file is only a copy of what stands here. */
  function readSource(given: schema.CreateMomentSource, userId: number): NewSource {
    // The file has to belong to the caller, so nobody can attach another user's file by its id.
    const asset = given.assetId ? assets.require(given.assetId, userId) : undefined;
    const { type, text, uri } = given;
    // An unset type is 0 and gives way to the type of the file, while a type that was sent wins.
    // An address sent along with a file is dropped.
    if (asset) return { type: type || asset.type, text, uri: '', asset };
    if (!text.trim() && !uri.trim())
      throw new Failure('invalid', 'MOMENT_SOURCE_EMPTY', 'A source needs a file, an address or a text.');
    // Without a type, an address makes it a link even if there is text as well: the text then
    // stands beside the address.
    return { type: type || (uri ? SourceType.LINK : SourceType.TEXT), text, uri };
  }

  routes.route(
    'GET /moments',
    { request: schema.ListMomentsRequestSchema, response: schema.ListMomentsResponseSchema },
    ({ request: { query, type, status, page }, caller: { userId } }) => {
      const wanted = { userId, query, type, status };
      // The count gets a limit that moves with the page: at offset 40 it is 240, so there is room
      // to tell that more follows.
      const { rows, pageInfo } = offsetPage(
        page,
        () => moments.count(wanted, (page?.offset ?? 0) + mostCounted),
        (limit, offset) => moments.page(wanted, limit, offset),
      );
      // Passages are looked up only for the rows of this page, and a blank query skips the lookup.
      const found = rows.map((moment) => ({
        ...moments.toMessage(moment),
        passage: query.trim() && moments.passageOf(moment, query),
      }));
      return { moments: found, pageInfo };
    },
  );

  routes.route(
    'POST /moments',
    {
      request: schema.CreateMomentRequestSchema,
      response: schema.CreateMomentResponseSchema,
      idempotent: 'same-answer',
    },
    ({ request, caller: { userId }, idempotencyKey }) => {
      // Checked before any source is read, so a list that is too long costs no lookups. 50 pass,
      // 51 do not.
      if (request.sources.length > mostSources)
        throw new Failure(
          'invalid',
          'MOMENT_SOURCES_TOO_MANY',
          `A moment can start with up to ${mostSources} attachments. Add the others afterwards.`,
        );
      // All sources are read before the moment is created: one that is refused leaves no empty
      // moment behind.
      const sources = request.sources.map((source) => readSource(source, userId));
      // A recorder whose live connection was lost may not know that its moment is there.
      const known = moments.withKey(userId, idempotencyKey);
      // A moment that is already known keeps its title, type and time, and only receives the
      // sources. For a new one, an unset type becomes a note, a negative length becomes 0, and a
      // missing time is left out.
      const { id } =
        known ??
        moments.create({
          userId,
          title: request.title,
          type: request.type || MomentType.NOTE,
          durationSec: Math.max(request.durationSec, 0),
          ...(request.occurredAt && { occurredAt: timestampMs(request.occurredAt) }),
        });
      moments.addSources(id, sources);
      // Read again, since adding sources can change the moment: new sound gives it a run and
      // another status.
      return { moment: moments.toMessage(moments.require(id, userId)) };
    },
  );

  routes.route(
    'GET /moments/{id}',
    { request: schema.GetMomentRequestSchema, response: schema.GetMomentResponseSchema },
    (call) => {
      const { request, caller } = call;
      const moment = moments.require(request.id, caller.userId);
      const { id } = moment;
      const wanted = new Set(request.includes);
      const warnings: MessageInitShape<typeof WarningSchema>[] = [];
      // `read` runs only for a part that was asked for. A part nobody asked for is left out
      // without a warning, and one that was asked for but gave nothing adds one.
      function include<Part>(part: MomentInclude, read: () => Part | undefined): Part | undefined {
        const found = wanted.has(part) ? read() : undefined;
        if (wanted.has(part) && !found) warnings.push(missing(part, moment, runs.isGoing(id)));
        return found;
      }
      // Document and etag come from a single read, so they belong together and a missing document
      // warns once.
      const minutes = include(MomentInclude.DOCUMENT, () => runs.documentOf(id));
      return {
        detail: moments.detailOf(moment),
        document: minutes?.document,
        documentEtag: minutes?.etag,
        transcript: include(MomentInclude.TRANSCRIPT, () =>
          toArtifact(runs.transcriptTextOf(id), 'text/plain'),
        ),
        editableTranscript: include(MomentInclude.EDITABLE_TRANSCRIPT, () => {
          const transcript = runs.transcriptOf(id);
          // An absent transcript has to stay undefined here: an object with nothing but a `runId`
          // would count as found and suppress the warning.
          return transcript && { ...transcript, runId: moment.summaryRunId };
        }),
        liveSummary: include(MomentInclude.LIVE_SUMMARY, () =>
          toArtifact(runs.liveSummaryOf(id), 'text/markdown'),
        ),
        recording: include(MomentInclude.RECORDING_URL, () => {
          const recording = moments.recordingOf(id);
          return recording && assets.download(recording, call);
        }),
        warnings,
      };
    },
  );

  routes.route(
    'PATCH /moments/{id}',
    { request: schema.UpdateMomentRequestSchema, response: schema.UpdateMomentResponseSchema },
    ({ request: { id, title }, caller }) => {
      const moment = moments.require(id, caller.userId);
      // Only a title that was not sent leaves the moment as it is. An empty one is a change like
      // any other.
      const changed = title === undefined ? moment : moments.change(moment.id, { title });
      return { moment: moments.toMessage(changed) };
    },
  );

  routes.route(
    'DELETE /moments/{id}',
    { request: schema.DeleteMomentRequestSchema, response: schema.DeleteMomentResponseSchema },
    ({ request, caller }) => {
      moments.remove(moments.require(request.id, caller.userId));
      return {};
    },
  );

  routes.route(
    'POST /moments/{id}/sources',
    {
      request: schema.AddMomentSourceRequestSchema,
      response: schema.AddMomentSourceResponseSchema,
      idempotent: 'same-answer',
    },
    ({ request, caller }) => {
      // The moment comes before the source, so for somebody else's moment the answer is the same
      // whatever the source looks like.
      const { id } = moments.require(request.id, caller.userId);
      if (!request.source) throw new Failure('invalid', 'MOMENT_SOURCE_EMPTY', 'The call names no source.');
      const [source] = moments.addSources(id, [readSource(request.source, caller.userId)]);
      return { source: moments.toSourceMessage(source!) };
    },
  );

  routes.route(
    'GET /moment-assets/{id}/download-url',
    {
      request: schema.GetMomentAssetDownloadURLRequestSchema,
      response: schema.GetMomentAssetDownloadURLResponseSchema,
    },
    (call) => assets.download(assets.require(call.request.id, call.caller.userId), call),
  );
}

/** The client goes on asking for what is not ready, and stops for what will never come. */
function missing(
  part: MomentInclude,
  { type, status }: Moment,
  isRunGoing: boolean,
): MessageInitShape<typeof WarningSchema> {
  // Every type can have a document, the other parts belong to conversations. A transcript asked of
  // a note is therefore not applicable, even while the note is being processed.
  const applies = type === MomentType.CONVERSATION || part === MomentInclude.DOCUMENT;
  // A recording may still be on its way when the minutes of what was heard live are done.
  const mayCome = isRunGoing || status !== MomentStatus.DONE || part === MomentInclude.RECORDING_URL;
  return applies && mayCome
    ? { code: 'PARLEVO_INCLUDE_NOT_READY', message: 'A part that was asked for is not ready yet.' }
    : { code: 'PARLEVO_INCLUDE_NOT_APPLICABLE', message: 'This moment has no such part.' };
}

/**
 * Empty text counts as absent, which makes `include` warn instead of sending an empty file.
 */
function toArtifact(text: string, contentType: string) {
  if (!text) return undefined;
  // The size is that of the UTF-8 bytes, not of the characters: '花' has length 1 but takes 3
  // bytes.
  const content = Buffer.from(text);
  return {
    location: { case: 'inlineContent' as const, value: content },
    contentType: `${contentType}; charset=utf-8`,
    sizeBytes: BigInt(content.length),
  };
}
