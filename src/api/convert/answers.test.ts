// Whatever the service answers, a converter gives a sound record or refuses the answer in words; no page ever meets a
// half-built record. Bodies are made at random for every operation of the table.
import type { DescMessage } from '@bufbuild/protobuf';
import * as fc from 'fast-check';
import { beforeAll, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import { operations } from '../operations';
import { anyAnswer } from './anyAnswer';

type Parse = (body: unknown) => unknown;

const converters = import.meta.glob<Record<string, unknown>>(['./*.ts', '!./*.test.ts'], { eager: true });
const parsers = Object.values(converters)
  .flatMap((module) => Object.entries(module))
  .filter(
    (entry): entry is [string, Parse] => /^parse[A-Z]/.test(entry[0]) && typeof entry[1] === 'function',
  );

/** A converter is called after the message that it reads. */
function parserOf({ name }: DescMessage): Parse | undefined {
  return parsers.find(([parser]) => parser.toLowerCase() === `parse${name}`.toLowerCase())?.[1];
}

/** Answers that say no more than "done", and one number that the operation reads itself. */
const unread =
  /^(Delete|Logout|ReportClientError|SubmitDictationFeedback|DismissSuggestions|GetSuggestionEventCursor)/;

const answers = [
  ...new Set(
    Object.values(operations).flatMap(({ answer }) =>
      'fields' in Object(answer) ? [answer as DescMessage] : [],
    ),
  ),
].filter(({ name }) => !unread.test(name));

beforeAll(async () => {
  vi.stubGlobal('document', { documentElement: {} });
  await startLanguage('en');
});

const refusal = /^Invalid API response: |^cannot decode /;

test.each(answers.map((answer) => [answer.name, answer] as const))('%s', (_, answer) => {
  const parse = parserOf(answer);
  if (!parse) throw new Error(`No converter reads ${answer.typeName}`);
  for (const damaged of [false, true])
    fc.assert(
      fc.property(anyAnswer(answer, { damaged }), (body) => {
        let record: unknown;
        try {
          record = parse(body);
        } catch (failure) {
          expect(String((failure as Error).message)).toMatch(refusal);
          expect((failure as Error).name).toBe('Error');
          return;
        }
        // Plain data through and through: no undefined, no NaN, no 64-bit integer, no message of the schema.
        expect(record).toEqual(JSON.parse(JSON.stringify(record)));
        expect(JSON.stringify(record)).not.toContain('$typeName');
      }),
      { numRuns: 200 },
    );
});
