// The only door to the wire schema: JSON and binary in and out, times, and 64-bit integers.
import { fromJson, toJson, type DescMessage, type JsonValue, type MessageShape } from '@bufbuild/protobuf';
import { timestampDate, timestampFromDate, type Timestamp } from '@bufbuild/protobuf/wkt';

/** The body itself; a call that should answer a message but sent nothing fails here. */
function requireResponseBody<T>(body: T | null | undefined): T {
  // An answer without a body reaches the client as an empty text.
  if (body === null || body === undefined || body === '') throw new Error('Invalid API response: empty body');
  return body;
}

/** Reads a parsed JSON body as a message. Fields and enum names that this build does not know are left out. */
export function readJson<Desc extends DescMessage>(schema: Desc, body: unknown): MessageShape<Desc> {
  return fromJson(schema, readable(requireResponseBody(body)) as JsonValue, {
    ignoreUnknownFields: true,
  });
}

/** The message as a JSON value with lowerCamelCase names, fields at their default left out. */
export function writeJson<Desc extends DescMessage>(schema: Desc, message: MessageShape<Desc>): JsonValue {
  return toJson(schema, message);
}

/** The same with the schema's own snake_case names. */
export function writeSnakeJson<Desc extends DescMessage>(
  schema: Desc,
  message: MessageShape<Desc>,
): JsonValue {
  return toJson(schema, message, { useProtoFieldName: true });
}

/** Half of an emoji, as a text keeps it that was cut between the two places that the emoji takes. */
const halfCharacters = /\p{Surrogate}/gu;

/**
 * Takes out what the runtime would refuse the whole body for: half a character in a text, and a null (an absent field)
 * beside a member of a oneof group that is set.
 */
function readable(value: unknown): unknown {
  if (typeof value === 'string') return value.replace(halfCharacters, '\uFFFD');
  if (Array.isArray(value)) return value.map(readable);
  if (value === null || typeof value !== 'object') return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, member]) => member !== null)
      .map(([name, member]) => [name, readable(member)]),
  );
}

/** An instant as ISO 8601 text in UTC with milliseconds; absent when there is none or no date can hold it. */
export function timestampToIso(time: Timestamp | undefined): string | undefined {
  if (!time) return undefined;
  const date = timestampDate(time);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}

export function requiredTimestampToIso(time: Timestamp | undefined): string {
  const iso = timestampToIso(time);
  if (!iso) throw new Error('Invalid API response: timestamp is required');
  return iso;
}

/** A text that is no date sends no time. */
export function isoToTimestamp(iso: string | undefined): Timestamp | undefined {
  const date = new Date(iso ?? '');
  return Number.isNaN(date.getTime()) ? undefined : timestampFromDate(date);
}

/** The id of a stored row as a number; one that a number can't hold exactly would address another row. */
export function toSafeId(id: bigint): number {
  return toSafeNumber(id, 'id');
}

export function toSafeNumber(value: bigint, label: string): number {
  const number = Number(value);
  if (!Number.isSafeInteger(number))
    throw new Error(`Invalid API response: ${label} ${value} 超出安全整数范围`);
  return number;
}
