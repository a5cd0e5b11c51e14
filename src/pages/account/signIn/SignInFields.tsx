import {
  CodeField,
  EmailField,
  InviteField,
  PasswordField,
  PhoneField,
  UsernameField,
  type InviteHint,
} from '../fields/fields';
import type { VerificationCodes } from '../fields/useVerificationCodes';
import type { Way } from './signInWays';

export const nothingTyped = {
  phone: '',
  smsCode: '',
  inviteCode: '',
  email: '',
  password: '',
  username: '',
  firstPassword: '',
  registerCode: '',
  newPassword: '',
  resetCode: '',
};

export type Typed = typeof nothingTyped;

interface SignInFieldsProps {
  way: Way;
  typed: Typed;
  onType: (changes: Partial<Typed>) => void;
  codes: VerificationCodes;
  inviteShown: boolean;
  inviteHint: InviteHint | undefined;
  /** Of the first field. */
  autoFocus: boolean;
}

/** What each way in asks for. */
export function SignInFields({
  way,
  typed,
  onType,
  codes,
  inviteShown,
  inviteHint,
  autoFocus,
}: SignInFieldsProps) {
  /** What ties a field to one of the typed texts. */
  const entry = (name: keyof Typed) => ({
    value: typed[name],
    onChange: (text: string) => onType({ [name]: text }),
  });
  const emailEntry = {
    value: typed.email,
    // A code was sent to one address and is good for no other.
    onChange: (email: string) => onType({ email, registerCode: '', resetCode: '' }),
  };
  // Asked for with one phone number, it isn't needed with another that has an account.
  const inviteField = inviteShown && (
    <InviteField {...entry('inviteCode')} hint={inviteHint} required={way === 'register'} />
  );

  switch (way) {
    case 'sms':
    case 'bind-phone':
      return (
        <>
          <PhoneField {...entry('phone')} autoFocus={autoFocus} />
          <CodeField {...entry('smsCode')} {...codes.bySms(typed.phone)} />
          {inviteField}
        </>
      );
    case 'account':
      return (
        <>
          <EmailField {...emailEntry} autoFocus={autoFocus} />
          <PasswordField kind="current" {...entry('password')} />
        </>
      );
    case 'register':
      return (
        <>
          <EmailField {...emailEntry} autoFocus={autoFocus} />
          <CodeField {...entry('registerCode')} {...codes.byEmail(typed.email, 'register')} />
          <UsernameField {...entry('username')} />
          <PasswordField kind="first" {...entry('firstPassword')} />
          {inviteField}
        </>
      );
    case 'reset':
      return (
        <>
          <EmailField {...emailEntry} autoFocus={autoFocus} />
          <CodeField {...entry('resetCode')} {...codes.byEmail(typed.email, 'reset_password')} />
          <PasswordField kind="new" {...entry('newPassword')} />
        </>
      );
  }
}
