// An item of the minutes that leads to the words it came from.
import { CornerDownRight } from 'lucide-react';
import { createContext, use, useMemo, type MouseEvent, type PropsWithChildren, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { SourceReferenceRecord } from '../../api/records/summaryDocument';
import { jumpTargetsOf } from './jumpTargets';
import type { SourceJump } from './useSourceJump';

const SourceJumpContext = createContext<{ jump: SourceJump; hint: string } | null>(null);

export function SourceJumpProvider({ jump, children }: PropsWithChildren<{ jump: SourceJump | null }>) {
  const { t } = useTranslation();
  const hint = t('summary.jumpToTranscript');
  const value = useMemo(() => jump && { jump, hint }, [jump, hint]);
  return <SourceJumpContext value={value}>{children}</SourceJumpContext>;
}

interface SourceLinkProps {
  sources: readonly SourceReferenceRecord[];
  className?: string;
  showIndicator?: boolean;
  children: ReactNode;
}

/**
 * A press anywhere on the item jumps. For keyboards and screen readers the item holds a button of its own: as one button
 * around everything, it would hide the links and buttons inside.
 */
export function SourceLink({ sources, className = '', showIndicator = false, children }: SourceLinkProps) {
  const context = use(SourceJumpContext);
  const targets = useMemo(() => jumpTargetsOf(sources), [sources]);
  if (!context || targets.length === 0) return <div className={className}>{children}</div>;
  const { jump, hint } = context;

  function onClick(event: MouseEvent) {
    const control = (event.target as Element).closest('a, button, input, textarea, select');
    if (control && !control.matches('.pv-source-jump__button')) return;
    // Whoever drags over the words wants to copy them.
    if (getSelection()?.type === 'Range') return;
    jump(targets);
    // The item around it leads elsewhere.
    event.stopPropagation();
  }
  return (
    <div className={`pv-source-jump is-linked ${className}`} title={hint} onClick={onClick}>
      {children}
      {showIndicator && (
        <CornerDownRight
          size={15}
          strokeWidth={2.2}
          className="pv-source-jump__indicator"
          aria-hidden="true"
        />
      )}
      <button type="button" className="pv-source-jump__button" aria-label={hint} />
    </div>
  );
}
