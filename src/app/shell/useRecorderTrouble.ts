import { useEffect, useEffectEvent } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useToast } from '../../core/ui/toast';
import { silenceText, useRecorderStore } from '../../recording/recorder/recorderStore';

/**
 * Behind another page a recording may end by itself, when its microphone is unplugged for instance, or hear nothing. Nobody
 * should go on speaking to it. The record page tells its own way.
 */
export function useRecorderTrouble(isOnRecordPage: boolean): void {
  const showToast = useToast();
  const trouble = useRecorderStore(
    useShallow(({ recording, starting, error, finishError, silence }) => ({
      error: recording || starting ? null : error,
      finishError,
      silence,
    })),
  );
  const tell = useEffectEvent((text: string, forget?: () => void) => {
    if (isOnRecordPage) return;
    showToast(text, 'error');
    forget?.();
  });

  useEffect(() => {
    if (trouble.error) tell(trouble.error, useRecorderStore.getState().clearError);
  }, [trouble.error]);
  useEffect(() => {
    if (trouble.finishError) tell(trouble.finishError, useRecorderStore.getState().clearFinishError);
  }, [trouble.finishError]);
  useEffect(() => {
    if (trouble.silence?.from === 'microphone') tell(silenceText(trouble.silence));
  }, [trouble.silence]);
}
