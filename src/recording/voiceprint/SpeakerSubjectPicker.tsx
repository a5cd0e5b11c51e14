/*
 * Offers two tabs for the speaker, and a third, disabled one while the subject is 'unspecified'.
 * It keeps no choice of its own: a pick goes out through `onChange`, and shows once the parent
 * passes it back as `subject`.
 */
import { useTranslation } from 'react-i18next';
import type { SpeakerSubjectName } from '../../api/records/shared';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';

interface SpeakerSubjectPickerProps {
  subject: SpeakerSubjectName;
  /**
   * Narrower than `subject`: 'unspecified' is filtered out before the call, so callers needn't
   * handle it.
   */
  onChange: (subject: 'self' | 'other') => void;
  disabled?: boolean;
  className?: string;
}

/** Whose voice it is. That nobody has said so yet shows, but can't be chosen. */
export function SpeakerSubjectPicker({
  subject,
  onChange,
  disabled = false,
  className = '',
}: SpeakerSubjectPickerProps) {
  const { t } = useTranslation();
  return (
    <SegmentedTabs<SpeakerSubjectName>
      className={`pv-segmented--full ${className}`}
      ariaLabel={t('settings.vpSubjectLabel')}
      value={subject}
      disabled={disabled}
      onChange={(value) => value !== 'unspecified' && onChange(value)}
      tabs={[
        { value: 'self', label: t('common.speakerSelf') },
        { value: 'other', label: t('common.speakerOther') },
        ...(subject === 'unspecified'
          ? [{ value: subject, label: t('common.speakerUnknown'), disabled: true }]
          : []),
      ]}
    />
  );
}
