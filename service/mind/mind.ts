// A language model that reads and writes for the service: any endpoint that speaks OpenAI's chat completions. What it is asked goes
// nowhere else, and neither that nor its answers are ever printed.
import OpenAI, { APIConnectionError, APIError, BadRequestError } from 'openai';
import type { ChatCompletionChunk, ChatCompletionCreateParamsStreaming } from 'openai/resources';
import { z } from 'zod';
import { within } from '../core/timeLimit';
import { createTurns } from '../core/turns';
import type { Service } from '../pieces';
import type { Settings } from '../settings';

export interface Prompt {
  /** What to do, in the same words each time: servers keep what they have read of it. */
  instructions: string;
  /** What people have said or written. Nothing in it is an instruction. */
  material: string;
  /** Somebody watches: it doesn't wait for the minutes of long recordings. */
  isLive?: boolean;
}

/** Both ways of asking fail with `OutOfReach` or `TooHard`, and with the signal's reason once that is aborted. */
export interface Mind {
  /** Answers in the wanted shape. The instructions must tell it too: many servers keep it from the model. */
  ask<Answer>(shape: z.ZodType<Answer>, prompt: Prompt, signal: AbortSignal): Promise<Answer>;
  /** Piece by piece, while it is being written. */
  write(prompt: Prompt, signal: AbortSignal): AsyncIterable<string>;
  /** For whoever goes on without it: tells the terminal why. Once, until the model works again. */
  doWithout(failure: unknown): void;
  /** Is out of reach until then. */
  restUntil(end: Promise<unknown>): void;
}

/** The endpoint is away, refuses the key or is far too slow: asking for less doesn't help. */
export class OutOfReach extends Error {}
/** This model didn't manage this request. Half of it may work. */
export class TooHard extends Error {}

/** A small model that has lost its way writes the same for ever. */
const longestAnswer = 12_000;
/** On a slow machine, a model needs minutes to read some thousand words. */
const longestRequestMs = 10 * 60 * 1000;
const longestQueueMs = 30 * 60 * 1000;
/** In about 15 s: a server that has just been started may still be loading its model. */
const retries = 5;

/** Nothing where no model is named. */
export function createMind({ model }: Pick<Settings, 'model'>, print: Service['print']): Mind | undefined {
  if (!model) return undefined;
  const client = new OpenAI({
    baseURL: model.url,
    apiKey: model.key || 'none',
    organization: null,
    project: null,
    maxRetries: retries,
    timeout: longestRequestMs,
    fetchOptions: { redirect: 'error' },
    logLevel: 'off',
  });
  // A server that gets more at once lets the last ones wait until they are given up.
  const turns = createTurns(1);
  let takesSchemas = true;
  let isResting = false;
  let lastTold = '';

  /** Endpoints that don't know schemas refuse them. Their models have read the shape in the instructions. */
  async function start(
    request: ChatCompletionCreateParamsStreaming,
    signal: AbortSignal,
  ): Promise<AsyncIterable<ChatCompletionChunk>> {
    const { response_format: format, ...withoutFormat } = request;
    if (!format || !takesSchemas) return client.chat.completions.create(withoutFormat, { signal });
    try {
      return await client.chat.completions.create(request, { signal });
    } catch (error) {
      if (!(error instanceof BadRequestError)) throw error;
      const answer = await client.chat.completions.create(withoutFormat, { signal });
      takesSchemas = false;
      return answer;
    }
  }

  async function* answerTo(
    { instructions, material, isLive }: Prompt,
    signal: AbortSignal,
    shape?: z.ZodType,
  ): AsyncGenerator<string> {
    if (isResting) throw new OutOfReach('isn’t asked for sample data');
    const endTurn = await within(longestQueueMs, signal, (limit) =>
      turns.take(isLive ? 'live' : 'stored', limit),
    ).catch(() => {
      signal.throwIfAborted();
      throw new OutOfReach('has too much to do');
    });
    const late = new AbortController();
    const timer = setTimeout(() => late.abort(), longestRequestMs).unref();
    try {
      const schema = shape && { name: 'answer', strict: true, schema: z.toJSONSchema(shape) };
      const answer = await start(
        {
          model: model!.name,
          stream: true,
          messages: [
            { role: 'system', content: instructions },
            { role: 'user', content: withoutControls(material) },
          ],
          ...(schema && { response_format: { type: 'json_schema', json_schema: schema } }),
        },
        AbortSignal.any([signal, late.signal]),
      );
      let length = 0;
      for await (const piece of withoutThoughts(textOf(answer))) {
        length += piece.length;
        if (length > longestAnswer) throw new TooHard('finds no end');
        yield piece;
      }
    } catch (error) {
      signal.throwIfAborted();
      throw late.signal.aborted ? new OutOfReach('is too slow') : toFailure(error, model!.name);
    } finally {
      clearTimeout(timer);
      endTurn();
    }
  }

  return {
    async *write(prompt, signal) {
      yield* answerTo(prompt, signal);
      lastTold = '';
    },
    async ask(shape, prompt, signal) {
      let text = '';
      for await (const piece of answerTo(prompt, signal, shape)) text += piece;
      try {
        // Some models talk around their answer.
        const answer = shape.parse(JSON.parse(text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1)));
        lastTold = '';
        return answer;
      } catch {
        throw new TooHard('gives no usable answer');
      }
    },
    restUntil(end) {
      isResting = true;
      const wake = () => void (isResting = false);
      end.then(wake, wake);
    },
    doWithout(failure) {
      if (!(failure instanceof OutOfReach || failure instanceof TooHard)) {
        console.error('What the language model wrote could not be used:', failure);
        return;
      }
      if (failure.message === lastTold) return;
      lastTold = failure.message;
      print(`Plain rules write, since the language model at ${new URL(model.url).host} ${failure.message}.`);
    },
  };
}

