// Teaches the service a voice: the user reads a few sentences aloud.
import { AudioLines } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { VoiceprintRecord } from '../../api/records/voiceprint';
import { apiErrorMessage } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { Button } from '../../core/ui/Button';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { TextField } from '../../core/ui/TextField';
import { randomId } from '../../core/util/random';
import { microphoneAdvice } from '../permissions/recordingPermissions';
import { SpeakerSubjectPicker } from './SpeakerSubjectPicker';
import './voiceprint.css';
import { captureVoiceSample, type VoiceCapture, type VoiceSample } from './voiceSample';

/**
 * Holds back saving, not stopping: a shorter sample is still shown, with a note that it is too
 * short.
 */
const leastSeconds = 5;
/**
 * At this length the recording is stopped as if by the button, and the sample is kept.
 */
const mostSeconds = 30;
const longestName = 60;
const levelBars = 24;

interface VoiceprintRecorderProps {
  defaultDisplayName?: string;
  /** Only the voice of the new user himself: no further questions. */
  onboarding?: boolean;
  /** The voice that gets one more sample. */
  mergeTarget?: VoiceprintRecord;
  /** Whether there is a sample, or will be, that closing the view would cost. */
  onBegun?: (isBegun: boolean) => void;
  /**
   * Gets the service's answer. The view stays on the saved sample afterwards, so the parent
   * decides what comes next.
   */
  onRegistered: (voiceprint: VoiceprintRecord) => void;
}

/**
 * Goes from idle through starting and recording to recorded; a failed start and `redo` lead back
 * to idle. Sample and key exist in the last phase alone, so nothing can be saved without them.
 */
type Phase =
  | { name: 'idle' }
  | { name: 'starting' }
  | { name: 'recording'; elapsed: number }
  /** Saved again after a lost answer, a sample keeps its key: it is one voice. */
  | { name: 'recorded'; sample: VoiceSample; key: string };

/**
 * In onboarding no fields are shown, so the default name, an empty label and 'self' are sent. A
 * blank `defaultDisplayName` then leaves the save button disabled, unless there is a
 * `mergeTarget`.
 */
