/*
 * Adds a phone number or an email address to the account, in a sheet that is open while a kind of
 * contact is given. The form for that kind holds what is typed, asks for a code through
 * useBindingCodes and passes its bind function to AccountForm along with the failures and the map
 * from error codes to fields. Failed code requests are reported to the same failures object that
 * AccountForm gets, so both kinds of trouble meet in one place. The store action has to resolve
 * before the toast is shown.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../../core/auth/authStore';
import { useToast } from '../../../core/ui/toast';
import { CodeField, EmailField, PasswordField, PhoneField, shortestPassword } from '../fields/fields';
import { useVerificationCodes } from '../fields/useVerificationCodes';
import { AccountForm, AccountSheet, useFormFailures, type SheetControl } from './AccountSheet';

export type BoundContact = 'phone' | 'email';

/**
 * Phone and email share the name 'address' for their first field, so that one map serves both
 * forms. The values must match the field names given to useFormFailures and failures.of.
 */
const fieldOfCode = {
  PHONE_INVALID: 'address',
  EMAIL_INVALID: 'address',
  AUTH_IDENTITY_TAKEN: 'address',
  AUTH_CODE_INVALID: 'code',
  AUTH_CODE_EXPIRED: 'code',
  AUTH_PASSWORD_INVALID: 'password',
} as const;

interface BindContactDialogProps {
  /** What is to be added to the account; the dialog is open while there is one. */
  contact: BoundContact | undefined;
  onClose: () => void;
}

/**
 * While contact is undefined, the title and the form both fall to the email branch, but the sheet
 * is closed then.
 */
export function BindContactDialog({ contact, onClose }: BindContactDialogProps) {
  const { t } = useTranslation();
  return (
    <AccountSheet
      open={contact !== undefined}
      onClose={onClose}
      title={t(contact === 'phone' ? 'settings.bindPhone' : 'settings.bindEmail')}
    >
      {(sheet) => (contact === 'phone' ? <BindPhoneForm sheet={sheet} /> : <BindEmailForm sheet={sheet} />)}
    </AccountSheet>
  );
}

function BindPhoneForm({ sheet }: { sheet: SheetControl }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const bindPhone = useAuthStore((state) => state.bindPhone);
  const [failures, codes] = useBindingCodes();
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');

  // A rejection is not caught here: it skips the toast and goes on to AccountForm, which called
  // this as onSubmit.
  async function bind() {
    await bindPhone({ phone, code });
    showToast(t('settings.phoneBoundToast'));
  }

  return (
    <AccountForm
      sheet={sheet}
      submitLabel={t('settings.bindConfirm')}
      ready={phone !== '' && code !== ''}
      failures={failures}
      fieldOfCode={fieldOfCode}
      onSubmit={bind}
    >
      <PhoneField value={phone} {...failures.of('address', setPhone)} autoFocus />
      <CodeField value={code} {...failures.of('code', setCode)} {...codes.bySms(phone)} />
    </AccountForm>
  );
}

function BindEmailForm({ sheet }: { sheet: SheetControl }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const bindEmail = useAuthStore((state) => state.bindEmail);
  const [failures, codes] = useBindingCodes();
  const [email, setEmail] = useState('');
  const [code, setCode] = useState('');
  const [password, setPassword] = useState('');
  // The trimmed address is used for the code request, the lookup of its id and the binding alike.
  // If one of them took the raw text, a stray blank would make it a different address from the one
  // the code was asked for.
  const address = email.trim();
  // Belongs to this very address and to the purpose 'bind'. The form is not ready while it is
  // empty, so a typed code alone is not enough to submit.
  const verificationId = codes.verificationId(address, 'bind');

  async function bind() {
    await bindEmail({ email: address, code, password, verificationId });
    showToast(t('settings.emailBoundToast'));
  }

  return (
    <AccountForm
      sheet={sheet}
      submitLabel={t('settings.bindConfirm')}
      ready={verificationId !== '' && code !== '' && password.length >= shortestPassword}
      failures={failures}
      fieldOfCode={fieldOfCode}
      onSubmit={bind}
    >
      <p className="pv-muted">{t('settings.bindEmailHint')}</p>
      <EmailField
        value={email}
        {...failures.of('address', (text) => {
          setEmail(text);
          // A code was sent to one address and is good for no other.
          setCode('');
        })}
        autoFocus
      />
      <CodeField value={code} {...failures.of('code', setCode)} {...codes.byEmail(address, 'bind')} />
      <PasswordField kind="first" value={password} {...failures.of('password', setPassword)} />
    </AccountForm>
  );
}

/**
 * Joins the two hooks that both forms need: a new code request calls report with nothing, and a
 * failed one reports its message with the field it concerns.
 */
function useBindingCodes() {
  const failures = useFormFailures<'address' | 'code' | 'password'>();
  const codes = useVerificationCodes({
    binding: true,
    onRequest: () => failures.report(),
    onFailure: (message, field) => failures.report({ message, field }),
  });
  // As a constant tuple, each position keeps its own type when the callers take the pair apart; a
  // plain array would give a union for both.
  return [failures, codes] as const;
}
