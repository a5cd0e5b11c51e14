import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EmailCodePurpose } from '../../api/accounts';
import { apiErrorBody } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { useToast } from '../../core/ui/toast';
import { useCountdown } from '../../core/ui/useCountdown';
import { isPhoneNumber } from './digits';
import { signInFailureText } from './signInFailure';

/** Where the service doesn't say how long to wait for another code. */
const defaultCooldownSeconds = 60;

/** What a code field needs to have a code sent. */
export interface CodeSender {
  sending: boolean;
  /** Until another code can be asked for; 0 when it can. */
  secondsToWait: number;
  /** Answers whether there is an address to send a code to; if not, the user is told. */
  onSend: () => boolean;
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
      startWait(retryAfterSeconds(failure));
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
        const isAddress = isPhoneNumber(phone);
        if (isAddress) void request(() => api.sendSMSCode(phone), startSmsWait);
        else showToast(t(phone ? 'login.phoneInvalid' : 'login.phoneRequired'), 'error');
        return isAddress;
      },
    }),
    byEmail: (email, purpose) => ({
      sending,
      secondsToWait: emailSeconds,
      onSend() {
        if (email) void request(() => sendByEmail(email, purpose), startEmailWait);
        else showToast(t('login.emailRequired'), 'error');
        return email !== '';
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

/** Another tab, or this page before a reload, may have had a code sent just now: the service says how long to wait. */
function retryAfterSeconds(failure: unknown): number {
  const metadata = apiErrorBody(failure)?.metadata as Record<string, unknown> | undefined;
  return Number(metadata?.retry_after_seconds) || 0;
}
