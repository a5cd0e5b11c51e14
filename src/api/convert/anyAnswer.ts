// For tests: JSON bodies as the service might send them, made at random from the schema.
import { ScalarType, type DescEnum, type DescField, type DescMessage } from '@bufbuild/protobuf';
import * as fc from 'fast-check';

type Json = fc.Arbitrary<unknown>;

interface AnswerOptions {
  /** Anything may stand anywhere, as from a proxy or a broken service; else the body follows the schema. */
  damaged: boolean;
}

/** Deeper messages are left out: the schema contains itself. */
const maxDepth = 5;

export function anyAnswer(schema: DescMessage, { damaged }: AnswerOptions): Json {
  // Belongs to a single call, since the arbitraries in it were built for that call's value of
  // damaged.
  const made = new Map<string, Json>();

  function message(desc: DescMessage, depth: number): Json {
    // The depth is part of the key because the same message has fewer fields once maxDepth is
    // reached.
    const key = `${desc.typeName} ${depth}`;
    const known = made.get(key);
    if (known) return known;
    const json = orDamaged(
      desc.typeName.startsWith('google.protobuf.') ? wellKnown(desc) : fields(desc, depth),
    );
    // Stored only after it is built, so the map saves repeated work but doesn't end a recursion;
    // the limit on depth does that.
    made.set(key, json);
    return json;
  }

  function fields(desc: DescMessage, depth: number): Json {
    const members = desc.members.map((member) => {
      // A oneof counts as one member, so no body sets two of its fields at once. From depth 5 on,
      // fields that hold messages are dropped, lists of them included. Timestamps stay, as they
      // are written as strings and lead no deeper.
      const choice = (member.kind === 'oneof' ? member.fields : [member]).filter(
        (field) => depth < maxDepth || !field.message || isTimestamp(field.message),
      );
      // Protobuf's JSON may use the schema's name or the camelCase one, so either is drawn for
      // each field.
      const present = choice.map((field) =>
        fc.tuple(fc.constantFrom(field.name, field.jsonName), value(field, depth + 1)),
      );
      // If the depth has removed every choice, null takes their place, because oneof needs at
      // least one arbitrary. Null entries are filtered out below, which leaves the field out.
      return fc.option(fc.oneof(...present, ...(present.length ? [] : [fc.constant(null)])), { freq: 10 });
    });
    // At most one made-up field, as a newer service might send. It is spread first, so a real
    // field of the same name wins.
    const unknown = fc.dictionary(fc.string(), fc.jsonValue({ maxDepth: 1 }), { maxKeys: 1 });
    return fc.tuple(unknown, ...members).map(([others, ...known]) => ({
      ...others,
      ...Object.fromEntries(known.filter((entry) => entry !== null)),
    }));
  }

  function value(field: DescField, depth: number): Json {
    switch (field.fieldKind) {
      case 'message':
        return orNull(message(field.message, depth));
      case 'enum':
        return orNull(enumValue(field.enum));
      case 'scalar':
        return orNull(scalar(field.scalar));
      case 'list': {
        const item = field.message
          ? message(field.message, depth)
          : field.enum
            ? enumValue(field.enum)
            : scalar(field.scalar!);
        // The null can replace the list as a whole; an item is null only in a damaged body.
        return orNull(fc.array(item, { maxLength: 3 }));
      }
      case 'map':
        return orNull(fc.dictionary(fc.string(), fc.string(), { maxKeys: 3 }));
    }
  }

  function scalar(type: ScalarType): Json {
    return orDamaged(scalars(type));
  }

  function orDamaged(json: Json): Json {
    // About one value in 61 is replaced by arbitrary JSON. It must stay rare, as it applies at
    // every level: otherwise hardly a body would get past decoding to the converter's own checks.
    return damaged
      ? fc.oneof({ weight: 60, arbitrary: json }, { weight: 1, arbitrary: fc.jsonValue() })
      : json;
  }

  return message(schema, 0);
}

function orNull(json: Json): Json {
  // About one value in 21 is null, which protobuf's JSON reads as a field that isn't set.
  return fc.oneof({ weight: 20, arbitrary: json }, { weight: 1, arbitrary: fc.constant(null) });
}

function isTimestamp(desc: DescMessage): boolean {
  return desc.typeName === 'google.protobuf.Timestamp';
}

function wellKnown(desc: DescMessage): Json {
  if (!isTimestamp(desc)) return fc.constant({});
  // These are the years that a protobuf Timestamp can express. Invalid dates are ruled out because
  // toISOString throws on them.
  const iso = fc.date({
    min: new Date('0001-01-01T00:00:00Z'),
    max: new Date('9999-12-31T23:59:59Z'),
    noInvalidDate: true,
  });
  return iso.map((date) => date.toISOString());
}

/** By name or by number, with some that this schema doesn't have. */
function enumValue(desc: DescEnum): Json {
  return fc.oneof(
    { weight: 20, arbitrary: fc.constantFrom(...desc.values.flatMap(({ name, number }) => [name, number])) },
    { weight: 1, arbitrary: fc.constantFrom('VALUE_OF_A_LATER_SCHEMA', 4711) },
  );
}

function scalars(type: ScalarType): Json {
  switch (type) {
    case ScalarType.STRING:
      // The empty string gets a branch of its own, so it comes often enough to reach the
      // converters' checks for unset texts.
      return fc.oneof(fc.constant(''), fc.string({ unit: 'grapheme', maxLength: 8 }));
    case ScalarType.BOOL:
      return fc.boolean();
    case ScalarType.BYTES:
      // Besides random bytes there is a fixed JSON text with blanks around a word and a 7 where an
      // object belongs, for converters that read JSON out of bytes.
      return fc
        .oneof(fc.uint8Array({ maxLength: 20 }), fc.constant(Buffer.from('{"segments":[{"text":" a "},7]}')))
        .map((bytes) => Buffer.from(bytes).toString('base64'));
    case ScalarType.DOUBLE:
    case ScalarType.FLOAT:
      return fc.oneof(
        // Written as JSON, minus zero is zero.
        fc.double({ min: -1e9, max: 1e9, noNaN: true }).map((value) => value || 0),
        fc.constantFrom('NaN', 'Infinity', '-Infinity'),
      );
    case ScalarType.INT64:
      return wideInteger(fc.bigInt({ min: -(2n ** 63n), max: 2n ** 63n - 1n }));
    case ScalarType.UINT64:
      return wideInteger(fc.bigInt({ min: 0n, max: 2n ** 64n - 1n }));
    case ScalarType.UINT32:
      return fc.nat();
    default:
      return fc.integer();
  }
}

/** Mostly ids and counts as they really are, now and then one that no number holds exactly. */
function wideInteger(extreme: fc.Arbitrary<bigint>): Json {
  // Protobuf writes 64-bit integers as strings but also accepts numbers, so both forms occur.
  // About one in 26 comes from the full range, where most values lie beyond 2^53 and a converter
  // has to refuse them or lose digits.
  const usual = fc.nat({ max: 10_000 });
  return fc.oneof(
    { weight: 20, arbitrary: usual.map(String) },
    { weight: 5, arbitrary: usual },
    { weight: 1, arbitrary: extreme.map(String) },
  );
}
