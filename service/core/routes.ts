// How an area answers calls: a verb, a path, the messages in and out, and a function between them.
import { create, type DescMessage, type MessageInitShape, type MessageShape } from '@bufbuild/protobuf';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { writeJson } from '../../src/schema/codec';
import type { Access, Caller } from './access';
import type { Database } from './database';
import { Failure } from './errors';
import { createIdempotency, keyOf, type RepeatedKey } from './idempotency';
import { rememberAnswers, sendLongAnswer } from './longAnswers';
import { fieldNamed, readRequest } from './requests';
import { fastifyPath, fieldNames, valuesOf } from './templates';

export const apiBasePath = '/api/v1';

type Verb = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
/** For example "POST /moments/{id}:process". Each name in braces is a field of the request message. */
export type Operation = `${Verb} /${string}`;

/** Who may call: anyone (a token that comes along is ignored, stale or not), signed-in users, administrators. */
type Audience = 'anyone' | 'users' | 'administrators';

interface RouteOptions<Request extends DescMessage, For extends Audience> {
  request: Request;
  /** Signed-in users when left out. */
  for?: For;
  /** Bytes; for the few calls that carry a file. */
  bodyLimit?: number;
}

interface AnsweredRouteOptions<
  Request extends DescMessage,
  Response extends DescMessage,
  For extends Audience,
> extends RouteOptions<Request, For> {
  response: Response;
}

export interface Call<Request, For extends Audience = 'users'> {
  request: Request;
  caller: For extends 'anyone' ? undefined : Caller;
  /** What stands in the path, for a request message without fields. */
  path: Record<string, string>;
  /** Where the client reached the service, for addresses in the answer: "http://localhost:8787". */
  origin: string;
  traceId: string;
  /** With which the client repeats this call; empty without one. */
  idempotencyKey: string;
}

export interface Routes {
  /** Every route, in the order in which it was added. */
  list: Operation[];
  /** The Accept-Language of a user's last call, for what is written while nobody is asking. */
  languagesOf(userId: number): string;
  /**
   * For a function that answers at once. It runs in a transaction: what it wrote is kept when it returns and undone when
   * it raises. With `idempotent`, a repeated key of the same user gets the first answer again. With `versionOf`, the same
   * answer goes out as long as the version is the same: for long ones that many people read. It checks whatever `answer`
   * checks. With `isPublic` besides, browsers keep the answer and only ask whether it has changed.
   */
  route<Request extends DescMessage, Response extends DescMessage, For extends Audience = 'users'>(
    operation: Operation,
    options: AnsweredRouteOptions<Request, Response, For> & {
      idempotent?: RepeatedKey;
      versionOf?: (call: Call<MessageShape<Request>, For>) => string;
      isPublic?: boolean;
    },
    answer: (call: Call<MessageShape<Request>, For>) => MessageInitShape<Response>,
  ): void;
  /** For a function that has to wait for something, or needs the call's headers. It opens its own transactions. */
  asyncRoute<Request extends DescMessage, Response extends DescMessage, For extends Audience = 'users'>(
    operation: Operation,
    options: AnsweredRouteOptions<Request, Response, For>,
    answer: (
      call: Call<MessageShape<Request>, For>,
      reply: FastifyReply,
    ) => Promise<MessageInitShape<Response>>,
  ): void;
  /** For an answer that is no message: a file, or lines that come one by one. */
  streamRoute<Request extends DescMessage, For extends Audience = 'users'>(
    operation: Operation,
    options: RouteOptions<Request, For>,
    answer: (call: Call<MessageShape<Request>, For>, reply: FastifyReply) => unknown,
  ): void;
}

export function createRoutes(server: FastifyInstance, database: Database, access: Access): Routes {
  const list: Operation[] = [];
  const languages = new Map<number, string>();
  const idempotency = createIdempotency(database);

  function add<Request extends DescMessage, For extends Audience>(
    operation: Operation,
    options: RouteOptions<Request, For>,
    answer: (call: Call<MessageShape<Request>, For>, request: FastifyRequest, reply: FastifyReply) => unknown,
  ): void {
    const [method = '', template = ''] = operation.split(' ');
    const names = fieldNames(template);
    const stray = names.find((name) => !isKnown(name, options.request));
    if (stray && options.request.fields.length > 0)
      throw new Error(`${operation}: {${stray}} is no field of ${options.request.typeName}`);
    list.push(operation);
    server.route({
      method,
      url: apiBasePath + fastifyPath(template),
      bodyLimit: options.bodyLimit,
      config: { operation },
      // A HEAD request would run the whole call and throw its answer away.
      exposeHeadRoute: false,
      handler(request, reply) {
        reply.header('cache-control', 'no-store');
        const caller = options.for === 'anyone' ? undefined : access.callerOf(request);
        if (options.for === 'administrators' && !caller?.isAdministrator)
          throw new Failure('forbidden', 'ADMINISTRATOR_REQUIRED', 'Only administrators may do this.');
        if (caller) languages.set(caller.userId, request.headers['accept-language'] ?? '');
        const path = valuesOf(names, request);
        const call = {
          path,
          request: readRequest(options.request, {
            path,
            query: new URLSearchParams(request.url.split('?').slice(1).join('?')),
            body: request.body,
          }),
          caller,
          origin: originOf(request),
          traceId: request.id,
          idempotencyKey: keyOf(request),
        } as Call<MessageShape<Request>, For>;
        return answer(call, request, reply);
      },
    });
  }

  return {
    list,
    languagesOf: (userId) => languages.get(userId) ?? '',
    route(operation, options, answer) {
      const { versionOf, isPublic } = options;
      const write = (call: Parameters<typeof answer>[0]) => toJsonText(options.response, answer(call));
      if (versionOf) {
        const remember = rememberAnswers();
        const respond = database.transaction((call: Parameters<typeof answer>[0]) =>
          remember(`${call.caller?.userId} ${versionOf(call)}`, () => write(call)),
        );
        add(operation, options, (call, request, reply) =>
          sendLongAnswer(request, reply.type('application/json'), respond(call), isPublic),
        );
        return;
      }
      const respond = database.transaction(write);
      add(operation, options, (call, request, reply) => {
        reply.type('application/json');
        if (!options.idempotent || !call.caller) return respond(call);
        return idempotency.once(
          { userId: call.caller.userId, operation, request, repeated: options.idempotent },
          () => respond(call),
        );
      });
    },
    asyncRoute(operation, options, answer) {
      add(operation, options, async (call, _request, reply) => {
        const text = toJsonText(options.response, await answer(call, reply));
        return reply.type('application/json').send(text);
      });
    },
    streamRoute(operation, options, answer) {
      add(operation, options, (call, _request, reply) => answer(call, reply));
    },
  };
}

/** Also where it names a field inside a field: the theme's id in a request that holds the theme. */
function isKnown(name: string, request: DescMessage): boolean {
  return [request, ...request.fields.map(({ message }) => message)].some(
    (schema) => schema && fieldNamed(schema, name),
  );
}

function toJsonText<Desc extends DescMessage>(schema: Desc, answer: MessageInitShape<Desc>): string {
  return JSON.stringify(writeJson(schema, create(schema, answer)));
}

export function originOf(request: FastifyRequest): string {
  return `${request.protocol}://${request.host}`;
}
