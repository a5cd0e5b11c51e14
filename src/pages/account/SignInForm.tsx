// The form of the sign-in page, whichever way in it shows. What is typed outlives a failure and a change of the way.
import { MessageCircle } from 'lucide-react';
import { useState, type FormEvent, type Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { hasSignedInBefore } from '../../core/auth/earlierSignIn';
import { canUseWebOAuth } from '../../core/config/accessors';
import { apiErrorCode } from '../../core/errors/apiError';
import { LangSelect } from '../../core/language/LangSelect';
import { isDesktopShell } from '../../core/platform/desktopBridge';
import { routes } from '../../core/routes';
import { Button } from '../../core/ui/Button';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { Spinner } from '../../core/ui/Spinner';
import { useToast } from '../../core/ui/toast';
import { keepComposing } from '../../core/util/keys';
import { Agreement } from './Agreement';
import {
  CodeField,
  EmailField,
  InviteField,
  PasswordField,
  PhoneField,
  UsernameField,
  type InviteHint,
} from './fields';
import { signInFailureText } from './signInFailure';
import { signInMethods, type SignInMethods } from './signInMethods';
import type { AuthConfiguration } from './useAuthConfiguration';
import { useVerificationCodes } from './useVerificationCodes';
import type { PhoneBindingRequest } from './wechat/completeSignIn';
import { startWechatSignIn } from './wechat/startSignIn';

type ChosenWay = 'sms' | 'account' | 'register' | 'reset';
/** "bind-phone" completes a sign-in with WeChat, and holds over whatever was chosen. */
type Way = ChosenWay | 'bind-phone';

const titles = {
  sms: 'login.welcomeBack',
  account: 'login.welcomeBack',
  register: 'login.registerTitle',
  reset: 'login.resetTitle',
  'bind-phone': 'wechatBind.title',
} as const satisfies Record<Way, string>;

const submitTexts = {
  sms: 'login.signIn',
  account: 'login.signIn',
  register: 'login.registerSubmit',
  reset: 'login.resetSubmit',
  'bind-phone': 'wechatBind.submit',
} as const satisfies Record<Way, string>;

const inviteHints: Record<string, InviteHint['textKey']> = {
  AUTH_INVITE_CODE_REQUIRED: 'login.inviteRequired',
  AUTH_INVITE_CODE_INVALID: 'login.inviteInvalid',
};

const nothingTyped = {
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

interface SignInFormProps {
  ref: Ref<HTMLFormElement>;
  configuration: AuthConfiguration;
  onReload: () => void;
  /** From the press of the button until the next page, or the failure. */
  entering: boolean;
  /** Runs a sign-in and leaves the page when it succeeded; else fails as it did. */
  enter: (signIn: () => Promise<void>) => Promise<void>;
  onCodeRequest: () => void;
}

export function SignInForm({
  ref,
  configuration,
  onReload,
  entering,
  enter,
  onCodeRequest,
}: SignInFormProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const loading = useAuthStore((state) => state.loading);
  const storedError = useAuthStore((state) => state.error);
  const bindTicket = (useLocation().state as PhoneBindingRequest | null)?.wechatBindTicket;

  // As it was when the page opened: the heading stays while the page lets him in.
  const [isNewcomer] = useState(() => !hasSignedInBefore());
  const [chosenWay, setChosenWay] = useState<ChosenWay>();
  const [typed, setTyped] = useState(nothingTyped);
  const [failure, setFailure] = useState<unknown>();
  const [invite, setInvite] = useState<{ asked: boolean; hint?: InviteHint }>({ asked: false });
  const showToast = useToast();
  const codes = useVerificationCodes({
    onRequest: onCodeRequest,
    onFailure: (message) => showToast(message, 'error'),
  });

  const offered = offeredMethods(configuration);
  const way = bindTicket ? 'bind-phone' : shownWay(chosenWay, offered);
  const inviteShown =
    way === 'register'
      ? invite.asked || (configuration.phase === 'known' && configuration.config.invite_required)
      : way !== 'account' && way !== 'reset' && invite.asked;

  const type = (changes: Partial<typeof nothingTyped>) => setTyped((before) => ({ ...before, ...changes }));
  /** What ties a field to one of the typed texts. */
  const entry = (name: keyof typeof nothingTyped) => ({
    value: typed[name],
    onChange: (text: string) => type({ [name]: text }),
  });
  const emailEntry = {
    value: typed.email,
    // A code was sent to one address and is good for no other.
    onChange: (email: string) => type({ email, registerCode: '', resetCode: '' }),
  };
  // Who chose another way goes on typing there; nobody asked for a keyboard when the page opens.
  const first = { autoFocus: chosenWay !== undefined };

  function signIn(): Promise<void> {
    const auth = useAuthStore.getState();
    const { email, phone, smsCode, inviteCode } = typed;
    const byPhone = { phone, code: smsCode, inviteCode };
    switch (way) {
      case 'sms':
        return auth.signInWithSMS(byPhone);
      case 'bind-phone':
        return auth.bindWechatPhone({ ...byPhone, ticket: bindTicket! });
      case 'account':
        return auth.signIn({ email, password: typed.password });
      case 'register':
        return auth.register({
          email,
          username: typed.username,
          password: typed.firstPassword,
          code: typed.registerCode,
          verification_id: codes.verificationId(email, 'register'),
          ...(inviteCode && { invite_code: inviteCode }),
        });
      case 'reset':
        return auth.resetPassword({
          email,
          code: typed.resetCode,
          newPassword: typed.newPassword,
          verificationId: codes.verificationId(email, 'reset_password'),
        });
    }
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    setFailure(undefined);
    try {
      await enter(signIn);
    } catch (failure) {
      setFailure(failure);
      const textKey = inviteHints[apiErrorCode(failure)];
      setInvite(({ asked }) => (textKey ? { asked: true, hint: { textKey } } : { asked }));
    }
  }

  function leaveBinding() {
    setInvite({ asked: false });
    // Without the ticket in its state.
    void navigate(routes.login, { replace: true });
  }

  const error = storedError && failure ? signInFailureText(failure, t) : storedError;
  const canSubmit = way !== 'account' || offered?.email;

  return (
    <form
      ref={ref}
      className={`pv-login__form ${entering ? 'is-unlocking' : ''}`}
      autoComplete="off"
      onSubmit={(event) => void submit(event)}
      onKeyDown={keepComposing}
    >
      <span className="pv-login__threshold" aria-hidden="true" />
      <h2 className="pv-h1">
        {t(isNewcomer && titles[way] === 'login.welcomeBack' ? 'login.welcome' : titles[way])}
      </h2>
      {way === 'bind-phone' && <p className="pv-muted">{t('wechatBind.subtitle')}</p>}
      {way === 'sms' && offered && isNewcomer && <p className="pv-muted">{t('login.newcomerHint')}</p>}
      {error && !(inviteShown && invite.hint) && (
        <div key={error} ref={showWholly}>
          <ErrorBanner message={error} />
        </div>
      )}

      {way !== 'bind-phone' && !offered ? (
        <Unavailable configuration={configuration} onRetry={onReload} />
      ) : (
        <>
          {canSubmit && (
            // A new way has new fields: browsers would take one that is used again for what it was before.
            <div key={way} className="pv-login__fields">
              {fields()}
              <Button size="lg" loading={loading || entering}>
                {t(submitTexts[way])}
              </Button>
            </div>
          )}
          {way === 'bind-phone' ? (
            <div className="pv-login__ways">
              <Way onChoose={leaveBinding}>{t('common.back')}</Way>
            </div>
          ) : (
            <OtherWays way={way} offered={offered!} isNewcomer={isNewcomer} onChoose={setChosenWay} />
          )}
        </>
      )}

      <Agreement />
      <LangSelect className="pv-select--bare pv-login__language" />
    </form>
  );

  function fields() {
    // Asked for with one phone number, it isn't needed with another that has an account.
    const inviteField = inviteShown && (
      <InviteField {...entry('inviteCode')} hint={invite.hint} required={way === 'register'} />
    );
    switch (way) {
      case 'sms':
      case 'bind-phone':
        return (
          <>
            <PhoneField {...entry('phone')} {...first} />
            <CodeField {...entry('smsCode')} {...codes.bySms(typed.phone)} />
            {inviteField}
          </>
        );
      case 'account':
        return (
          <>
            <EmailField {...emailEntry} {...first} />
            <PasswordField kind="current" {...entry('password')} />
          </>
        );
      case 'register':
        return (
          <>
            <EmailField {...emailEntry} {...first} />
            <CodeField {...entry('registerCode')} {...codes.byEmail(typed.email, 'register')} />
            <UsernameField {...entry('username')} />
            <PasswordField kind="first" {...entry('firstPassword')} />
            {inviteField}
          </>
        );
      case 'reset':
        return (
          <>
            <EmailField {...emailEntry} {...first} />
            <CodeField {...entry('resetCode')} {...codes.byEmail(typed.email, 'reset_password')} />
            <PasswordField kind="new" {...entry('newPassword')} />
          </>
        );
    }
  }
}

function shownWay(chosen: ChosenWay | undefined, offered: SignInMethods | undefined): ChosenWay {
  if (chosen && chosen !== 'sms') return chosen;
  return offered?.sms === false ? 'account' : 'sms';
}

/** None when there is no way in at all, or none is known yet. */
function offeredMethods(configuration: AuthConfiguration): SignInMethods | undefined {
  if (configuration.phase !== 'known') return undefined;
  const methods = signInMethods(configuration.config, isDesktopShell() || canUseWebOAuth());
  return methods.sms || methods.email || methods.wechat ? methods : undefined;
}

/** With a phone's keyboard open, the button that was pressed may be all that shows of the form. */
function showWholly(failure: HTMLElement | null) {
  failure?.scrollIntoView({ block: 'nearest' });
}

function Unavailable({ configuration, onRetry }: { configuration: AuthConfiguration; onRetry: () => void }) {
  const { t } = useTranslation();
  if (configuration.phase === 'loading')
    return (
      <div className="pv-login__loading">
        <Spinner size={24} />
      </div>
    );
  const message =
    configuration.phase === 'failed'
      ? signInFailureText(configuration.failure, t)
      : t('errors.authConfigUnavailable');
  return <ErrorBanner message={message} onRetry={onRetry} />;
}

interface OtherWaysProps {
  way: ChosenWay;
  offered: SignInMethods;
  isNewcomer: boolean;
  onChoose: (way: ChosenWay) => void;
}

function OtherWays({ way, offered, isNewcomer, onChoose }: OtherWaysProps) {
  const { t } = useTranslation();
  if (way === 'register' || way === 'reset')
    return (
      <div className="pv-login__ways">
        <Way onChoose={() => onChoose('account')}>{t('login.backToSignIn')}</Way>
      </div>
    );
  return (
    <>
      {offered.wechat && <WechatButton />}
      <div className="pv-login__ways">
        {way === 'sms' && offered.email && (
          <Way onChoose={() => onChoose('account')}>{t('login.accountSignIn')}</Way>
        )}
        {way === 'account' && offered.sms && (
          <Way onChoose={() => onChoose('sms')}>{t('login.smsSignIn')}</Way>
        )}
        {/* Not everybody has a phone number that gets a code: a newcomer isn't to look for the other way. */}
        {(way === 'account' || isNewcomer) && offered.registration && (
          <Way onChoose={() => onChoose('register')}>{t('login.createAccount')}</Way>
        )}
        {way === 'account' && offered.passwordReset && (
          <Way onChoose={() => onChoose('reset')}>{t('login.forgotPassword')}</Way>
        )}
      </div>
    </>
  );
}

function Way({ onChoose, children }: { onChoose: () => void; children: string }) {
  return (
    <button type="button" className="pv-text-action" onClick={onChoose}>
      {children}
    </button>
  );
}

function WechatButton() {
  const { t } = useTranslation();
  const showToast = useToast();

  function start() {
    const inBrowser = isDesktopShell();
    try {
      startWechatSignIn();
      if (inBrowser) showToast(t('login.wechatBrowserOpened'));
    } catch {
      showToast(t(inBrowser ? 'login.wechatUnavailable' : 'login.oauthStateUnavailable'), 'error');
    }
  }

  return (
    <Button type="button" variant="secondary" size="lg" className="pv-login__wechat" onClick={start}>
      <MessageCircle size={18} aria-hidden="true" />
      {t('login.wechatSignIn')}
    </Button>
  );
}
