import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Takes a file that is dropped anywhere on the page: beside a smaller target, the browser would open the file in the page's
 * place. Without a taker, nothing happens. Answers whether a file is held over the page.
 * @param options.takesPasted elsewhere, whoever pastes means something else
 */
export function useFileArrival(
  onFile: ((file: File) => void) | undefined,
  { takesPasted = false } = {},
): boolean {
  const [isOver, setIsOver] = useState(false);
  const isTaken = onFile !== undefined;
  const take = useEffectEvent((file: File | undefined) => file && onFile?.(file));

  useEffect(() => {
    const listeners = new AbortController();
    const listen = <Name extends keyof DocumentEventMap>(
      name: Name,
      handle: (event: DocumentEventMap[Name]) => void,
    ) => document.addEventListener(name, handle, { signal: listeners.signal });

    listen('dragover', (event) => {
      const { dataTransfer } = event;
      if (!dataTransfer?.types.includes('Files') || isElsewhere(event)) return;
      event.preventDefault();
      const isWelcome = isTaken && dataTransfer.items.length === 1;
      dataTransfer.dropEffect = isWelcome ? 'copy' : 'none';
      setIsOver(isWelcome);
    });
    listen('dragleave', ({ relatedTarget }) => {
      if (!relatedTarget) setIsOver(false);
    });
    listen('drop', (event) => {
      setIsOver(false);
      if (!event.dataTransfer?.types.includes('Files') || isElsewhere(event)) return;
      event.preventDefault();
      take(event.dataTransfer.files[0]);
    });
    listen('paste', (event) => {
      const { clipboardData } = event;
      const [file] = clipboardData?.files ?? [];
      const field = isField(event.target) ? event.target : undefined;
      // Text out of an office program brings a picture of itself along; a search beside the page wants nothing else.
      const isForField = field && (clipboardData?.types.includes('text/plain') || !field.closest('main'));
      if (!file || !isTaken || !takesPasted || isForField || isElsewhere(event)) return;
      event.preventDefault();
      take(file);
    });
    return () => listeners.abort();
  }, [isTaken, takesPasted]);
  return isOver && isTaken;
}

/** Somebody else has it, or a dialog lies over the page. */
function isElsewhere({ defaultPrevented, target }: Event): boolean {
  return defaultPrevented || (target instanceof Element && target.closest('[role="dialog"]') !== null);
}

function isField(target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}
