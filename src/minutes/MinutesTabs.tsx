import { useTranslation } from 'react-i18next';
import { SegmentedTabs } from '../core/ui/SegmentedTabs';

export type MinutesTab = 'summary' | 'transcript';

interface MinutesTabsProps {
  value: MinutesTab;
  onChange: (tab: MinutesTab) => void;
  className?: string;
}

/** What was made of the words, or the words themselves. */
export function MinutesTabs(props: MinutesTabsProps) {
  const { t } = useTranslation();
  return (
    <SegmentedTabs
      {...props}
      tabs={[
        { value: 'summary', label: t('detail.summaryTab') },
        { value: 'transcript', label: t('detail.transcriptTab') },
      ]}
    />
  );
}
