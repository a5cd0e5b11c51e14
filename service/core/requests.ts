// Puts what a call carries in its path, its query and its body together into the one request message.
import { ScalarType, type DescField, type DescMessage, type MessageShape } from '@bufbuild/protobuf';
import { readJson } from '../../src/schema/codec';
import { Failure } from './errors';

type Json = Record<string, unknown>;

export interface RequestParts {
  /** By field name, as the path template names them. */
  path: Record<string, string>;
  query: URLSearchParams;
  body: unknown;
}

/** Both name styles are taken everywhere. What stands in the path holds over a repetition in the body. */
export function readRequest<Desc extends DescMessage>(
  schema: Desc,
  { path, query, body }: RequestParts,
): MessageShape<Desc> {
  if (body != null && (typeof body !== 'object' || Array.isArray(body)))
    throw new Failure('invalid', 'REQUEST_INVALID', 'The request body must be a JSON object.');
  const json: Json = { ...(body as Json | undefined) };
  for (const name of new Set(query.keys())) setFromQuery(schema, json, name, query.getAll(name));
  for (const [name, value] of Object.entries(path)) {
    const field = fieldNamed(schema, name);
    if (field) set(json, field, value);
  }
  try {
    return readJson(schema, json);
  } catch (error) {
    throw new Failure('invalid', 'REQUEST_INVALID', `The request can't be read: ${(error as Error).message}`);
  }
}

export function fieldNamed(schema: DescMessage, name: string): DescField | undefined {
  return schema.fields.find((field) => field.name === name || field.jsonName === name);
}

function set(json: Json, field: DescField, value: unknown): void {
  delete json[field.name];
  json[field.jsonName] = value;
}

/** "page.limit" names a field inside a field. Administration lists write "limit" alone for the same. */
function setFromQuery(schema: DescMessage, json: Json, name: string, values: string[]): void {
  const [first = '', ...rest] = name.split('.');
  const field = fieldNamed(schema, first);
  if (!field) {
    const page = fieldNamed(schema, 'page');
    if (page?.message && fieldNamed(page.message, name)) setFromQuery(schema, json, `page.${name}`, values);
    return;
  }
  if (rest.length === 0) {
    set(json, field, field.fieldKind === 'list' ? values : fromText(field, values.at(-1) ?? ''));
  } else if (field.fieldKind === 'message') {
    const inner = (json[field.jsonName] ?? {}) as Json;
    set(json, field, inner);
    setFromQuery(field.message, inner, rest.join('.'), values);
  }
}

/** JSON takes numbers written as text, but neither truth values nor an empty text for "not given". */
function fromText(field: DescField, text: string): unknown {
  if (field.scalar === ScalarType.STRING) return text;
  if (text === '') return null;
  if (field.scalar === ScalarType.BOOL && (text === 'true' || text === 'false')) return text === 'true';
  return text;
}
