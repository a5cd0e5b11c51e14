// The fields by which an account is entered and secured. Each tells browsers and password managers what it holds.
import { useEffect, useId, useRef, useState, type ComponentProps, type RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { AuthField, errorAttributes } from './AuthField';
import { codeDigits, codeLength, isPhoneNumber, phoneDigits, phoneLength } from './digits';
import type { CodeSender } from './useVerificationCodes';

export const shortestPassword = 8;
const longestPassword = 72;

export interface FieldProps {
  value: string;
  onChange: (value: string) => void;
  autoFocus?: boolean;
  /** What the service found wrong with it. */
  error?: string;
}

export function PhoneField({ error, ...field }: FieldProps) {
  const { t } = useTranslation();
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const isComplete = isPhoneNumber(field.value);
  // A country code is no part of the number yet.
  const length = field.value.startsWith('1') ? field.value.length : 0;

  useFault(input, field.value !== '' && !isComplete && t('login.phoneInvalid'));

  return (
    <AuthField
      id={id}
      label={t('login.phone')}
      counter={`${String(length).padStart(2, '0')} / ${phoneLength}`}
      fill={length / phoneLength}
      complete={isComplete}
      error={error}
    >
      <DigitsInput
        {...field}
        {...errorAttributes(id, error)}
        ref={input}
        id={id}
        type="tel"
        autoComplete="tel"
        placeholder={t('login.phonePlaceholder')}
        data-digits={phoneLength}
        read={phoneDigits}
      />
    </AuthField>
  );
}

export function CodeField({ secondsToWait, sending, onSend, error, ...field }: FieldProps & CodeSender) {
  const { t } = useTranslation();
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const { length } = field.value;

  function send() {
    // At once: a phone shows its keyboard only for what a touch itself does.
    if (onSend()) input.current?.focus();
  }

  return (
    <AuthField
      id={id}
      label={t('login.code')}
      counter={`${length} / ${codeLength}`}
      fill={length / codeLength}
      complete={length === codeLength}
      error={error}
    >
      <DigitsInput
        {...field}
        {...errorAttributes(id, error)}
        ref={input}
        id={id}
        inputMode="numeric"
        autoComplete="one-time-code"
        placeholder={t('login.codePlaceholder')}
        data-digits={codeLength}
        read={codeDigits}
      />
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
    </AuthField>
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

export function InviteField({ value, onChange, hint, required }: InviteFieldProps) {
  const { t } = useTranslation();
  const id = useId();
  const input = useRef<HTMLInputElement>(null);

  // The answer is about this field, so that is where the user goes on.
  useEffect(() => {
    if (hint) input.current?.focus();
  }, [hint]);

  const error = hint && t(hint.textKey);
  return (
    <AuthField id={id} label={t('login.inviteCode')} error={error}>
      <input
        {...errorAttributes(id, error)}
        ref={input}
        id={id}
        required={required}
        autoComplete="off"
        autoCapitalize="characters"
        spellCheck={false}
        placeholder={t('login.inviteCodePlaceholder')}
        value={value}
        onChange={(event) => onChange(event.target.value.trim().toUpperCase())}
      />
    </AuthField>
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

type InputProps = FieldProps & Omit<ComponentProps<'input'>, keyof FieldProps>;

interface TextEntryProps extends InputProps {
  label: string;
  fault?: string | false;
}

function TextEntry({ label, fault = false, error, onChange, ...attributes }: TextEntryProps) {
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  useFault(input, fault);
  return (
    <AuthField id={id} label={label} error={error}>
      <input
        {...attributes}
        {...errorAttributes(id, error)}
        ref={input}
        id={id}
        required
        onChange={(event) => onChange(event.target.value)}
      />
    </AuthField>
  );
}

/** The browser shows it beside the field, and keeps the form from being sent. */
function useFault(input: RefObject<HTMLInputElement | null>, fault: string | false): void {
  useEffect(() => input.current!.setCustomValidity(fault || ''), [input, fault]);
}

/** Keeps what `read` finds in the text. The text of an input method stays as it is until its word is finished. */
function DigitsInput({
  read,
  value,
  onChange,
  ...attributes
}: InputProps & { read: (text: string) => string }) {
  const [composing, setComposing] = useState<string>();

  function finish(text: string) {
    setComposing(undefined);
    onChange(read(text));
  }

  return (
    <input
      {...attributes}
      required
      value={composing ?? value}
      onChange={({ target, nativeEvent }) => {
        if ((nativeEvent as InputEvent).isComposing) setComposing(target.value);
        else finish(target.value);
      }}
      onCompositionEnd={(event) => finish(event.currentTarget.value)}
    />
  );
}
