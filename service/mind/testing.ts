// For tests: an endpoint with OpenAI's chat completions, whose answers the test gives.
import { once } from 'node:events';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import type { ModelSettings } from '../settings';

export interface ModelRequest {
  instructions: string;
  material: string;
  /** Names of the fields that the answer must have; empty where it may be any text. */
  fields: string[];
}

export type ModelAnswer =
  | string
  | object
  /** An answer that ends like this, or not at all. */
  | { text: string; end: 'length' | 'breaks off' }
  | { status: number; message: string };

export interface TestModel {
  settings: ModelSettings;
  requests: ModelRequest[];
  answer: (request: ModelRequest) => ModelAnswer | Promise<ModelAnswer>;
  close(): Promise<void>;
}

export async function startTestModel(answer: TestModel['answer']): Promise<TestModel> {
  const server = http.createServer(async (incoming, response) => {
    const parts: Buffer[] = [];
    for await (const part of incoming) parts.push(part as Buffer);
    const { messages, response_format: format } = JSON.parse(Buffer.concat(parts).toString());
    const [instructions, material] = messages.map(({ content }: { content: string }) => content);
    const fields = Object.keys(format?.json_schema.schema.properties ?? {});
    model.requests.push({ instructions, material, fields });
    const given = await model.answer(model.requests.at(-1)!);
    if (typeof given === 'object' && 'status' in given) {
      // The client would ask again for a quarter of a minute.
      response.writeHead(given.status, { 'content-type': 'application/json', 'x-should-retry': 'false' });
      response.end(JSON.stringify({ error: { message: given.message } }));
      return;
    }
    const { text, end } =
      typeof given === 'object' && 'end' in given
        ? given
        : { text: typeof given === 'string' ? given : JSON.stringify(given), end: 'stop' };
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    const tell = (delta: object, finish_reason: string | null = null) =>
      response.write(`data: ${JSON.stringify({ choices: [{ index: 0, delta, finish_reason }] })}\n\n`);
    for (const piece of text.match(/\s*\S+/g) ?? []) tell({ content: piece });
    if (end === 'breaks off') return response.write('\n', () => response.destroy());
    tell({}, end);
    response.end('data: [DONE]\n\n');
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const model: TestModel = {
    settings: { url: `http://127.0.0.1:${port}/v1`, name: 'test', key: '' },
    requests: [],
    answer,
    async close() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
  return model;
}
