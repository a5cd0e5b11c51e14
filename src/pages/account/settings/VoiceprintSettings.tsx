/*
 * Shows the account's recorded voices and lets the user add one, say whose it is, add samples and
 * delete it. `VoiceprintSettings` holds the state, while the rows and the recording dialog report
 * presses and results back to it through callbacks. Setting a subject or deleting waits for the
 * service before the list is touched, so a failure leaves the rows as they were. One value,
 * `recording`, both opens the dialog and decides whether its result becomes a new row or takes the
 * place of an old one.
 */
import { AudioLines, MicVocal, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { VoiceprintRecord } from '../../../api/records/voiceprint';
import { apiErrorMessage, isNotFoundError } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { formatMonthDayTime } from '../../../core/time/format';
import { BottomSheet } from '../../../core/ui/BottomSheet';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { IconButton } from '../../../core/ui/IconButton';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useToast } from '../../../core/ui/toast';
import { useConfirm } from '../../../core/ui/useConfirm';
import { textOrFallback } from '../../../core/util/text';
import { SpeakerIdentity } from '../../../minutes/SpeakerIdentity';
import { SpeakerSubjectPicker } from '../../../recording/voiceprint/SpeakerSubjectPicker';
import { VoiceprintRecorder } from '../../../recording/voiceprint/VoiceprintRecorder';
import { SettingsSection } from './SettingsSection';
import { useAccountList } from './useAccountList';

/** What the open dialog records: a new voice, or one more sample of a known one. */
type Recording = 'new voice' | VoiceprintRecord;

/** Voices that the transcription is to recognise. */
export function VoiceprintSettings() {
  const { t } = useTranslation();
  const showToast = useToast();
  const [confirm, confirmDialog] = useConfirm();
  // `voiceprints` is undefined until the first read ends, which keeps the placeholder up. If that
  // read fails it becomes an empty list, so the banner then stands above an empty list and not
  // above the placeholder.
  const { items: voiceprints, failure, reload, change } = useAccountList(api.listVoiceprints);
  const [recording, setRecording] = useState<Recording>();
  // The `feature_id` of the voice whose subject is being saved; it marks that row as busy and
  // holds back a second save.
  const [savingId, setSavingId] = useState<string>();
  // Takes the focus after a deletion. `tabIndex={-1}` on the list lets code focus it without
  // making it a tab stop.
  const list = useRef<HTMLUListElement>(null);

  // Keeps the row's position. A voice whose id isn't in the list is not added.
  const replace = (voiceprint: VoiceprintRecord) =>
    change((all) => all.map((one) => (one.feature_id === voiceprint.feature_id ? voiceprint : one)));

  function reportFailure(failure: unknown) {
    showToast(apiErrorMessage(failure), 'error');
    // Deleted on another device.
    if (isNotFoundError(failure)) reload();
  }

  async function setSubject({ feature_id, subject: before }: VoiceprintRecord, subject: 'self' | 'other') {
    // Picking the subject that a voice has already sends nothing. The check on `savingId` holds
    // for the whole list, so one save runs at a time and a press on another row meanwhile is
    // dropped.
    if (subject === before || savingId) return;
    setSavingId(feature_id);
    try {
      replace(await api.setVoiceprintSubject(feature_id, subject));
      showToast(t('settings.vpSubjectSaved'));
    } catch (failure) {
      reportFailure(failure);
    } finally {
      // Has to run after a failure too, or the check at the top would refuse each later change.
      setSavingId(undefined);
    }
  }

  async function remove({ feature_id }: VoiceprintRecord) {
    const isSure = await confirm({
      title: t('settings.vpDeleteConfirm'),
      confirmLabel: t('common.delete'),
      danger: true,
    });
    if (!isSure) return;
    try {
      await api.deleteVoiceprint(feature_id);
      // Comes after the awaited call: if the service refuses, the row stays and only the error is
      // shown.
      change((all) => all.filter((one) => one.feature_id !== feature_id));
      showToast(t('common.saved'));
      // The button that was pressed goes with its row.
      list.current?.focus({ preventScroll: true });
    } catch (failure) {
      reportFailure(failure);
    }
  }

  function finishRecording(voiceprint: VoiceprintRecord) {
    // Closes the dialog, but `recording` is still this render's value in the lines below, so they
    // can tell what was being recorded.
    setRecording(undefined);
    // A voice with an id that is listed already moves to the front and doesn't appear twice, which
    // would also give two rows the same key. One more sample of a known voice leaves its row where
    // it is.
    if (recording === 'new voice')
      change((all) => [voiceprint, ...all.filter((one) => one.feature_id !== voiceprint.feature_id)]);
    else replace(voiceprint);
    showToast(t(recording === 'new voice' ? 'settings.vpRegistered' : 'settings.vpMerged'));
  }

  return (
    <SettingsSection title={t('settings.voiceprint')}>
      <div className="pv-settings__lead">
        <p className="pv-muted">{t('settings.voiceprintHint')}</p>
        <Button type="button" variant="secondary" onClick={() => setRecording('new voice')}>
          {t('settings.addVoiceprint')}
        </Button>
      </div>
      {failure !== undefined && <ErrorBanner message={apiErrorMessage(failure)} onRetry={reload} />}
      {voiceprints ? (
        <ul ref={list} tabIndex={-1} aria-label={t('settings.voiceprint')}>
          {voiceprints.map((voiceprint) => (
            <VoiceprintRow
              key={voiceprint.feature_id}
              voiceprint={voiceprint}
              saving={savingId === voiceprint.feature_id}
              onSubject={(subject) => void setSubject(voiceprint, subject)}
              onAddSample={() => setRecording(voiceprint)}
              onDelete={() => void remove(voiceprint)}
            />
          ))}
        </ul>
      ) : (
        <Skeleton className="pv-settings__placeholder" />
      )}
      <VoiceprintDialog
        recording={recording}
        onClose={() => setRecording(undefined)}
        onSaved={finishRecording}
      />
      {confirmDialog}
    </SettingsSection>
  );
}

