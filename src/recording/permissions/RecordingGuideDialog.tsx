/*
 * Shows what the client may record on this platform, one row for each permission, and lets the
 * user grant what is missing. The state and the requests come from the `guide` that is passed in;
 * the dialog keeps none of its own, and a row changes when the guide's snapshot does. With a
 * `continueLabel` the main button leads through `goOn`, which asks for the microphone where the
 * source needs it and then completes the guide. Without one, the button closes the sheet.
 */
import { Bell, Check, Lock, Mic, Monitor, Volume2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { BottomSheet } from '../../core/ui/BottomSheet';
import { Button } from '../../core/ui/Button';
import type { RecordingSource } from '../audio/sources';
import { SpokenLanguages } from '../dictation/SpokenLanguages';
import type { PermissionState } from './permissionSnapshot';
import './recordingGuide.css';
import type { RecordingGuide } from './useRecordingGuide';

interface RecordingGuideDialogProps {
  /**
   * Holds the snapshot, the busy state and the requests; `close` leaves the guide, `complete` goes
   * on with the recording.
   */
  guide: RecordingGuide;
  /** Names the button that goes on with what the user wanted; without it the guide only informs. */
  continueLabel?: string;
  /** What is going to be recorded. */
  source?: RecordingSource;
}

export function RecordingGuideDialog({
  guide,
  continueLabel,
  source = 'microphone',
}: RecordingGuideDialogProps) {
  const { t } = useTranslation();
  const { open, busy, snapshot, close, complete } = guide;
  // Until the snapshot is there, the sheet looks as on the web. The rows for Android and the
  // desktop need a platform that only a snapshot can bring, which is why they may use `snapshot!`.
  const platform = snapshot?.platform ?? 'web';
  const microphone = snapshot?.microphone ?? 'unknown';

  // Completes at once when nothing has to be asked, and otherwise after the microphone is granted.
  // After a refusal the sheet stays open, and the row and the text below it tell why.
  async function goOn() {
    // What the computer plays can be recorded without a microphone.
    if (source === 'system' || microphone === 'granted') {
      complete();
      return;
    }
    // The state is taken from the answer: `microphone` still holds what it was when this was
    // rendered.
    const { microphone: state } = await guide.requestMicrophone();
    // The computer's sound is only shared right after a press, and the question may have taken long: then another one is needed.
    const isPressOver = source === 'mixed' && navigator.userActivation?.isActive === false;
    // For a mixed recording with a press that is over, the sheet stays. At the next press the
    // microphone is already granted, so `complete` runs before any wait, while that press still
    // counts. A browser without `userActivation` is taken to be in time.
    if (state === 'granted' && !isPressOver) complete();
  }

  // The result isn't needed here, since the row reads its state from the snapshot.
  const allow = (request: () => Promise<unknown>): RowAction => ({
    label: t('record.guide.allow'),
    onClick: () => void request(),
  });
  // A microphone blocked on the web comes before a missing one. On the other platforms a refusal
  // brings the button to the system's settings further down instead. When neither holds, this is
  // false and nothing is shown.
  const trouble =
    microphone === 'denied' && platform === 'web'
      ? 'record.guide.microphoneBlocked'
      : !guide.hasMicrophone && 'record.guide.microphoneMissing';
  // The last row informs about recording in the background. On the web it is given as
  // 'unsupported' and has no action, so it shows neither a check mark nor a button; elsewhere it
  // appears as allowed.
  const BackgroundGlyph = platform === 'web' ? Monitor : Lock;
  return (
    <BottomSheet open={open} onClose={close} title={t('record.guide.title')}>
      <div className="pv-guide">
        <p className="pv-guide__intro">{t(`record.guide.${platform}.intro`)}</p>
        <SpokenLanguages className="pv-guide__intro" />
        <ul className="pv-guide__rows">
          <GuideRow
            glyph={<Mic size={18} aria-hidden="true" />}
            title={t('record.guide.microphoneTitle')}
            description={t('record.guide.microphoneDescription')}
            state={microphone}
            action={allow(guide.requestMicrophone)}
            disabled={busy}
          />
          {platform === 'android' && (
            <GuideRow
              glyph={<Bell size={18} aria-hidden="true" />}
              title={t('record.guide.notificationTitle')}
              description={t('record.guide.notificationDescription')}
              state={snapshot!.notifications}
              action={allow(guide.requestNotifications)}
              disabled={busy}
            />
          )}
          {platform === 'desktop' && (
            <GuideRow
              glyph={<Volume2 size={18} aria-hidden="true" />}
              title={t('record.guide.systemAudioTitle')}
              description={t('record.guide.systemAudioDescription')}
              state={snapshot!.systemAudio}
              action={
                snapshot!.systemAudio === 'denied'
                  ? {
                      label: t('record.permission.openSettings'),
                      // The computer's sound has no request of its own in this guide, so the row
                      // offers the settings after a refusal. In the state 'prompt' it has no
                      // button.
                      onClick: () => void guide.openSettings('system-audio'),
                    }
                  : undefined
              }
              disabled={busy}
            />
          )}
          <GuideRow
            glyph={<BackgroundGlyph size={18} aria-hidden="true" />}
            title={t(`record.guide.${platform}.backgroundTitle`)}
            description={t(`record.guide.${platform}.backgroundDescription`)}
            state={platform === 'web' ? 'unsupported' : 'granted'}
            disabled={busy}
          />
        </ul>
        {microphone === 'denied' && platform !== 'web' && (
          <button
            type="button"
            className="pv-text-action"
            onClick={() => void guide.openSettings('microphone')}
          >
            {t('record.permission.openSettings')}
          </button>
        )}
        {trouble && (
          <p className="pv-guide__trouble" role="alert">
            {t(trouble)}
          </p>
        )}
        <p className="pv-guide__privacy">{t('record.guide.privacy')}</p>
        <div className="pv-guide__buttons">
          <Button variant="secondary" disabled={busy} onClick={close}>
            {t('record.guide.later')}
          </Button>
          {continueLabel ? (
            // Who has pressed to record wants this one. The keyboard would begin with "Later".
            <Button autoFocus loading={busy} onClick={() => void goOn()}>
              {continueLabel}
            </Button>
          ) : (
            <Button disabled={busy} onClick={close}>
              {t('record.guide.done')}
            </Button>
          )}
        </div>
      </div>
    </BottomSheet>
  );
}

/**
 * What a row offers while its permission isn't granted.
 */
interface RowAction {
  label: string;
  onClick: () => void;
}

interface GuideRowProps {
  glyph: ReactNode;
  title: string;
  description: string;
  state: PermissionState;
  /**
   * Without it, a row that isn't granted shows its text alone.
   */
  action?: RowAction;
  /**
   * Set while a request is running, so that a second press doesn't start another.
   */
  disabled: boolean;
}

/**
 * Granted shows the check mark, even when an action is given; any other state shows the action, if
 * there is one. The row doesn't tell 'denied' from 'prompt' itself: whoever renders it chooses the
 * fitting action.
 */
function GuideRow({ glyph, title, description, state, action, disabled }: GuideRowProps) {
  const { t } = useTranslation();
  return (
    <li className="pv-guide__row">
      <span className="pv-guide__glyph">{glyph}</span>
      <span className="pv-guide__text">
        <strong>{title}</strong>
        <span>{description}</span>
      </span>
      {state === 'granted' ? (
        <span className="pv-guide__allowed">
          <Check size={15} aria-hidden="true" />
          {t('record.guide.allowed')}
        </span>
      ) : (
        action && (
          <button
            type="button"
            className="pv-text-action"
            // Really disabled, it would lose the keyboard's focus while the browser asks.
            aria-disabled={disabled}
            onClick={disabled ? undefined : action.onClick}
          >
            {action.label}
          </button>
        )
      )}
    </li>
  );
}
