import { i18n } from '../../core/language/i18n';
import { retry } from '../base/retry';
import { isStored } from './formPost';
import { pauseMs } from './uploadCalls';

/** The object store refused the file, or there is none to post: another try would end in the same way. */
export class StorageUploadRejectedError extends Error {}

const postTries = 5;

/**
 * Posts until the store has answered that it holds the file: true. False when no answer ever came.
 * @param post gives the answer's status, raises without an answer
 */
export async function postPatiently(post: () => Promise<number>, signal?: AbortSignal): Promise<boolean> {
  let answered = false;
  try {
    await retry(
      async () => {
        const status = await post();
        answered = true;
        if (isStored(status)) return;
        const text = `${i18n.t('errors.uploadFailed')} (OSS HTTP ${status})`;
        const passing = status === 408 || status === 429 || status >= 500;
        throw passing ? new Error(text) : new StorageUploadRejectedError(text);
      },
      {
        tries: postTries,
        delayMs: pauseMs,
        isRetryable: (failure) => !(failure instanceof StorageUploadRejectedError),
        signal,
      },
    );
    return true;
  } catch (failure) {
    if (answered || signal?.aborted || failure instanceof StorageUploadRejectedError) throw failure;
    return false;
  }
}