interface VoiceprintRowProps {
  voiceprint: VoiceprintRecord;
  /**
   * Disables the subject picker alone; adding a sample and deleting stay possible.
   */
  saving: boolean;
  onSubject: (subject: 'self' | 'other') => void;
  onAddSample: () => void;
  onDelete: () => void;
}

function VoiceprintRow({ voiceprint, saving, onSubject, onAddSample, onDelete }: VoiceprintRowProps) {
  const { t } = useTranslation();
  const { sample_label, sample_count, quality_score, updated_at, created_at } = voiceprint;
  const changedAt = updated_at || created_at;
  // Parts without a value turn into something falsy and are filtered out, so no separator is left
  // dangling. With no label, 3 samples and a score of 0.876, the line has the count, the score as
  // 0.88 (87.6 rounded to 88, then divided by 100) and the time.
  const details = [
    sample_label,
    sample_count > 0 && t('settings.vpSampleCount', { count: sample_count }),
    quality_score > 0 && t('settings.vpQuality', { score: Math.round(quality_score * 100) / 100 }),
    changedAt && formatMonthDayTime(new Date(changedAt)),
  ].filter(Boolean);
  return (
    <li className="pv-settings__voice">
      <span className="pv-summary-icon">
        <AudioLines size={16} aria-hidden="true" />
      </span>
      <div>
        <p className="pv-settings__voice-name">
          <strong className="pv-truncate">{nameOf(voiceprint, t('settings.vpDefaultLabel'))}</strong>
          <SpeakerIdentity subject={voiceprint.subject} showUnknown />
        </p>
        <p className="pv-settings__detail">{details.join(' · ')}</p>
      </div>
      <IconButton label={t('common.delete')} onClick={onDelete}>
        <Trash2 size={16} aria-hidden="true" />
      </IconButton>
      <div className="pv-settings__voice-actions">
        <SpeakerSubjectPicker subject={voiceprint.subject} onChange={onSubject} disabled={saving} />
        <Button type="button" variant="ghost" size="sm" onClick={onAddSample}>
          <MicVocal size={16} aria-hidden="true" />
          {t('settings.vpAddSample')}
        </Button>
      </div>
    </li>
  );
}

interface VoiceprintDialogProps {
  /** The dialog is open while there is something to record. */
  recording: Recording | undefined;
  onClose: () => void;
  onSaved: (voiceprint: VoiceprintRecord) => void;
}

function VoiceprintDialog({ recording, onClose, onSaved }: VoiceprintDialogProps) {
  const { t } = useTranslation();
  // The only string that `Recording` allows stands for a new voice, so an object is a voice to add
  // to. Without a target the recorder gets no `mergeTarget`.
  const target = typeof recording === 'object' ? recording : undefined;
  return (
    <BottomSheet
      open={recording !== undefined}
      onClose={onClose}
      title={
        target
          ? t('settings.vpMergeTitle', { name: nameOf(target, t('settings.vpDefaultLabel')) })
          : t('settings.addVoiceprint')
      }
    >
      <VoiceprintRecorder mergeTarget={target} onRegistered={onSaved} />
    </BottomSheet>
  );
}

/**
 * Shared by the row and the dialog's title, so that a voice goes by the same name in both.
 */
function nameOf({ display_name }: VoiceprintRecord, fallback: string): string {
  return textOrFallback(display_name, fallback);
}
