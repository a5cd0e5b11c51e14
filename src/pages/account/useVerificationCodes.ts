import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EmailCodePurpose } from '../../api/accounts';
import { api } from '../../core/http/api';
import { useToast } from '../../core/ui/toast';
import { useCountdown } from '../../core/ui/useCountdown';
import { signInFailureText } from './signInFailure';

/** Where the service doesn't say how long to wait for another code. */
const defaultCooldownSeconds = 60;

/** What a code field needs to have a code sent. */
export interface CodeSender {
  sending: boolean;
  /** Until another code can be asked for; 0 when it can. */
  secondsToWait: number;
  onSend: () => void;
}

interface VerificationCodes {
  bySms(phone: string): CodeSender;
  byEmail(email: string, purpose: EmailCodePurpose): CodeSender;
  /** Names the last code that went to this address for this purpose; empty when none did. */
  verificationId(email: string, purpose: EmailCodePurpose): string;
}

/** Codes by SMS and by e-mail. Each has a waiting time of its own, which runs on while another form is shown. */
export function useVerificationCodes(onRequest: () => void): VerificationCodes {
  const { t } = useTranslation();
  const showToast = useToast();
  const [sending, setSending] = useState(false);
  const [smsSeconds, startSmsWait] = useCountdown();
  const [emailSeconds, startEmailWait] = useCountdown();
  const [verificationIds, setVerificationIds] = useState<Record<string, string>>({});
  // With the address in it: an answer that comes after the address was changed belongs to the old one.
  const idKey = (email: string, purpose: EmailCodePurpose) => `${purpose} ${email}`;

  async function request(
    send: () => Promise<{ cooldown_seconds: number }>,
    startWait: (seconds: number) => void,
  ) {
    onRequest();
    setSending(true);
    try {
      const { cooldown_seconds: seconds } = await send();
      startWait(seconds || defaultCooldownSeconds);
      showToast(t('login.codeSent'));
    } catch (failure) {
      showToast(signInFailureText(failure, t), 'error');
    } finally {
      setSending(false);
    }
  }

  return {
    bySms: (phone) => ({
      sending,
      secondsToWait: smsSeconds,
      onSend() {
        if (phone) void request(() => api.sendSMSCode(phone), startSmsWait);
        else showToast(t('login.phoneRequired'), 'error');
      },
    }),
    byEmail: (email, purpose) => ({
      sending,
      secondsToWait: emailSeconds,
      onSend() {
        if (email) void request(() => sendByEmail(email, purpose), startEmailWait);
        else showToast(t('login.emailRequired'), 'error');
      },
    }),
    verificationId: (email, purpose) => verificationIds[idKey(email, purpose)] ?? '',
  };

  async function sendByEmail(email: string, purpose: EmailCodePurpose) {
    const session = await api.sendEmailCode(email, purpose);
    setVerificationIds((ids) => ({ ...ids, [idKey(email, purpose)]: session.verification_id }));
    return session;
  }
}
