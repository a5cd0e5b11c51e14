/*
 * Draws the switch between a session's summary and its transcript; the caller holds the chosen
 * value.
 */
import { useTranslation } from 'react-i18next';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';

export type SessionTab = 'summary' | 'transcript';

interface SessionTabsProps {
  value: SessionTab;
  onChange: (tab: SessionTab) => void;
}

/**
 * The class and the tabs come after the spread props, so they take precedence.
 */
export function SessionTabs(props: SessionTabsProps) {
  const { t } = useTranslation();
  return (
    <SegmentedTabs
      {...props}
      className="pv-session-tabs"
      tabs={[
        { value: 'summary', label: t('detail.summaryTab') },
        { value: 'transcript', label: t('detail.transcriptTab') },
      ]}
    />
  );
}
