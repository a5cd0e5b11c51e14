// The first steps of a new account: what to call its owner, and how he sounds.
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { UserRecord } from '../../api/records/account';
import { useAuthStore } from '../../core/auth/authStore';
import { isImpersonating } from '../../core/session/impersonation';
import { BottomSheet } from '../../core/ui/BottomSheet';
import { useRecorderActivity } from '../shell/useRecorderActivity';
import { NameStep } from './NameStep';
import {
  firstStep,
  isOnboardingOver,
  isRecentAccount,
  rememberOnboardingEnd,
  type OnboardingEnd,
  type OnboardingStep,
} from './rules';
import { useHasVoice } from './useHasVoice';
import { VoiceprintStep } from './VoiceprintStep';
import './onboarding.css';

export function OnboardingDialog() {
  const user = useAuthStore((state) => state.user);
  // An administrator who looks at the account must not lend it his voice.
  if (!user || isImpersonating()) return null;
  return <FirstSteps key={user.id} user={user} />;
}

function FirstSteps({ user }: { user: UserRecord }) {
  const { t } = useTranslation();
  const [step, setStep] = useState<OnboardingStep>(() => firstStep(user) ?? 'name');
  const [closed, setClosed] = useState(false);
  /** Something was typed or recorded: a press beside the sheet must not cost it. */
  const [isBegun, setBegun] = useState(false);
  // On a slow line the dialog can come after the first recording has begun. Nothing may cover that, nor its stop button.
  const { recording } = useRecorderActivity();
  // Opened to record a conference talk, for which people wait: the steps have a button that records, too.
  const isForTalk = useSearchParams()[0].has('conference');
  const isDue = !closed && firstStep(user) !== undefined && !isOnboardingOver(user.id);
  const isRecent = isRecentAccount(user.created_at);
  const hasVoice = useHasVoice(isDue && isRecent);
  const asksForVoice = isRecent && !hasVoice;
  const isWaiting = recording || isForTalk || (step === 'voiceprint' && hasVoice !== false);
  const open = isDue && !isWaiting;

  function end(how: OnboardingEnd) {
    rememberOnboardingEnd(user.id, how);
    setClosed(true);
  }
  const dismiss = () => end('dismissed');
  const complete = () => end('completed');
  const goOn = () => {
    setStep('voiceprint');
    setBegun(false);
  };

  return (
    <BottomSheet
      open={open}
      onClose={() => !isBegun && dismiss()}
      title={t(step === 'name' ? 'onboard.title' : 'onboard.voiceprintTitle')}
    >
      <div className="pv-onboarding">
        {asksForVoice && <Progress step={step} />}
        {step === 'name' ? (
          <NameStep
            user={user}
            isLast={!asksForVoice}
            onBegun={setBegun}
            onSaved={asksForVoice ? goOn : complete}
            onSkip={asksForVoice ? goOn : dismiss}
          />
        ) : (
          <VoiceprintStep
            username={user.username}
            onBegun={setBegun}
            onRegistered={complete}
            onLater={dismiss}
          />
        )}
      </div>
    </BottomSheet>
  );
}

function Progress({ step }: { step: OnboardingStep }) {
  const { t } = useTranslation();
  const current = step === 'name' ? 1 : 2;
  return (
    <div
      className="pv-onboarding__progress"
      role="progressbar"
      aria-valuemin={1}
      aria-valuemax={2}
      aria-valuenow={current}
      aria-label={t('onboard.progress', { current })}
    >
      <i className={current === 1 ? 'is-current' : 'is-done'} />
      <i className={current === 2 ? 'is-current' : ''} />
    </div>
  );
}
