// What a user deletes is gone 30 days later, wherever it was stored.
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { askAs, makeOneOfEach, secret } from './accessTesting';
import { startTestService, type TestService } from './testing';
import { uploadFile } from './uploads/testing';

const dayMs = 24 * 60 * 60 * 1000;
// Runs after a failed test too, so the shifted clock doesn't leak into the next one.
afterEach(() => void vi.useRealTimers());

/** The tables in which it stands somewhere. */
function tablesWith(text: string, { database }: TestService): string[] {
  // Asks the database for its tables instead of naming them, so a new table is searched without a
  // change here. SQLite's own tables are skipped.
  const tables = database
    .prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'")
    .pluck()
    .all();
  // Looks for the text as a part of each string or blob, so it is also found inside serialized
  // data; numbers and nulls can't hold it.
  return tables.filter((table) =>
    database
      .prepare<[], object>(`SELECT * FROM "${table}"`)
      .all()
      .some((row) =>
        Object.values(row).some(
          (value) => (typeof value === 'string' || Buffer.isBuffer(value)) && value.includes(text),
        ),
      ),
  );
}

test('nothing is left of what a user has deleted, or has never used', async () => {
  let service = await startTestService();
  const administrator = await service.signIn();
  const owner = await service.signIn();
  const call = askAs(service, owner);
  const made = await (await makeOneOfEach(service, owner, administrator))();
  // Nothing in this test uses this upload or deletes it: it is the file that was never used.
  await uploadFile(service, owner.accessToken, {
    content: Uint8Array.of(4, 5, 6),
    filename: `${secret}.webm`,
    mimeType: 'audio/webm',
    kind: 'audio',
  });
  // The edit needs a segment's id and the current revision. It puts the secret into a corrected
  // transcript as well, which must vanish along with the moment.
  const { transcript } = await call(`GET /summary/runs/${made.run}/transcript`);
  await call(`PATCH /summary/runs/${made.run}/transcript`, {
    edits: [{ upsert: { segment_id: transcript.segments[0].segmentId, text: `${secret} it is.` } }],
    expected_transcript_revision: transcript.revision,
    idempotency_key: randomUUID(),
  });

  await call(`DELETE /moments/${made.moment}`);
  await call(`DELETE /voiceprints/${made.voiceprint}`);
  await call(`DELETE /profile/chat/sessions/${made.chat}`);
  // Each entry holds the path, the field with the list and the field with the id. The etag comes
  // from the list fetched just before.
  for (const [list, name, id] of [
    ['/profile/goals', 'goals', 'goalId'],
    ['/profile/relations', 'relations', 'relationId'],
    ['/todos', 'todos', 'todoId'],
    ['/users/me/hotwords', 'hotwords', 'hotwordId'],
  ] as const)
    for (const one of (await call(`GET ${list}`))[name])
      await call(`DELETE ${list}/${one[id]}?expected_etag=${one.etag}`);

  // 31 days is one past the 30 that deleted data is kept. Only Date is faked; real timers go on,
  // so the restart can still wait for things.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * dayMs });
  // Nothing happens between the restart and the checks, so the clearing must be done by the time
  // it resolves.
  service = await service.restart();
  // What was written to the service, and what is there for visitors.
  expect(tablesWith(secret, service)).toEqual(['feedback', 'conferences', 'conference_sessions']);
  // The objects folder must be empty too, for rows can be gone while their files remain.
  expect(fs.readdirSync(path.join(service.settings.dataFolder, 'objects'))).toEqual([]);
  await service.close();
});
