// The fields by which an account is entered and secured. Each tells browsers and password managers what it holds.
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { codeDigits, codeLength, isPhoneNumber, phoneDigits, phoneLength } from './digits';
import { DigitsEntry, TextEntry, type FieldProps } from './entries';
import type { CodeSender } from './useVerificationCodes';

export const shortestPassword = 8;
const longestPassword = 72;

export function PhoneField(field: FieldProps) {
  const { t } = useTranslation();
  const { value, error } = field;
  // From here on no further key helps.
  const isTooLong = value.length > phoneLength;
  return (
    <DigitsEntry
      {...field}
      error={error ?? (isTooLong ? t('login.phoneInvalid') : undefined)}
      label={t('login.phone')}
      // A country code is no part of the number yet.
      progress={{ typed: value.startsWith('1') ? value.length : 0, of: phoneLength }}
      read={phoneDigits}
      fault={value !== '' && !isPhoneNumber(value) && t('login.phoneInvalid')}
      type="tel"
      autoComplete="tel"
      placeholder={t('login.phonePlaceholder')}
    />
  );
}

export function CodeField({ secondsToWait, sending, onSend, ...field }: FieldProps & CodeSender) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  const { length } = field.value;

  function send() {
    // At once: a phone shows its keyboard only for what a touch itself does.
    if (onSend()) input.current?.focus();
  }

  return (
    <DigitsEntry
      {...field}
      ref={input}
      label={t('login.code')}
      progress={{ typed: length, of: codeLength }}
      read={codeDigits}
      inputMode="numeric"
      autoComplete="one-time-code"
      placeholder={t('login.codePlaceholder')}
    >
      <button
        type="button"
        className="pv-text-action pv-auth-field__action"
        disabled={sending || secondsToWait > 0}
        onClick={send}
      >
        {secondsToWait > 0 ? t('login.resendIn', { seconds: secondsToWait }) : t('login.sendCode')}
      </button>
      <span className="pv-code-trace" aria-hidden="true">
        {Array.from({ length: codeLength }, (_, index) => (
          <i key={index} className={index < length ? 'is-filled' : ''} />
        ))}
      </span>
    </DigitsEntry>
  );
}

/** What the service said about the code that was given or missing. Each answer is an object of its own. */
export interface InviteHint {
  textKey: 'login.inviteRequired' | 'login.inviteInvalid';
}

interface InviteFieldProps extends FieldProps {
  hint: InviteHint | undefined;
  required: boolean;
}

export function InviteField({ hint, onChange, ...field }: InviteFieldProps) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);

  // The answer is about this field, so that is where the user goes on.
  useEffect(() => {
    if (hint) input.current?.focus();
  }, [hint]);

  return (
    <TextEntry
      {...field}
      ref={input}
      label={t('login.inviteCode')}
      error={hint && t(hint.textKey)}
      autoComplete="off"
      autoCapitalize="characters"
      spellCheck={false}
      placeholder={t('login.inviteCodePlaceholder')}
      onChange={(text) => onChange(text.trim().toUpperCase())}
    />
  );
}

export function EmailField(field: FieldProps) {
  const { t } = useTranslation();
  return (
    <TextEntry
      {...field}
      label={t('login.emailLabel')}
      type="email"
      // Password managers keep the password under it: it is what the user signs in with.
      autoComplete="username"
      placeholder={t('login.emailPlaceholder')}
    />
  );
}

export function UsernameField(field: FieldProps) {
  const { t } = useTranslation();
  return (
    <TextEntry {...field} label={t('login.username')} autoComplete="nickname" minLength={2} maxLength={64} />
  );
}

const passwordLabels = {
  current: 'login.password',
  /** Asked for again, of somebody who is signed in. */
  confirmed: 'settings.currentPassword',
  first: 'login.password',
  new: 'login.newPassword',
} as const;

export function PasswordField({ kind, ...field }: FieldProps & { kind: keyof typeof passwordLabels }) {
  const { t } = useTranslation();
  const isNew = kind === 'first' || kind === 'new';
  return (
    <TextEntry
      {...field}
      minLength={isNew ? shortestPassword : undefined}
      // The browser's own limit would cut a pasted password off without a word, and nobody could sign in with it.
      fault={isNew && field.value.length > longestPassword && t('login.passwordTooLong')}
      label={t(passwordLabels[kind])}
      type="password"
      autoComplete={isNew ? 'new-password' : 'current-password'}
      placeholder={kind === 'confirmed' ? undefined : t('login.passwordPlaceholder')}
    />
  );
}
