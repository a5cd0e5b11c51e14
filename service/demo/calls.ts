// Calls of the API from inside the service: whatever a client can do is done as a client does it.
import { create, type DescMessage, type MessageInitShape, type MessageShape } from '@bufbuild/protobuf';
import { operations, type OperationName } from '../../src/api/operations';
import { readJson, writeJson } from '../../src/schema/codec';
import type { Caller } from '../core/access';
import { apiBasePath } from '../core/routes';
import type { Service } from '../pieces';

type RequestOf<Name extends OperationName> = MessageInitShape<(typeof operations)[Name]['request']>;

export interface Client {
  /** What the call answers, read with the schema that is named; raises when the service refuses. */
  <Name extends OperationName, Answer extends DescMessage>(
    name: Name,
    request: RequestOf<Name>,
    answer: Answer,
  ): Promise<MessageShape<Answer>>;
  <Name extends OperationName>(name: Name, request: RequestOf<Name>): Promise<void>;
}

export interface Visit {
  call: Client;
  /** The calls of an administrator, whose own sessions stay as they are. */
  asAdministrator(userId: number): Client;
  /** Signs out. */
  end(): void;
}

export function visitAs({ server, sessions }: Pick<Service, 'server' | 'sessions'>, userId: number): Visit {
  const { accessToken = '', refreshToken = '' } = sessions.start(userId);
  const caller: Caller = sessions.callerWith(accessToken);

  function clientWith(token: string): Client {
    const call = async (name: OperationName, request: Record<string, unknown>, answer?: DescMessage) => {
      const operation = operations[name];
      const [method = 'GET', template = ''] = operation.call.split(' ');
      const schema: DescMessage = operation.request;
      const body = writeJson(schema, create(schema, request)) as Record<string, unknown>;
      const path = template.replace(/\{(\w+)\}/g, (_braces, field: string) =>
        encodeURIComponent(String(body[schema.fields.find(({ name }) => name === field)?.jsonName ?? field])),
      );
      const response = await server.inject({
        method: method as 'GET',
        url: apiBasePath + path,
        query: method === 'GET' ? new URLSearchParams(parametersOf(body)).toString() : undefined,
        headers: { authorization: `Bearer ${token}` },
        ...(method !== 'GET' && { payload: body }),
      });
      if (response.statusCode !== 200)
        throw new Error(`${operation.call} answered ${response.statusCode}: ${response.body}`);
      return answer && readJson(answer, response.json());
    };
    return call as Client;
  }

  return {
    call: clientWith(accessToken),
    asAdministrator: (administratorId) =>
      clientWith(sessions.impersonate(caller, administratorId).accessToken),
    end: () => sessions.endByToken(refreshToken),
  };
}

/** A field inside a field is named by both: "page.limit". */
function parametersOf(fields: object, outer = ''): [string, string][] {
  return Object.entries(fields).flatMap(([name, value]) =>
    typeof value === 'object' && !Array.isArray(value)
      ? parametersOf(value as object, `${outer}${name}.`)
      : [value].flat().map((one): [string, string] => [outer + name, String(one)]),
  );
}
