// The object store: files that clients post with a signed form and read through signed addresses.
import multipart from '@fastify/multipart';
import fastifyStatic from '@fastify/static';
import { createHash, createHmac } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Access } from './access';
import type { Database } from './database';
import { syncFolder, type SigningKeys } from './dataFolder';
import { Failure } from './errors';
import { sameText } from './sameText';

export interface StoredObject {
  key: string;
  contentType: string;
  sizeBytes: number;
  /** Lower-case hexadecimal. */
  sha256: string;
}

/** Leave to post one file, in the form of the schema's upload tickets. */
export interface UploadTicket {
  uploadUrl: string;
  method: 'POST';
  formFields: Record<string, string>;
  /** Milliseconds since the epoch. */
  expiresAt: number;
}

export interface ObjectStore {
  /**
   * Only the file that is described here will be taken. `key` is the caller's choice: letters, digits, "-" and "_", in
   * groups divided by "/".
   */
  ticket(object: StoredObject, origin: string): UploadTicket;
  find(key: string): StoredObject | undefined;
  /** Stores what the service made itself. Raises "OBJECT_EXISTS" for a key that is taken. */
  write(key: string, contentType: string, content: Uint8Array | Readable): Promise<StoredObject>;
  /** The file that holds the object, to read it. */
  fileOf(key: string): string;
  remove(key: string): void;
  /** Hidden, it exists for nobody, but its file stays. */
  hide(key: string, isHidden: boolean): void;
  /**
   * An address that needs no token and takes byte ranges. What has no `reader` anybody may see, for ever; browsers keep it.
   */
  address(key: string, options: { origin: string; filename?: string; reader?: Reader }): string;
  /** While lost, every call to the store fails. For tests. */
  setLost(lost: boolean): void;
}

/** For whom an address is made. It ends with his session, and with its time. */
interface Reader {
  sessionId: string;
  /** Milliseconds since the epoch. */
  expiresAt: number;
}

const ticketLifeMs = 60 * 60 * 1000;
const accessKeyId = 'parlevo-local';

/**
 * Types that a browser may show in place; anything else could bring a script along and is only downloaded: XML ("+xml"),
 * and whatever stands behind a comma, which browsers take for the type.
 */
const shownInPlace = /^((audio|video|image)\/[\w.-]+|application\/pdf|text\/plain)(;[^,]*)?$/i;

interface Policy extends StoredObject {
  expiresAt: number;
}

