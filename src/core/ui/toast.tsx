import { Check, CircleAlert, Info } from 'lucide-react';
import { createContext, use, useCallback, useEffect, useRef, useState, type ReactNode } from 'react';
import { Portal } from './Portal';
import { usePresence } from './usePresence';

type ToastVariant = 'success' | 'info' | 'error';
export type ShowToast = (message: string, variant?: ToastVariant) => void;

/** An error takes longer to read, and matters more, than a confirmation of what the user just did. */
const millisecondsShown: Record<ToastVariant, number> = { success: 1800, info: 3000, error: 5000 };

const icons = { success: Check, info: Info, error: CircleAlert };

interface Toast {
  /** A new toast is a new element, even with the same words, so that it is read out again. */
  id: number;
  message: string;
  variant: ToastVariant;
}

const ToastContext = createContext<ShowToast>(() => {});

/** Shows a short message over everything else; the function stays the same for as long as the view lives. */
export function useToast(): ShowToast {
  return use(ToastContext);
}

/** One toast at a time: a new one takes the place of the one that is showing. */
export function ToastProvider({ children }: { children: ReactNode }) {
  const [toast, setToast] = useState<Toast | null>(null);
  const [open, setOpen] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const showToast = useCallback<ShowToast>((message, variant = 'success') => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setOpen(false), millisecondsShown[variant]);
    setToast((previous) => ({ id: (previous?.id ?? 0) + 1, message, variant }));
    setOpen(true);
  }, []);

  useEffect(() => () => clearTimeout(timer.current), []);

  const box = toast && <ToastBox key={toast.id} toast={toast} open={open} />;
  const isUrgent = toast?.variant === 'error';
  return (
    <ToastContext value={showToast}>
      {children}
      <Portal>
        {/* Always there: many screen readers only read what comes into a place that they know. An alert is read as it comes. */}
        <div className="pv-toast-place" role="status">
          {!isUrgent && box}
        </div>
        <div className="pv-toast-place">{isUrgent && box}</div>
      </Portal>
    </ToastContext>
  );
}

function ToastBox({ toast: { message, variant }, open }: { toast: Toast; open: boolean }) {
  const box = useRef<HTMLDivElement>(null);
  const present = usePresence(open, box);
  if (!present) return null;
  const Icon = icons[variant];
  return (
    <div
      ref={box}
      className={`pv-toast ${open ? '' : 'is-leaving'}`}
      role={variant === 'error' ? 'alert' : undefined}
    >
      <span className={`pv-toast__mark pv-toast__mark--${variant}`}>
        <Icon size={16} aria-hidden="true" />
      </span>
      <span className="pv-toast__message">{message}</span>
    </div>
  );
}
