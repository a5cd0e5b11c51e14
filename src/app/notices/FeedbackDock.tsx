import { MessageSquarePlus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FeedbackDialog } from './FeedbackDialog';

export function FeedbackDock() {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const label = t('feedback.entry');
  return (
    <>
      <div className="pv-feedback">
        <button
          type="button"
          className="pv-feedback-button"
          aria-label={label}
          title={label}
          onClick={() => setOpen(true)}
        >
          <MessageSquarePlus size={18} aria-hidden="true" />
          <span className="pv-feedback-hint" aria-hidden="true">
            {t('feedback.hint')}
          </span>
        </button>
      </div>
      <FeedbackDialog open={open} onClose={() => setOpen(false)} />
    </>
  );
}
