import type { TFunction } from 'i18next';
import { apiErrorBody, apiErrorMessage, apiErrorStatus, errorBodyMessage } from '../../core/errors/apiError';

/**
 * What the user reads about a failed sign-in. The service explains itself in his language; without an answer from it
 * there are only the browser's own words, which are English and name no remedy.
 */
export function signInFailureText(failure: unknown, t: TFunction): string {
  const explained = errorBodyMessage(apiErrorBody(failure));
  const status = apiErrorStatus(failure);
  const unreachable = status === undefined || status >= 500;
  return !explained && unreachable ? t('errors.serviceUnreachable') : apiErrorMessage(failure);
}