export function VoiceprintRecorder({
  defaultDisplayName = '',
  onboarding = false,
  mergeTarget,
  onBegun,
  onRegistered,
}: VoiceprintRecorderProps) {
  const { t } = useTranslation();
  const [phase, setPhase] = useState<Phase>({ name: 'idle' });
  const [level, setLevel] = useState(0);
  const [displayName, setDisplayName] = useState(defaultDisplayName);
  const [sampleLabel, setSampleLabel] = useState('');
  const [subject, setSubject] = useState<'self' | 'other'>('self');
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState<string>();
  // Set while the microphone is open for a recording. The clock, `stop` and the cleanup all read
  // it from here, without a render in between.
  const capture = useRef<VoiceCapture>(undefined);
  /** A microphone that opens for a view that has gone, or for an earlier press, is closed at once. */
  const start = useRef(0);

  useEffect(
    () => () => {
      // Raising the number deals with a microphone that is still opening; the cancel below deals
      // with one that is already open.
      start.current += 1;
      capture.current?.cancel();
    },
    [],
  );

  async function record(): Promise<void> {
    // The first press gets 1. If the view goes while the microphone opens, the number becomes 2,
    // and the capture that arrives for 1 is cancelled instead of shown.
    const own = ++start.current;
    setError(undefined);
    setPhase({ name: 'starting' });
    try {
      const opened = await captureVoiceSample(setLevel);
      if (start.current !== own) return opened.cancel();
      capture.current = opened;
      setPhase({ name: 'recording', elapsed: 0 });
    } catch (failure) {
      // A failure that comes too late is dropped, so it can't put an old error over a newer
      // attempt.
      if (start.current !== own) return;
      setError(microphoneAdvice(failure) ?? apiErrorMessage(failure));
      setPhase({ name: 'idle' });
    }
  }

  // Called by the button and by the time limit. Clearing the ref makes a second call do nothing,
  // and keeps the cleanup from cancelling a capture that has ended.
  function stop(): void {
    const sample = capture.current?.stop();
    capture.current = undefined;
    if (sample) setPhase({ name: 'recorded', sample, key: randomId() });
  }

  // The effect below depends on this boolean, not on `phase`: that is a new object with every
  // second shown, and would start the time limit over each time.
  const isRecording = phase.name === 'recording';
  // Lets the timer call the latest `stop` without making it a dependency of the effect.
  const stopInTime = useEffectEvent(stop);
  useEffect(() => {
    if (!isRecording) return;
    const limit = setTimeout(() => stopInTime(), mostSeconds * 1000);
    // Whoever stops at five seconds shall have five seconds.
    const clock = setInterval(() => {
      const elapsed = Math.floor(capture.current?.seconds ?? 0);
      // Asked five times a second, but the same object comes back while the second is unchanged,
      // which spares a render. The check of the name keeps a late tick from bringing back a
      // recording that has ended.
      setPhase((last) =>
        last.name === 'recording' && last.elapsed !== elapsed ? { ...last, elapsed } : last,
      );
    }, 200);
    return () => {
      clearTimeout(limit);
      clearInterval(clock);
    };
  }, [isRecording]);

  // True from the press on, while the microphone is still opening.
  const isBegun = phase.name !== 'idle';
  // `void` keeps whatever the callback returns from being taken for a cleanup. A parent that
  // passes a new function with each render is told again each time.
  useEffect(() => void onBegun?.(isBegun), [onBegun, isBegun]);

  // The pressed button makes way for others: the keyboard goes on from here.
  const view = useRef<HTMLDivElement>(null);
  // Starts with the first phase, so opening the view doesn't take the focus. Later it moves only
  // when the phase has changed and nothing inside the view has it.
  const shownPhase = useRef(phase.name);
  useEffect(() => {
    if (shownPhase.current !== phase.name && !view.current?.contains(document.activeElement))
      view.current?.focus({ preventScroll: true });
    shownPhase.current = phase.name;
  }, [phase.name]);

  const name = displayName.trim();
  // After a failure the phase is untouched: the sample is still there, and pressing again sends it
  // with the same key. A merge sends the id of the existing voice in place of name and subject.
  async function save({ sample, key }: Extract<Phase, { name: 'recorded' }>): Promise<void> {
    setSaving(true);
    setError(undefined);
    try {
      const { pcm, sample_rate } = sample;
      const common = { pcm, sample_rate, sample_label: sampleLabel.trim(), idempotency_key: key };
      onRegistered(
        await api.registerVoiceprint(
          mergeTarget
            ? { ...common, merge_into_feature_id: mergeTarget.feature_id }
            : { ...common, display_name: name, subject },
        ),
      );
    } catch (failure) {
      setError(apiErrorMessage(failure));
    } finally {
      setSaving(false);
    }
  }

  // Drops the sample together with its key, but keeps name, label and subject for the next try.
  // The level is reset, or the bars would start at the last height.
  function redo(): void {
    setPhase({ name: 'idle' });
    setLevel(0);
    setError(undefined);
  }

  // The `tabIndex` of -1 lets the effect above focus the view without making it a stop for the Tab
  // key. Saving needs five seconds of sound and, unless it is a merge, a name that isn't just
  // spaces.
  return (
    <div ref={view} tabIndex={-1} className="pv-voiceprint">
      <p className="pv-muted">{t('settings.vpInstruction', { min: leastSeconds, max: mostSeconds })}</p>
      <blockquote className="pv-voiceprint__passage">{t('settings.vpPassage')}</blockquote>
      {error && <ErrorBanner message={error} />}
      {(phase.name === 'idle' || phase.name === 'starting') && (
        <Button
          type="button"
          className="pv-voiceprint__wide"
          loading={phase.name === 'starting'}
          onClick={() => void record()}
        >
          <AudioLines size={18} aria-hidden="true" />
          {t('settings.vpStart')}
        </Button>
      )}
      {phase.name === 'recording' && (
        <div className="pv-voiceprint__recording">
          <LevelBars level={level} />
          <span className="pv-clock">{String(phase.elapsed).padStart(2, '0')}s</span>
          <Button type="button" variant="danger" onClick={stop}>
            {t('settings.vpStop')}
          </Button>
        </div>
      )}
      {phase.name === 'recorded' && (
        <>
          <RecordedNote seconds={phase.sample.duration_sec} />
          {!onboarding && (
            <>
              {!mergeTarget && (
                <TextField
                  aria-label={t('settings.vpNamePlaceholder')}
                  placeholder={t('settings.vpNamePlaceholder')}
                  maxLength={longestName}
                  value={displayName}
                  onChange={(event) => setDisplayName(event.target.value)}
                />
              )}
              <TextField
                aria-label={t('settings.vpSampleLabelPlaceholder')}
                placeholder={t('settings.vpSampleLabelPlaceholder')}
                maxLength={longestName}
                value={sampleLabel}
                onChange={(event) => setSampleLabel(event.target.value)}
              />
              {!mergeTarget && (
                <div className="pv-voiceprint__subject">
                  <p className="pv-label">{t('settings.vpSubjectLabel')}</p>
                  <SpeakerSubjectPicker subject={subject} onChange={setSubject} disabled={saving} />
                </div>
              )}
            </>
          )}
          <div className="pv-voiceprint__buttons">
            <Button type="button" variant="secondary" disabled={saving} onClick={redo}>
              {t('settings.vpRedo')}
            </Button>
            <Button
              type="button"
              loading={saving}
              disabled={phase.sample.duration_sec < leastSeconds || (!mergeTarget && !name)}
              onClick={() => void save(phase)}
            >
              {mergeTarget
                ? t('settings.vpAddSample')
                : t(onboarding ? 'onboard.voiceprintSave' : 'common.save')}
            </Button>
          </div>
        </>
      )}
    </div>
  );
}

/**
 * Draws one level as a row of uneven bars. The pattern depends on the bar's index alone, so the
 * bars rise and fall together and don't jump about between renders.
 */
function LevelBars({ level }: { level: number }) {
  return (
    <span className="pv-voiceprint__level" aria-hidden="true">
      {Array.from({ length: levelBars }, (_, bar) => {
        // The bracket lies between 0.5 and 1.5. At level 0.05 bar 0 gets 0.05 * 800 * 0.5 = 20
        // percent and bar 1 about 60. Silence still shows 12 percent, and from level 0.25 on every
        // bar is full.
        const height = level * 800 * (0.5 + Math.abs(Math.sin(1.7 * bar)));
        return <i key={bar} style={{ height: `${Math.min(100, Math.max(12, height))}%` }} />;
      })}
    </span>
  );
}

function RecordedNote({ seconds }: { seconds: number }) {
  const { t } = useTranslation();
  // A short sample is rounded down: 4.7 seconds shows as 4, since a 5 would contradict the note
  // beside it. From five seconds on it is rounded to the nearest, so 12.6 shows as 13.
  const isTooShort = seconds < leastSeconds;
  return (
    <p className="pv-voiceprint__note" role="status">
      <AudioLines size={18} aria-hidden="true" />
      {t('settings.vpRecorded', { s: isTooShort ? Math.floor(seconds) : Math.round(seconds) })}
      {isTooShort && (
        <strong className="pv-voiceprint__short">{t('settings.vpTooShort', { min: leastSeconds })}</strong>
      )}
    </p>
  );
}
