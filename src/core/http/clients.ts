// The HTTP clients of the REST operations and uploads. Loaded with the first request, not with the page.
import {
  AxiosError,
  AxiosHeaders,
  create as createHttpClient,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
} from 'axios';
import { apiBaseUrl } from '../config/accessors';
import {
  apiErrorCode,
  apiErrorMessage,
  apiErrorStatus,
  errorTraceId,
  isServiceAway,
  isWebPage,
} from '../errors/apiError';
import { recordFailedRequestTrace } from '../errors/traceLog';
import { currentLocale } from '../language/i18n';
import { sessionGeneration } from '../session/generation';
import { isAuthExemptUrl } from './authExemptPaths';
import { watchForReturn } from './outage';
import { tokenAfterRefusal } from './refresh';
import { bearerToken } from './tokens';

declare module 'axios' {
  interface InternalAxiosRequestConfig {
    /** The session in which the request was sent. */
    sessionGeneration?: number;
    /** Sent again with a renewed token, or with one that the caller chose: a refusal stands. */
    retried?: boolean;
  }
}

const defaultTimeoutMs = 30_000;

/** Every request to the service, but for those below. */
export const apiHttp = createHttpClient({ baseURL: apiBaseUrl(), timeout: defaultTimeoutMs });

/** Client error reports only: a report must not itself renew tokens, end a session or be logged as a failure. */
export const errorReportHttp = createHttpClient({ baseURL: apiBaseUrl(), timeout: defaultTimeoutMs });

apiHttp.interceptors.request.use(bearerTokenInterceptor, undefined, { synchronous: true });
apiHttp.interceptors.response.use(webPageInterceptor);
apiHttp.interceptors.response.use(undefined, traceRecordingInterceptor);
apiHttp.interceptors.response.use(undefined, (failure: AxiosError) => refreshRetryInterceptor(failure));

function bearerTokenInterceptor(config: InternalAxiosRequestConfig): InternalAxiosRequestConfig {
  config.sessionGeneration = sessionGeneration();
  // The service's texts are shown as they come.
  config.headers.set('Accept-Language', currentLocale());
  const token = bearerToken();
  // A sign-in sends the token that it has just got, a sign-out that of the session that it ends.
  if (config.headers.has('Authorization')) config.retried = true;
  else if (token && !isAuthExemptUrl(config.url)) config.headers.set('Authorization', `Bearer ${token}`);
  return config;
}

/** Taken for an answer, a web page that says "200 OK" would even confirm a deletion. */
function webPageInterceptor(answer: AxiosResponse): AxiosResponse {
  if (!isWebPage(answer.headers)) return answer;
  throw new AxiosError('A web page came in place of an answer', AxiosError.ERR_NETWORK, answer.config);
}

function traceRecordingInterceptor(failure: AxiosError): Promise<never> {
  recordFailedRequestTrace({
    trace_id: errorTraceId(failure),
    status: apiErrorStatus(failure),
    code: apiErrorCode(failure),
    message: apiErrorMessage(failure),
  });
  if (isServiceAway(failure)) watchForReturn();
  return Promise.reject(failure);
}

async function refreshRetryInterceptor(failure: AxiosError): Promise<unknown> {
  const request = failure.config;
  if (!request || apiErrorStatus(failure) !== 401 || request.retried || isAuthExemptUrl(request.url))
    throw failure;
  request.retried = true;
  const token = await tokenAfterRefusal(failure, request.sessionGeneration ?? 0);
  request.headers = AxiosHeaders.from(request.headers).set('Authorization', `Bearer ${token}`);
  return apiHttp.request(request);
}
