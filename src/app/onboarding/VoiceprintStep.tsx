/*
 * Explains why a voice sample is wanted and hosts the recorder that takes it. The recorder reports
 * through `onBegun` that there is something to lose, and through `finish` that the voice is
 * registered. The button below leaves without registering.
 */
import { AudioLines } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../core/ui/Button';
import { useToast } from '../../core/ui/toast';
import { textOrFallback } from '../../core/util/text';
import { VoiceprintRecorder } from '../../recording/voiceprint/VoiceprintRecorder';

interface VoiceprintStepProps {
  username: string;
  onBegun: (isBegun: boolean) => void;
  onRegistered: () => void;
  onLater: () => void;
}

/** From then on the transcripts know which of the voices is the user's. */
export function VoiceprintStep({ username, onBegun, onRegistered, onLater }: VoiceprintStepProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  // Its div has `tabIndex={-1}`, so the effect below can focus it while the Tab key passes it by.
  const step = useRef<HTMLDivElement>(null);

  // The button that led here has gone, and the focus with it.
  useEffect(() => step.current?.focus({ preventScroll: true }), []);

  // The toast comes first because `onRegistered` lets the caller close the dialog around this
  // step.
  function finish() {
    showToast(t('settings.vpRegistered'));
    onRegistered();
  }

  return (
    <div ref={step} tabIndex={-1} className="pv-onboarding__step">
      <div className="pv-card-soft pv-onboarding__why">
        <p>{t('onboard.voiceprintLead')}</p>
        <p className="pv-muted">{t('onboard.voiceprintPrivacy')}</p>
      </div>
      <VoiceprintRecorder
        onboarding
        defaultDisplayName={textOrFallback(username, t('settings.vpDefaultLabel'))}
        onBegun={onBegun}
        onRegistered={finish}
      />
      <Button type="button" variant="ghost" onClick={onLater}>
        <AudioLines size={16} aria-hidden="true" />
        {t('onboard.voiceprintLater')}
      </Button>
    </div>
  );
}
