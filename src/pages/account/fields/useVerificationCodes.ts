import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EmailCodePurpose } from '../../../api/accounts';
import {
  apiErrorBody,
  apiErrorCode,
  apiErrorMessage,
  isRateLimitedError,
} from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { useToast } from '../../../core/ui/toast';
import { readStored, writeStored } from '../../../core/util/storage';
import { isPhoneNumber } from './digits';
import { useCodeWait } from './useCodeWait';

/** Where the service doesn't say how long to wait for another code. */
const defaultCooldownSeconds = 60;

const addressFaults = ['PHONE_INVALID', 'EMAIL_INVALID'];

/** What a code field needs to have a code sent. */
export interface CodeSender {
  sending: boolean;
  /** Until another code can be asked for; 0 when it can. */
  secondsToWait: number;
  /** Answers whether there is an address to send a code to; if not, the user is told. */
  onSend: () => boolean;
}

export interface VerificationCodes {
  bySms(phone: string): CodeSender;
  byEmail(email: string, purpose: EmailCodePurpose): CodeSender;
  /** Names the last code that went to this address for this purpose; empty when none did. */
  verificationId(email: string, purpose: EmailCodePurpose): string;
}

interface Options {
  /** A code is asked for. */
  onRequest: () => void;
  /** Why none was sent, in words, and at which field the user finds the cause. */
  onFailure: (message: string, field: 'address' | 'code') => void;
  /** For a dialog that adds an address to the account: it may be closed and opened again meanwhile. */
  binding?: boolean;
}

/** Codes by SMS and by e-mail. Each has a waiting time of its own, which runs on while another form is shown. */
export function useVerificationCodes({ onRequest, onFailure, binding = false }: Options): VerificationCodes {
  const { t } = useTranslation();
  const showToast = useToast();
  const [sending, setSending] = useState(false);
  const [smsSeconds, startSmsWait] = useCodeWait(binding ? 'bind-phone' : undefined);
  const [emailSeconds, startEmailWait] = useCodeWait(binding ? 'bind-email' : undefined);
  const [verificationIds, setVerificationIds] = useState<Record<string, string>>({});
  // With the address in it: an answer that comes after the address was changed belongs to the old one.
  const idKey = (email: string, purpose: EmailCodePurpose) => `parlevo.email_code.${purpose} ${email}`;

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
      if (isRateLimitedError(failure)) startWait(retryAfterSeconds(failure) || defaultCooldownSeconds);
      const isAddressWrong = addressFaults.includes(apiErrorCode(failure));
      onFailure(apiErrorMessage(failure), isAddressWrong ? 'address' : 'code');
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
        else onFailure(t(phone ? 'login.phoneInvalid' : 'login.phoneRequired'), 'address');
        return isAddress;
      },
    }),
    byEmail: (email, purpose) => ({
      sending,
      secondsToWait: emailSeconds,
      onSend() {
        if (email) void request(() => sendByEmail(email, purpose), startEmailWait);
        else onFailure(t('login.emailRequired'), 'address');
        return email !== '';
      },
    }),
    verificationId(email, purpose) {
      const key = idKey(email, purpose);
      return verificationIds[key] ?? readStored(key, 'tab') ?? '';
    },
  };

  async function sendByEmail(email: string, purpose: EmailCodePurpose) {
    const session = await api.sendEmailCode(email, purpose);
    // Who looks for the code in another app may come back to a page that had to load again.
    writeStored(idKey(email, purpose), session.verification_id, 'tab');
    setVerificationIds((ids) => ({ ...ids, [idKey(email, purpose)]: session.verification_id }));
    return session;
  }
}

/** Another tab, or this page before a reload, may have had a code sent just now: the service says how long to wait. */
function retryAfterSeconds(failure: unknown): number {
  const metadata = apiErrorBody(failure)?.metadata as Record<string, unknown> | undefined;
  return Number(metadata?.retry_after_seconds) || 0;
}
