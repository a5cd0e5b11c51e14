import { useEffect, useState } from 'react';
import { copyToClipboard } from '../util/clipboard';

const copiedShownMs = 1500;

/** For a button that copies a text and says so for a moment. */
export function useCopied(text: string): [copied: boolean, copy: () => Promise<void>] {
  const [copied, setCopied] = useState(false);

  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), copiedShownMs);
    return () => clearTimeout(timer);
  }, [copied]);

  async function copy() {
    try {
      await copyToClipboard(text);
      setCopied(true);
    } catch {
      // The whole text can still be read in the tooltip.
    }
  }
  return [copied, copy];
}
