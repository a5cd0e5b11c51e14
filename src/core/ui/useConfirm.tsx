import { useCallback, useEffect, useRef, useState, type ReactNode } from 'react';
import { ConfirmDialog } from './ConfirmDialog';

interface ConfirmOptions {
  title?: string;
  description?: ReactNode;
  confirmLabel?: string;
  danger?: boolean;
}

export type Confirm = (options: ConfirmOptions) => Promise<boolean>;

/**
 * A question with yes or no: `if (await confirm({ title })) …`. The view places the returned dialog in its output.
 * Every question gets an answer: one that a later question replaces, or whose view goes away, is answered "no".
 */
export function useConfirm(): [confirm: Confirm, dialog: ReactNode] {
  const [isOpen, setOpen] = useState(false);
  // Kept while the dialog fades out.
  const [options, setOptions] = useState<ConfirmOptions>({});
  const pending = useRef<(confirmed: boolean) => void>(null);

  const answer = useCallback((confirmed: boolean) => {
    pending.current?.(confirmed);
    pending.current = null;
    setOpen(false);
  }, []);

  const confirm = useCallback<Confirm>(
    (asked) =>
      new Promise((resolve) => {
        pending.current?.(false);
        pending.current = resolve;
        setOptions(asked);
        setOpen(true);
      }),
    [],
  );

  useEffect(() => () => answer(false), [answer]);

  const dialog = (
    <ConfirmDialog
      {...options}
      open={isOpen}
      title={options.title ?? ''}
      onConfirm={() => answer(true)}
      onCancel={() => answer(false)}
    />
  );
  return [confirm, dialog];
}