export async function createObjectStore(
  server: FastifyInstance,
  database: Database,
  dataFolder: string,
  keys: SigningKeys,
  access: Pick<Access, 'isGoingOn'>,
): Promise<ObjectStore> {
  const folder = path.join(dataFolder, 'objects');
  const unfinishedFolder = path.join(dataFolder, 'objects-unfinished');
  // What a killed service was writing belongs to no object.
  fs.rmSync(unfinishedFolder, { recursive: true, force: true });
  fs.mkdirSync(unfinishedFolder, { recursive: true });
  fs.mkdirSync(folder, { recursive: true });

  database.tables('objects', [
    `CREATE TABLE objects (
       key TEXT PRIMARY KEY,
       content_type TEXT NOT NULL,
       size_bytes INTEGER NOT NULL,
       sha256 TEXT NOT NULL,
       created_at INTEGER NOT NULL
     ) STRICT`,
    `ALTER TABLE objects ADD COLUMN removed INTEGER NOT NULL DEFAULT 0;
     CREATE INDEX objects_removed ON objects (key) WHERE removed = 1`,
  ]);
  /** What `removed` says. */
  const states = { there: 0, removed: 1, hidden: 2 };
  const find = database.prepare<[string], StoredObject>(
    `SELECT key, content_type, size_bytes, sha256 FROM objects
     WHERE key = ? AND removed = 0`,
  );
  const insert = database.prepare(
    'INSERT OR REPLACE INTO objects VALUES (@key, @contentType, @sizeBytes, @sha256, @createdAt, 0)',
  );
  const setState = database.prepare('UPDATE objects SET removed = ? WHERE key = ?');
  const removed = database.prepare<[], string>('SELECT key FROM objects WHERE removed = 1').pluck();
  const forgetRemoved = database.prepare('DELETE FROM objects WHERE removed = 1');

  const signingKey = keys('object store');
  const sign = (...parts: string[]) =>
    createHmac('sha256', signingKey).update(JSON.stringify(parts)).digest('base64url');
  let lost = false;
  let writes = 0;

  function fileNameOf(key: string): string {
    if (!/^[\w-]+(\/[\w-]+)*$/.test(key)) throw new Error(`"${key}" can't name an object`);
    return key.replaceAll('/', '+');
  }

  /** A row outlives its file, so that a service that is killed in between deletes the file at its next start. */
  function deleteRemoved(): void {
    const keys = removed.all();
    if (keys.length === 0) return;
    for (const key of keys) fs.rmSync(path.join(folder, fileNameOf(key)), { force: true });
    forgetRemoved.run();
  }
  deleteRemoved();

  async function write(
    key: string,
    contentType: string,
    content: Readable,
    announced?: StoredObject,
  ): Promise<StoredObject> {
    const fileName = fileNameOf(key);
    const unfinished = path.join(unfinishedFolder, String(writes++));
    const hash = createHash('sha256');
    let sizeBytes = 0;
    let object: StoredObject;
    const measure = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        sizeBytes += chunk.length;
        hash.update(chunk);
        if (announced && sizeBytes > announced.sizeBytes) done(notAnnounced('tooLarge'));
        else done(null, chunk);
      },
    });
    try {
      // Opened first: a stream that fails before it has opened its file makes the file after all, and leaves it.
      const fd = fs.openSync(unfinished, 'w');
      // `flush`: the content is on the disk before the name is.
      await pipeline(content, measure, fs.createWriteStream(unfinished, { fd, flush: true }));
      object = { key, contentType, sizeBytes, sha256: hash.digest('hex') };
      // Damaged on its way and stored all the same, it would keep the good one out.
      if (announced && object.sha256 !== announced.sha256.toLowerCase()) throw notAnnounced('invalid');
      if (find.get(key)) throw alreadyStored(key);
      fs.renameSync(unfinished, path.join(folder, fileName));
      syncFolder(folder);
    } catch (error) {
      fs.rmSync(unfinished, { force: true });
      throw error;
    }
    // The row makes the object exist: a file without one is written over by the next try.
    insert.run({ ...object, createdAt: Date.now() });
    return object;
  }

  function refuseWhileLost(): void {
    if (lost) throw new Failure('unavailable', 'OBJECT_STORE_UNAVAILABLE', 'The object store is away.');
  }

  function readPolicy(fields: Record<string, string>): Policy {
    const { policy = '', Signature = '' } = fields;
    if (!sameText(Signature, sign('post', policy)))
      throw new Failure('forbidden', 'SIGNATURE_INVALID', 'The form is not signed by this service.');
    const parsed = JSON.parse(Buffer.from(policy, 'base64').toString('utf8')) as Policy;
    if (parsed.expiresAt <= Date.now())
      throw new Failure('forbidden', 'TICKET_EXPIRED', 'The upload ticket has expired.');
    if (fields.key !== parsed.key || fields['Content-Type'] !== parsed.contentType)
      throw new Failure('forbidden', 'FORM_CHANGED', 'The form is not the one that was signed.');
    return parsed;
  }

  await server.register(multipart);
  await server.register(fastifyStatic, { serve: false });

  server.post('/objects', async (request, reply) => {
    try {
      refuseWhileLost();
      const { fields, file } = await readForm(request);
      const policy = readPolicy(fields);
      if (find.get(policy.key)) throw alreadyStored(policy.key);
      await write(policy.key, policy.contentType, file, policy);
      return reply.status(204).send();
    } catch (error) {
      // A client reads no answer before it has sent everything.
      request.raw.unpipe();
      request.raw.resume();
      throw error;
    }
  });

  server.get('/files/*', (request, reply) => {
    refuseWhileLost();
    const key = (request.params as { '*': string })['*'];
    const query = request.query as Record<string, string>;
    const { filename = '', session = '', expires = '', signature = '' } = query;
    if (!sameText(String(signature), sign('get', key, String(filename), String(session), String(expires))))
      throw new Failure('forbidden', 'SIGNATURE_INVALID', 'This link is incomplete.');
    if (session && (Number(expires) <= Date.now() || !access.isGoingOn(session)))
      throw new Failure(
        'forbidden',
        'ADDRESS_EXPIRED',
        'This link has expired. Open the file from its moment again.',
      );
    const object = find.get(key);
    if (!object) throw new Failure('notFound', 'OBJECT_NOT_FOUND', 'This file no longer exists.');
    const inPlace = shownInPlace.test(object.contentType);
    // Opened all the same, it runs nothing and knows nothing of the client.
    if (!inPlace) reply.header('content-security-policy', "sandbox; default-src 'none'");
    const name = filename && `; filename*=UTF-8''${encodeURIComponent(filename)}`;
    return (
      reply
        // Where it isn't said, browsers take a text for an old Western one.
        .type(object.contentType.replace(/^text\/plain$/i, '$&; charset=utf-8'))
        .header('content-disposition', (inPlace ? 'inline' : 'attachment') + name)
        // With "no-cache", browsers would still show their copy to whoever presses "Back".
        .header('cache-control', session ? 'no-store' : 'private, max-age=31536000, immutable')
        .sendFile(fileNameOf(key), folder, { contentType: false, cacheControl: false })
    );
  });

  return {
    ticket(object, origin) {
      const { key, contentType } = object;
      fileNameOf(key);
      const expiresAt = Date.now() + ticketLifeMs;
      const policy = Buffer.from(JSON.stringify({ ...object, expiresAt } satisfies Policy)).toString(
        'base64',
      );
      return {
        uploadUrl: `${origin}/objects`,
        method: 'POST',
        formFields: {
          key,
          policy,
          OSSAccessKeyId: accessKeyId,
          Signature: sign('post', policy),
          'Content-Type': contentType,
          'x-oss-forbid-overwrite': 'true',
        },
        expiresAt,
      };
    },
    find: (key) => find.get(key),
    write: (key, contentType, content) =>
      write(key, contentType, content instanceof Readable ? content : Readable.from([content])),
    fileOf: (key) => path.join(folder, fileNameOf(key)),
    remove(key) {
      setState.run(states.removed, key);
      // By then the transaction around it is over; if it was undone, the file is still needed.
      queueMicrotask(deleteRemoved);
    },
    hide: (key, isHidden) => void setState.run(isHidden ? states.hidden : states.there, key),
    address(key, { origin, filename = '', reader }) {
      const session = reader?.sessionId ?? '';
      const expires = reader ? String(reader.expiresAt) : '';
      const query = new URLSearchParams({
        ...(filename && { filename }),
        ...(reader && { session, expires }),
        signature: sign('get', key, filename, session, expires),
      });
      return `${origin}/files/${key}?${query}`;
    },
    setLost: (value) => void (lost = value),
  };
}

/** The fields that stand before the file, and the file. */
async function readForm(
  request: FastifyRequest,
): Promise<{ fields: Record<string, string>; file: Readable }> {
  if (!request.isMultipart())
    throw new Failure('unsupportedType', 'FORM_REQUIRED', 'The object store takes multipart forms.');
  const form = await request.file({ limits: { fileSize: Infinity, files: 1 } }).catch((error: Error) => {
    throw new Failure('invalid', 'FORM_INVALID', `The form can't be read: ${error.message}`);
  });
  if (!form) throw new Failure('invalid', 'FILE_MISSING', 'The form holds no file.');
  const fields = Object.values(form.fields).flatMap((field) =>
    field && 'value' in field ? [[field.fieldname, String(field.value)]] : [],
  );
  return { fields: Object.fromEntries(fields), file: form.file };
}

function notAnnounced(kind: 'invalid' | 'tooLarge'): Failure {
  return new Failure(kind, 'OBJECT_NOT_ANNOUNCED', 'The file is not the one that was announced.');
}

function alreadyStored(key: string): Failure {
  return new Failure('alreadyExists', 'OBJECT_EXISTS', `The object ${key} is already stored.`);
}
