import { MessageSquarePlus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UnsavedForm } from '../../core/unsaved/unsavedForm';
import { findUnsavedForm } from '../../core/unsaved/useUnsavedForm';
import { FeedbackDialog, feedbackSubject, noFeedback } from './FeedbackDialog';
import './notices.css';

export function FeedbackDock() {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  /** What an earlier page has left, once somebody has asked for the form. */
  const [left, setLeft] = useState<{ draft: UnsavedForm<typeof noFeedback> | undefined }>();
  const label = t('feedback.entry');

  async function show() {
    if (!left) setLeft({ draft: await findUnsavedForm(feedbackSubject, noFeedback) });
    setOpen(true);
  }

  return (
    <>
      <div className="pv-feedback">
        <button
          type="button"
          className="pv-feedback-button"
          aria-label={label}
          title={label}
          onClick={() => void show()}
        >
          <MessageSquarePlus size={18} aria-hidden="true" />
          <span className="pv-feedback-hint" aria-hidden="true">
            {t('feedback.hint')}
          </span>
        </button>
      </div>
      {left && <FeedbackDialog open={open} onClose={() => setOpen(false)} draft={left.draft} />}
    </>
  );
}
