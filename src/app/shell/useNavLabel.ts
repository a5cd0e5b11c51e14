import { useTranslation } from 'react-i18next';
import type { NavItemKey } from '../../core/ui/SkinSlot';
import { pages } from '../router/pages';
import { useRecorderActivity } from './useRecorderActivity';

/** What a navigation entry says; that of the record page tells when a recording runs. */
export function useNavLabel(item: NavItemKey) {
  const { t } = useTranslation();
  const text = t(pages[item].title);
  const recording = useRecorderActivity().recording && item === 'record';
  return {
    text,
    recording,
    accessibleName: recording ? t('nav.recordingLabel', { label: text }) : text,
    tooltip: recording ? t('nav.recordingTitle', { label: text }) : undefined,
  };
}