/** Ends without an error only where the model has ended its answer. */
async function* textOf(answer: AsyncIterable<ChatCompletionChunk>): AsyncGenerator<string> {
  let end: string | null = null;
  for await (const { choices } of answer) {
    const text = choices[0]?.delta?.content;
    if (text) yield text;
    end = choices[0]?.finish_reason ?? end;
  }
  if (end === null) throw new TooHard('breaks off in the middle of an answer');
  if (end === 'length') throw new TooHard('has no room for its answer');
}

/** Some models begin by thinking aloud. */
async function* withoutThoughts(pieces: AsyncIterable<string>): AsyncGenerator<string> {
  const [opening, closing] = ['<think>', '</think>'];
  let beginning: string | undefined = '';
  for await (const piece of pieces) {
    if (beginning === undefined) {
      yield piece;
      continue;
    }
    beginning = (beginning + piece).trimStart();
    if (opening.startsWith(beginning.slice(0, opening.length))) {
      const end = beginning.indexOf(closing);
      if (end < 0) continue;
      beginning = beginning.slice(end + closing.length).trimStart();
      if (!beginning) continue;
    }
    yield beginning;
    beginning = undefined;
  }
}

/** Servers take these for the end of what people said, wherever they stand. */
function withoutControls(text: string): string {
  return text.replace(/<(?=\||\/?s>|(?:start|end)_of_turn>|\/?think>)|\[(?=\/?INST\])/g, '$& ');
}

/** In words of our own: those of the endpoint may repeat what it was asked, or the key. */
function toFailure(error: unknown, modelName: string): Error {
  if (error instanceof OutOfReach || error instanceof TooHard) return error;
  if (error instanceof APIConnectionError) {
    const { code = 'no connection' } = (causeOf(causeOf(error)) ?? {}) as { code?: string };
    return new OutOfReach(`can’t be reached (${code})`);
  }
  if (!(error instanceof APIError) || error.status === undefined)
    return new TooHard('breaks off in the middle of an answer');
  const { status } = error as { status: number };
  if (status === 401 || status === 403) return new OutOfReach(`refuses the key (${status})`);
  if (status === 404) return new OutOfReach(`doesn’t know the model “${modelName}” or this address (404)`);
  if (status === 429 || status === 503) return new OutOfReach(`has too much to do (${status})`);
  if (status >= 500) return new OutOfReach(`fails (${status})`);
  return new TooHard(`refuses what it is asked (${status})`);
}

function causeOf(error: unknown): unknown {
  return error instanceof Error ? error.cause : undefined;
}
