import { useCallback, useEffectEvent, useLayoutEffect, useReducer, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '../../core/ui/toast';
import { flashSegment } from '../flashSegment';
import { glideToMiddle } from './glideToMiddle';
import { findJumpTarget, type SourceJumpTarget } from './jumpTargets';

export type SourceJump = (targets: readonly SourceJumpTarget[]) => void;

interface SourceJumpOptions {
  enabled: boolean;
  /** Brings the transcript onto the page. */
  reveal?: () => void;
  /** False while the words may still be on their way to the page: others that read alike would be the wrong ones. */
  isReady?: (targets: readonly SourceJumpTarget[]) => boolean;
  /** With the line that the jump has found. */
  onLand?: (line: HTMLElement) => void;
}

/** The page's jump to a transcript line; none while there is no transcript. */
export function useSourceJump({ enabled, reveal, isReady, onLand }: SourceJumpOptions): SourceJump | null {
  const { t } = useTranslation();
  const showToast = useToast();
  const pending = useRef<readonly SourceJumpTarget[]>(null);
  // With the transcript on the page already, nothing else would cause the update that the search waits for.
  const [, update] = useReducer((count: number) => count + 1, 0);

  const latestReveal = useRef(reveal);
  useLayoutEffect(() => {
    latestReveal.current = reveal;
  });
  const land = useEffectEvent(() => {
    const targets = pending.current;
    if (!targets || isReady?.(targets) === false) return;
    pending.current = null;
    const line = findJumpTarget(targets);
    if (!line) {
      showToast(t('summary.jumpNotFound'), 'info');
      return;
    }
    glideToMiddle(line);
    flashSegment(line);
    onLand?.(line);
  });
  // Before the paint, so that the transcript's beginning never shows in between.
  useLayoutEffect(() => land());

  const jump = useCallback<SourceJump>((targets) => {
    latestReveal.current?.();
    pending.current = targets;
    update();
  }, []);
  return enabled ? jump : null;
}
