// What a failed service call tells: the tests that the client applies to it, and the text that the user sees.
//
// A service failure is any error with a `response`; axios raises such errors. An error without one means that no
// answer came (network, time-out, abort) or that the answer could not be used.
import { i18n } from '../language/i18n';
import { isPlainObject } from '../util/isPlainObject';

interface FailureResponse {
  status?: number;
  /** The parsed body. */
  data?: unknown;
  headers?: unknown;
}

/** The service's error object; every field may be missing. */
interface ApiErrorBody {
  code?: unknown;
  commonCode?: unknown;
  category?: unknown;
  retryable?: unknown;
  [field: string]: unknown;
}

/** For requests that axios does not send. */
export class ServiceError extends Error {
  override name = 'ServiceError';
  readonly response: FailureResponse;

  constructor(message: string, response: FailureResponse) {
    super(message);
    this.response = response;
  }
}

const retryableStatuses = [408, 429, 502, 503, 504];

/** How axios says that no answer came. */
const unansweredCodes: unknown[] = ['ERR_NETWORK', 'ECONNABORTED', 'ETIMEDOUT'];
/** How browsers say the same of `fetch`, and of `import`: the REST client itself is fetched with the first call. */
const unansweredMessages =
  /^(Failed to fetch|NetworkError|Load failed|Importing a module|error loading dynamically)/;

export function apiErrorResponse(failure: unknown): FailureResponse | undefined {
  const response = (failure as { response?: unknown } | null | undefined)?.response;
  return isPlainObject(response) ? response : undefined;
}

export function apiErrorStatus(failure: unknown): number | undefined {
  const status = apiErrorResponse(failure)?.status;
  return typeof status === 'number' ? status : undefined;
}

export function apiErrorBody(failure: unknown): ApiErrorBody | undefined {
  const body = apiErrorResponse(failure)?.data;
  return isPlainObject(body) ? body : undefined;
}

export function apiErrorCode(failure: unknown): string {
  return textOf(apiErrorBody(failure)?.code);
}

export function apiErrorCommonCode(failure: unknown): string {
  return textOf(apiErrorBody(failure)?.commonCode);
}

export function apiErrorRetryableFlag(failure: unknown): boolean | undefined {
  const retryable = apiErrorBody(failure)?.retryable;
  return typeof retryable === 'boolean' ? retryable : undefined;
}

/** The network or the service is away, or took too long. */
export function isUnanswered(failure: unknown): boolean {
  if (!(failure instanceof Error) || apiErrorResponse(failure)) return false;
  const { name, message, code } = failure as Error & { code?: unknown };
  return (
    unansweredCodes.includes(code) ||
    name === 'TimeoutError' ||
    (name === 'TypeError' && unansweredMessages.test(message))
  );
}

/** Not reached, or what stands in front of the service says that it is away, or it says so itself. */
export function isServiceAway(failure: unknown): boolean {
  return isUnanswered(failure) || [502, 503, 504].includes(apiErrorStatus(failure) ?? 0);
}

/** The service's own verdict holds over what the status suggests. */
export function isRetryableApiError(failure: unknown): boolean {
  if (!apiErrorResponse(failure)) return true;
  return apiErrorRetryableFlag(failure) ?? retryableStatuses.includes(apiErrorStatus(failure) ?? 0);
}

export function isRateLimitedError(failure: unknown): boolean {
  const body = apiErrorBody(failure);
  return (
    apiErrorStatus(failure) === 429 ||
    body?.code === 'RATE_LIMITED' ||
    body?.commonCode === 'COMMON_ERROR_CODE_RATE_LIMITED' ||
    body?.category === 'ERROR_CATEGORY_RATE_LIMITED'
  );
}

export function isNotFoundError(failure: unknown): boolean {
  const body = apiErrorBody(failure);
  return (
    apiErrorStatus(failure) === 404 ||
    body?.commonCode === 'COMMON_ERROR_CODE_NOT_FOUND' ||
    body?.category === 'ERROR_CATEGORY_NOT_FOUND'
  );
}

/** The first text that a body offers for the user; empty when it has none. */
export function errorBodyMessage(body: unknown): string {
  if (!isPlainObject(body)) return '';
  const { message, error_message, error, reason } = body;
  return [message, error_message, error, reason].map(textOf).find((text) => text.trim()) ?? '';
}

/** What the user reads about any failure. */
export function apiErrorMessage(failure: unknown): string {
  const explained = errorBodyMessage(apiErrorBody(failure));
  if (explained) return explained;
  // The browser's own words are English and name no remedy. A gateway that answers for the service has none at all.
  const serviceFailed = (apiErrorStatus(failure) ?? 0) >= 500;
  if (serviceFailed || isUnanswered(failure)) return i18n.t('errors.serviceUnreachable');
  return (failure instanceof Error && failure.message) || String(failure);
}

export function traceIdFromHeaders(headers: unknown): string {
  return textOf(headerValue(headers, 'x-trace-id')).trim();
}

/** The body names the trace before the header does. */
function traceIdFromResponse(body: unknown, headers: unknown): string {
  const { trace_id, traceId } = isPlainObject(body) ? body : {};
  return textOf(trace_id === undefined ? traceId : trace_id).trim() || traceIdFromHeaders(headers);
}

export function errorTraceId(failure: unknown): string {
  const response = apiErrorResponse(failure);
  return response ? traceIdFromResponse(response.data, response.headers) : '';
}

/** As shown in the client; the whole id is what support needs. */
export function shortTraceId(traceId: string): string {
  return traceId.slice(0, 8);
}

/**
 * A web page in place of an answer comes from a firewall, a proxy or the sign-in of a train's network. Whatever its status,
 * it tells nothing of the service.
 */
export function isWebPage(headers: unknown): boolean {
  return textOf(headerValue(headers, 'content-type')).includes('html');
}

/** Reads `Headers`, axios' headers and plain records alike. */
function headerValue(headers: unknown, name: string): unknown {
  if (!isPlainObject(headers)) return undefined;
  if (headers instanceof Headers) return headers.get(name);
  return Object.entries(headers).find(([key]) => key.toLowerCase() === name)?.[1];
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
