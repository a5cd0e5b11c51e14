// Sends one operation of the table: fills its path, writes its query or body in the operation's form, and gives back the
// answer as parsed JSON, for a converter to read.
import {
  create,
  type DescEnum,
  type DescMessage,
  type EnumShape,
  type MessageInitShape,
} from '@bufbuild/protobuf';
import type { AxiosInstance, AxiosResponse } from 'axios';
import { apiHttp } from '../core/http/clients';
import { writeJson, writeSnakeJson } from '../schema/codec';
import type { Operation } from './operations';

type PathFields<Call extends string> = Call extends `${string}{${infer Field}}${infer Rest}`
  ? Field | PathFields<Rest>
  : never;

type QueryValue = string | number | boolean | undefined;

/** An absent value sends no parameter, a list one parameter a value. */
type Query = Record<string, QueryValue | readonly QueryValue[]>;

type PathPart<Call extends string> = [PathFields<Call>] extends [never]
  ? unknown
  : { path: Record<PathFields<Call>, string | number> };

interface PartsByForm<Request extends DescMessage> {
  nothing: unknown;
  query: { query?: Query };
  messageQuery: { message: MessageInitShape<Request> };
  plain: { body: object };
  message: { message: MessageInitShape<Request> };
  snakeMessage: { message: MessageInitShape<Request> };
}

type RequestParts<Row extends Operation> = PathPart<Row['call']> &
  PartsByForm<Row['request']>[Row['form']] &
  RequestOptions;

interface RequestOptions {
  signal?: AbortSignal;
  headers?: Record<string, string>;
  /** The client to send with, where it isn't the usual one. */
  http?: AxiosInstance;
}

/** What an operation needs beside its row in the table; most calls without a path and a body need nothing. */
type PartsArgument<Row extends Operation> =
  {} extends RequestParts<Row> ? [parts?: RequestParts<Row>] : [parts: RequestParts<Row>];

/** The parsed body of the answer. */
export async function request<Row extends Operation>(
  row: Row,
  ...parts: PartsArgument<Row>
): Promise<unknown> {
  return (await send(row, ...parts)).data;
}

/** The same for the few who read the headers of the answer as well. */
export function send<Row extends Operation>(
  row: Row,
  ...parts: PartsArgument<Row>
): Promise<AxiosResponse<unknown>> {
  const { path, query, message, body, signal, headers, http = apiHttp } = (parts[0] ?? {}) as AnyParts;
  const [method, template] = row.call.split(' ') as [string, string];
  const json = message && messageAsJson(row, message);
  const asQuery = row.form === 'messageQuery' ? (json as Query) : query;
  return http.request<unknown>({
    method,
    url: fillPath(template, path),
    params: asQuery && searchParams(asQuery),
    data: row.form === 'messageQuery' ? undefined : (json ?? body),
    timeout: row.timeoutMs,
    responseType: row.answer === 'file' ? 'blob' : undefined,
    signal,
    headers,
  });
}

interface AnyParts extends RequestOptions {
  path?: Record<string, string | number>;
  query?: Query;
  message?: MessageInitShape<DescMessage>;
  body?: object;
}

function messageAsJson(row: Operation, init: MessageInitShape<DescMessage>) {
  const message = create(row.request, init);
  return row.form === 'snakeMessage' ? writeSnakeJson(row.request, message) : writeJson(row.request, message);
}

/** The path with its ids, relative to the API's base address. */
export function fillPath(template: string, ids: Record<string, string | number> = {}): string {
  return template.replace(/\{(\w+)\}/g, (_, field: string) => pathSegment(ids[field] ?? ''));
}

/**
 * An id as one segment of a path. Encoding leaves "", "." and ".." as they are, and the browser folds them away: a call
 * meant for one item would then reach the whole collection.
 */
function pathSegment(id: string | number): string {
  const segment = typeof id === 'number' ? toDecimal(id) : encodeURIComponent(id);
  if (segment === '' || segment === '.' || segment === '..')
    throw new Error(`"${segment}" can't be the id of anything`);
  return segment;
}

function searchParams(query: Query): URLSearchParams {
  const params = new URLSearchParams();
  for (const [name, value] of Object.entries(query))
    for (const item of Array.isArray(value) ? (value as readonly QueryValue[]) : [value as QueryValue])
      if (item !== undefined) params.append(name, String(item));
  return params;
}

/** A 64-bit field. Beyond the safe integers a number no longer says which row it means. */
export function toInt64(value: number): bigint {
  if (!Number.isSafeInteger(value)) throw new Error(`${value} must be a whole number`);
  return BigInt(value);
}

/** The same for bodies written by hand, where such a field is a text of decimal digits. */
export function toDecimal(value: number): string {
  return toInt64(value).toString();
}

/** The number behind a record's word, such as "note" for MOMENT_TYPE_NOTE; none for a word that the schema lacks. */
export function toWireEnum<Desc extends DescEnum>(schema: Desc, word: string | undefined) {
  return wireValue(schema, word)?.number as EnumShape<Desc> | undefined;
}

/** The same by its name, for queries and bodies written by hand. */
export function toWireEnumName(schema: DescEnum, word: string | undefined): string | undefined {
  return wireValue(schema, word)?.name;
}

function wireValue(schema: DescEnum, word: string | undefined) {
  const name = word && `${schema.sharedPrefix ?? ''}${word}`.toUpperCase();
  return schema.values.find((value) => value.name === name);
}

/** For a call in the name of another session than the one that requests carry by themselves. */
export function authorization(accessToken: string | undefined): Record<string, string> | undefined {
  return accessToken ? { Authorization: `Bearer ${accessToken}` } : undefined;
}
