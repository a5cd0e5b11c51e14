import type { TFunction } from 'i18next';
import { apiErrorBody, apiErrorMessage, apiErrorStatus, errorBodyMessage } from '../../core/errors/apiError';

/**
 * What the user reads about a failed sign-in. When a gateway answers for the service and explains nothing, it reads like
 * no answer at all: the usual texts for that are Chinese, and this is the page on which a user may first choose his language.
 */
export function signInFailureText(failure: unknown, t: TFunction): string {
  const explained = errorBodyMessage(apiErrorBody(failure));
  const serviceFailed = (apiErrorStatus(failure) ?? 0) >= 500;
  return !explained && serviceFailed ? t('errors.serviceUnreachable') : apiErrorMessage(failure);
}
