import { useToast } from '../../../../core/ui/toast';
import { copyToClipboard } from '../../../../core/util/clipboard';

export function useCopyText(): (text: string) => Promise<void> {
  const showToast = useToast();
  return async (text) => {
    try {
      await copyToClipboard(text);
      showToast('已复制');
    } catch {
      // Whoever pressed sees no word of success, and can still select the text.
    }
  };
}
