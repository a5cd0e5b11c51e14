import { useTranslation } from 'react-i18next';
import { copyToClipboard } from '../util/clipboard';
import { useToast } from './toast';

interface CopyWords {
  copied: string;
  /** Not needed where the text stands on the page and can be selected. */
  failed?: string;
}

/** Copies a text, says so, and answers whether it worked. */
export function useCopyText(words?: CopyWords): (text: string) => Promise<boolean> {
  const { t } = useTranslation();
  const showToast = useToast();
  const { copied, failed } = words ?? { copied: t('common.copied'), failed: t('common.copyFailed') };
  return async (text) => {
    try {
      await copyToClipboard(text);
    } catch {
      if (failed) showToast(failed, 'error');
      return false;
    }
    showToast(copied);
    return true;
  };
}
