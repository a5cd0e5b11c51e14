/*
 * Changes the account's password from inside a sheet. The form collects the present and the new
 * password, AccountForm runs save when it is submitted, and save calls the auth store and then
 * shows a toast. Errors that the store action throws are left to AccountForm, which has the map
 * from codes to the two fields.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../../core/auth/authStore';
import { useToast } from '../../../core/ui/toast';
import { PasswordField, shortestPassword } from '../fields/fields';
import { AccountForm, AccountSheet, useFormFailures, type SheetControl } from './AccountSheet';

/**
 * The values are the field names of useFormFailures below; a renamed field has to be renamed here
 * too.
 */
const fieldOfCode = { AUTH_PASSWORD_WRONG: 'current', AUTH_PASSWORD_INVALID: 'next' } as const;

export function ChangePasswordDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <AccountSheet open={open} onClose={onClose} title={t('settings.changePassword')}>
      {(sheet) => <ChangePasswordForm sheet={sheet} />}
    </AccountSheet>
  );
}

function ChangePasswordForm({ sheet }: { sheet: SheetControl }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const changePassword = useAuthStore((state) => state.changePassword);
  const failures = useFormFailures<'current' | 'next'>();
  const [current, setCurrent] = useState('');
  const [next, setNext] = useState('');

  // The toast waits for the store action, so a refused change shows none. The present password
  // only has to be non-empty to get here, while the new one needs at least shortestPassword
  // characters.
  async function save() {
    await changePassword({ currentPassword: current, newPassword: next });
    showToast(t('settings.passwordChangedToast'));
  }

  return (
    <AccountForm
      sheet={sheet}
      submitLabel={t('common.save')}
      ready={current !== '' && next.length >= shortestPassword}
      failures={failures}
      fieldOfCode={fieldOfCode}
      onSubmit={save}
    >
      <PasswordField kind="confirmed" value={current} {...failures.of('current', setCurrent)} autoFocus />
      <PasswordField kind="new" value={next} {...failures.of('next', setNext)} />
    </AccountForm>
  );
}
