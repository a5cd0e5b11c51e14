// Links by which anyone can read one moment: its minutes and its words, neither its files nor anything else.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs, timestampMs } from '@bufbuild/protobuf/wkt';
import { randomBytes } from 'node:crypto';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  CreateShareRequestSchema,
  CreateShareResponseSchema,
  GetShareRequestSchema,
  GetShareResponseSchema,
  type SharedMomentSourceSchema,
} from '../../src/schema/gen/parlevo/v1/share_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import { Failure } from '../core/errors';
import { minutesForStrangers } from '../core/forStrangers';
import type { Moment, Moments } from '../moments/moment';
import type { RunStore } from '../runs/runs';
import type { Service } from '../pieces';

interface Share {
  momentId: number;
  channel: string;
  /** Milliseconds since the epoch. */
  createdAt: number;
  expiresAt: number;
}

/** A link that nobody set an end to should not tell about a meeting for ever. */
const usualLifeMs = 30 * 24 * 60 * 60 * 1000;

export function addShares(
  { database, routes }: Service,
  { moments, runs }: { moments: Moments; runs: Pick<RunStore, 'documentOf' | 'transcripts'> },
): void {
  database.tables('shares', [
    `CREATE TABLE shares (
       token TEXT PRIMARY KEY,
       moment_id INTEGER NOT NULL REFERENCES moments (id) ON DELETE CASCADE,
       channel TEXT NOT NULL,
       created_at INTEGER NOT NULL,
       expires_at INTEGER NOT NULL
     ) STRICT;
     CREATE INDEX shares_by_moment ON shares (moment_id)`,
  ]);
  const insert = database.prepare(
    'INSERT INTO shares VALUES (@token, @momentId, @channel, @createdAt, @expiresAt)',
  );
  const find = database.prepare<[string, number], Share>(
    `SELECT moment_id, channel, created_at, expires_at
     FROM shares WHERE token = ? AND expires_at > ?`,
  );

  routes.route(
    'POST /shares',
    { request: CreateShareRequestSchema, response: CreateShareResponseSchema },
    ({ request, caller, origin }) => {
      const { id: momentId } = moments.require(request.momentId, caller.userId);
      const token = randomBytes(24).toString('base64url');
      const createdAt = Date.now();
      const expiresAt = request.expiresAt ? timestampMs(request.expiresAt) : createdAt + usualLifeMs;
      if (expiresAt <= createdAt)
        throw new Failure('invalid', 'SHARE_EXPIRED', 'A link must end in the future.');
      insert.run({ token, momentId, channel: request.channel || 'link', createdAt, expiresAt });
      return { token, url: `${origin}/share/${token}`, expiresAt: timestampFromMs(expiresAt) };
    },
  );

  function requireShared(token: string): { share: Share; moment: Moment } {
    const share = find.get(token, Date.now());
    const moment = share && moments.find(share.momentId);
    if (!moment) throw new Failure('notFound', 'SHARE_NOT_FOUND', 'This link does not exist or has expired.');
    return { share, moment };
  }

  routes.route(
    'GET /shares/{token}',
    {
      request: GetShareRequestSchema,
      response: GetShareResponseSchema,
      for: 'anyone',
      versionOf: ({ request: { token } }) => `${token} ${requireShared(token).moment.updatedAt}`,
    },
    ({ request: { token } }) => {
      const { share, moment } = requireShared(token);
      const stored = runs.documentOf(moment.id);
      const transcript = runs.transcripts.whole(moment.id);
      const { title, summary } = moment;
      const minutes = stored && minutesForStrangers({ ...stored, summary }, transcript, title);
      return {
        channel: share.channel,
        createdAt: timestampFromMs(share.createdAt),
        expiresAt: timestampFromMs(share.expiresAt),
        document: minutes?.document,
        moment: {
          id: BigInt(moment.id),
          title: minutes?.title ?? title,
          type: moment.type,
          durationSec: moment.durationSec,
          summary: minutes?.summary ?? summary,
          occurredAt: timestampFromMs(moment.occurredAt),
          sources: sourcesOf(moment.id, transcript?.segments ?? []),
        },
      };
    },
  );

  /** What was said is the text of the recording. One that was only heard live may have no file yet. */
  function sourcesOf(
    momentId: number,
    segments: readonly TranscriptSegment[],
  ): MessageInitShape<typeof SharedMomentSourceSchema>[] {
    const said = inLines(segments);
    const recording = moments.recordingOf(momentId);
    const sources = moments.sourcesOf(momentId).map((source) => ({
      type: source.type,
      text: said && source.asset && source.asset.id === recording?.id ? said : moments.wordsOf(source),
      mimeType: source.asset?.mimeType,
      sizeBytes: BigInt(source.asset?.sizeBytes ?? 0),
    }));
    return said && !recording ? [{ type: SourceType.AUDIO, text: said }, ...sources] : sources;
  }
}

/** Like the script of a play: whoever begins to speak is named, and a dash stands for whom nobody knows. */
function inLines(segments: readonly TranscriptSegment[]): string {
  const names = segments.map(({ speaker }) => speaker?.displayName);
  if (!names.some(Boolean)) return segments.map(({ text }) => text).join('\n');
  return segments
    .map(({ text }, index) => {
      const name = names[index];
      if (!name) return `– ${text}`;
      return name === names[index - 1] ? text : `${name}: ${text}`;
    })
    .join('\n');
}
