/*
 * Feeds failures of several shapes to the helpers of `apiError`: answers with a status, body and
 * headers, and errors or plain values without a response. One table covers the text for the user,
 * one the verdicts on retrying, limits and absence, and one the search for a trace id.
 */
import { AxiosError } from 'axios';
import { beforeAll, expect, it } from 'vitest';
import { translationsEn } from '../../i18n/en';
import { startLanguage } from '../language/i18n';
import {
  apiErrorMessage,
  errorTraceId,
  isNotFoundError,
  isRateLimitedError,
  isRetryableApiError,
  ServiceError,
} from './apiError';

const answered = (status: number, data?: unknown, headers = {}) =>
  new ServiceError(`Request failed with status code ${status}`, { status, data, headers });

const unreachable = translationsEn.errors.serviceUnreachable;

// `apiErrorMessage` translates when it is called, so the language must be set before the rows
// compared with the English text run.
beforeAll(() => startLanguage('en'));

// A blank `message` is passed over for the next field, yet the text chosen keeps its outer spaces.
// An explanation in the body wins even at 503. `new TypeError()` has an empty message, so
// `String(failure)` supplies "TypeError".
it.each([
  [answered(400, { message: ' \n', error: 'Wrong code' }), 'Wrong code'],
  [answered(400, { message: ' Wrong code ' }), ' Wrong code '],
  [answered(503, '<html>'), unreachable],
  [answered(503, { message: 'Closed for today' }), 'Closed for today'],
  [answered(500), unreachable],
  [answered(418, ['message']), 'Request failed with status code 418'],
  [new Error('Invalid API response: empty body'), 'Invalid API response: empty body'],
  [new TypeError(), 'TypeError'],
  [new TypeError('x is not a function'), 'x is not a function'],
  [new AxiosError('Network Error', 'ERR_NETWORK'), unreachable],
  [new AxiosError('timeout of 30000ms exceeded', 'ECONNABORTED'), unreachable],
  [new TypeError('Failed to fetch'), unreachable],
  [new DOMException('signal timed out', 'TimeoutError'), unreachable],
  ['just text', 'just text'],
])('the user reads %#', (failure, text) => {
  expect(apiErrorMessage(failure)).toBe(text);
});

it.each([
  ['network failure', new Error('offline'), { retryable: true, limited: false, missing: false }],
  ['refused by the service', answered(503, { retryable: false }), { retryable: false }],
  ['allowed by the service', answered(400, { retryable: true }), { retryable: true }],
  ['too many requests', answered(429), { retryable: true, limited: true }],
  ['category of limits', answered(400, { category: 'ERROR_CATEGORY_RATE_LIMITED' }), { limited: true }],
  ['category of absence', answered(409, { category: 'ERROR_CATEGORY_NOT_FOUND' }), { missing: true }],
  ['specific code alone', answered(409, { code: 'NOT_FOUND' }), { missing: false, retryable: false }],
])('judges %s', (_case, failure, verdict) => {
  // `toMatchObject` compares just the verdicts that a row lists. In the last row 409 isn't a
  // retryable status, and absence is read from the status, `commonCode` or `category`, not from
  // `code`.
  expect({
    retryable: isRetryableApiError(failure),
    limited: isRateLimitedError(failure),
    missing: isNotFoundError(failure),
  }).toMatchObject(verdict);
});

// An empty `trace_id` still counts as present: the body's `traceId` is then ignored and the header
// decides. Only when `trace_id` is undefined does `traceId` come before the header.
it.each([
  [answered(500, { trace_id: ' abc ' }), 'abc'],
  [answered(500, { trace_id: '', traceId: 'body' }, { 'X-Trace-Id': 'header' }), 'header'],
  [answered(500, { traceId: 'body' }, { 'x-trace-id': 'header' }), 'body'],
  [answered(500, undefined, new Headers({ 'x-trace-id': 'header' })), 'header'],
  [new Error('offline'), ''],
])('finds the trace id %#', (failure, traceId) => {
  expect(errorTraceId(failure)).toBe(traceId);
});
