import { useTranslation } from 'react-i18next';
import type { NavItem } from './navigation';
import { useRecorderActivity } from './useRecorderActivity';

/** What a navigation entry says; that of the record page tells when a recording runs. */
export function useNavLabel({ key, labelKey }: NavItem) {
  const { t } = useTranslation();
  const text = t(labelKey);
  const recording = useRecorderActivity().recording && key === 'record';
  return {
    text,
    recording,
    accessibleName: recording ? t('nav.recordingLabel', { label: text }) : text,
    tooltip: recording ? t('nav.recordingTitle', { label: text }) : undefined,
  };
}
