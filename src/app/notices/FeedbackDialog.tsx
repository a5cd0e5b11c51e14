import { useState, type FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../core/errors/apiError';
import { lastTraceId } from '../../core/errors/traceLog';
import { TraceIdChip } from '../../core/errors/TraceIdChip';
import { api } from '../../core/http/api';
import { Button } from '../../core/ui/Button';
import { Modal } from '../../core/ui/Modal';
import { TextArea, TextField } from '../../core/ui/TextField';
import { useToast } from '../../core/ui/toast';
import type { UnsavedForm } from '../../core/unsaved/unsavedForm';
import { useUnsavedForm } from '../../core/unsaved/useUnsavedForm';
import { keepComposing } from '../../core/util/keys';

const categories = [
  { value: 'BUG', labelKey: 'feedback.categoryBug' },
  { value: 'EXPERIENCE', labelKey: 'feedback.categoryExperience' },
  { value: 'FEATURE', labelKey: 'feedback.categoryFeature' },
  { value: 'OTHER', labelKey: 'feedback.categoryOther' },
] as const;

type Category = (typeof categories)[number]['value'];

export const noFeedback = { category: 'BUG' as Category, content: '', contact: '' };
export const feedbackSubject = 'feedback';

interface FeedbackDialogProps {
  open: boolean;
  onClose: () => void;
  draft: UnsavedForm<typeof noFeedback> | undefined;
}

/** Closed unsent, the form keeps what was written; and also when the page fails about which somebody writes. */
export function FeedbackDialog({ open, onClose, draft }: FeedbackDialogProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const { form, change } = useUnsavedForm(feedbackSubject, noFeedback, draft);
  const [sending, setSending] = useState(false);
  const [error, setError] = useState('');
  const [traceId, setTraceId] = useState(lastTraceId);
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    // The failure that the user has just seen, not one that happens while he writes.
    if (open) setTraceId(lastTraceId());
  }

  async function send(event: FormEvent) {
    event.preventDefault();
    const content = form.content.trim();
    if (!content) {
      setError(t('feedback.emptyContent'));
      return;
    }
    setSending(true);
    setError('');
    try {
      await api.submitFeedback({
        category: form.category,
        content,
        contact: form.contact.trim() || undefined,
      });
      showToast(t('feedback.submitted'));
      change(noFeedback);
      onClose();
    } catch (failure) {
      setError(apiErrorMessage(failure) || t('feedback.submitFailed'));
    } finally {
      setSending(false);
    }
  }

  return (
    <Modal open={open} onClose={onClose} title={t('feedback.title')}>
      <form className="pv-stack" onSubmit={(event) => void send(event)} onKeyDown={keepComposing}>
        <fieldset>
          <legend className="pv-label">{t('feedback.category')}</legend>
          <div className="pv-row pv-feedback-categories">
            {categories.map(({ value, labelKey }) => (
              <button
                key={value}
                type="button"
                className="pv-chip"
                aria-pressed={form.category === value}
                onClick={() => change({ category: value })}
              >
                {t(labelKey)}
              </button>
            ))}
          </div>
        </fieldset>
        <TextArea
          label={t('feedback.content')}
          placeholder={t('feedback.contentPlaceholder')}
          rows={5}
          maxLength={2000}
          value={form.content}
          onChange={({ target }) => change({ content: target.value })}
        />
        <TextField
          label={t('feedback.contact')}
          placeholder={t('feedback.contactPlaceholder')}
          maxLength={128}
          value={form.contact}
          onChange={({ target }) => change({ contact: target.value })}
        />
        <div className="pv-feedback-note">
          <p>{t('feedback.diagnosticsNote')}</p>
          <TraceIdChip traceId={traceId} />
        </div>
        {error && (
          <p className="pv-field-error" role="alert">
            {error}
          </p>
        )}
        <Button type="submit" loading={sending}>
          {t('feedback.submit')}
        </Button>
      </form>
    </Modal>
  );
}
