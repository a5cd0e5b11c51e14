// The form of the sign-in page, whichever way in it shows. What is typed outlives a failure and a change of the way.
import { useState, type FormEvent, type Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, useLocation, useNavigate } from 'react-router';
import { useAuthStore } from '../../../core/auth/authStore';
import { hasSignedInBefore } from '../../../core/auth/earlierSignIn';
import { canUseWebOAuth } from '../../../core/config/accessors';
import { apiErrorCode, apiErrorMessage } from '../../../core/errors/apiError';
import { currentLanguage } from '../../../core/language/i18n';
import { LangSelect } from '../../../core/language/LangSelect';
import { isDesktopShell } from '../../../core/platform/desktopBridge';
import { routes } from '../../../core/routes';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Spinner } from '../../../core/ui/Spinner';
import { useToast } from '../../../core/ui/toast';
import { keepComposing } from '../../../core/util/keys';
import type { InviteHint } from '../fields/fields';
import { useVerificationCodes } from '../fields/useVerificationCodes';
import type { PhoneBindingRequest } from '../wechat/completeSignIn';
import { Agreement } from './Agreement';
import { OtherWays, WayButton } from './OtherWays';
import { nothingTyped, SignInFields } from './SignInFields';
import { signInMethods, type SignInMethods } from './signInMethods';
import { shownWay, submitTexts, titles, type ChosenWay } from './signInWays';
import type { AuthConfiguration } from './useAuthConfiguration';

/**
 * Failures that are about the invite code, with the text to show at its field. Any other code
 * finds nothing here and is shown in the banner.
 */
const inviteHints: Record<string, InviteHint['textKey']> = {
  AUTH_INVITE_CODE_REQUIRED: 'login.inviteRequired',
  AUTH_INVITE_CODE_INVALID: 'login.inviteInvalid',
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
  // Present when a WeChat sign-in still needs a phone number. It travels in the navigation state,
  // which is null on an ordinary visit.
  const bindTicket = (useLocation().state as PhoneBindingRequest | null)?.wechatBindTicket;

  // As it was when the page opened: the heading stays while the page lets him in.
  const [isNewcomer] = useState(() => !hasSignedInBefore());
  // Undefined until the user picks a way; until then `shownWay` decides, and no field takes the
  // focus.
  const [chosenWay, setChosenWay] = useState<ChosenWay>();
  // One object for all the ways, so an address typed for signing in is there again for registering
  // or resetting.
  const [typed, setTyped] = useState(nothingTyped);
  const [failure, setFailure] = useState<unknown>();
  // `asked` stays true once the service has wanted a code, while `hint` belongs to the last
  // failure only.
  const [invite, setInvite] = useState<{ asked: boolean; hint?: InviteHint }>({ asked: false });
  const showToast = useToast();
  const codes = useVerificationCodes({
    onRequest: onCodeRequest,
    onFailure: (message) => showToast(message, 'error'),
  });

  const offered = offeredMethods(configuration);
  // A ticket overrides both the user's choice and what the configuration offers.
  const way = bindTicket ? 'bind-phone' : shownWay(chosenWay, offered, currentLanguage());
  // Registration shows the invite field as soon as the configuration demands a code. The phone
  // ways show it only after a failure has asked for one, and the account and reset ways never do.
  // `asked` is kept meanwhile: a code wanted on the SMS way is also asked for after changing to
  // registration.
  const inviteShown =
    way === 'register'
      ? invite.asked || (configuration.phase === 'known' && configuration.config.invite_required)
      : way !== 'account' && way !== 'reset' && invite.asked;

  function signIn(): Promise<void> {
    const auth = useAuthStore.getState();
    const { email, phone, smsCode, inviteCode } = typed;
    const byPhone = { phone, code: smsCode, inviteCode };
    switch (way) {
      case 'sms':
        return auth.signInWithSMS(byPhone);
      case 'bind-phone':
        // The ticket can't be missing here, since its presence is what makes the way `bind-phone`.
        return auth.bindWechatPhone({ ...byPhone, ticket: bindTicket! });
      case 'account':
        return auth.signIn({ email, password: typed.password });
      case 'register':
        // The verification id is looked up by address and purpose, so a code requested for a reset
        // isn't paired with a registration. Spreading an empty invite code adds nothing, which
        // leaves `invite_code` out of the request altogether.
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
    // Clears the last failure before the new attempt, so that an old text isn't taken for the new
    // result.
    setFailure(undefined);
    try {
      await enter(signIn);
    } catch (failure) {
      setFailure(failure);
      const textKey = inviteHints[apiErrorCode(failure)];
      // An invite failure opens the field with its hint. Any other failure, such as a wrong SMS
      // code on the next try, drops the hint but leaves the field open.
      setInvite(({ asked }) => (textKey ? { asked: true, hint: { textKey } } : { asked }));
    }
  }

  /** What went wrong before has nothing to do with it. */
  function choose(next: ChosenWay) {
    // The store outlives this form's own state, so its error has to be cleared as well, or the
    // banner would stay under the new way.
    useAuthStore.setState({ error: null });
    setFailure(undefined);
    setChosenWay(next);
  }

  function leaveBinding() {
    // The demand for a code came with the phone number being bound and shouldn't follow the user
    // back to the ordinary ways.
    setInvite({ asked: false });
    // Without the ticket in its state.
    void navigate(routes.login, { replace: true });
  }

  // The store decides whether there is an error to show. If this form caught the failure itself,
  // the text is worked out again at each render; an error that was stored elsewhere is shown as it
  // stands.
  const error = storedError && failure ? apiErrorMessage(failure) : storedError;
  // False when the account way is shown but e-mail sign-in isn't offered, for example with WeChat
  // alone. The fields and the button are then left out and only the other ways remain.
  const canSubmit = way !== 'account' || offered?.email;

  // Binding a phone needs no configuration, so it shows even while that is loading or has failed;
  // the other ways give place to `Unavailable`. The banner is held back when the invite field
  // carries the hint, so one failure isn't told twice. Its wrapper has the text as `key`: another
  // text makes a new element, and `showWholly` runs again for it.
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
      {(way === 'sms' || way === 'account') && (
        <p className="pv-login__purpose">
          <strong>{t('info.heroTitle')}</strong>
          {t('info.heroLead')}
        </p>
      )}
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
              <SignInFields
                way={way}
                typed={typed}
                onType={(changes) => setTyped((before) => ({ ...before, ...changes }))}
                codes={codes}
                inviteShown={inviteShown}
                inviteHint={invite.hint}
                // Who chose another way goes on typing there; nobody asked for a keyboard when the page opens.
                autoFocus={chosenWay !== undefined}
              />
              <Button size="lg" loading={loading || entering}>
                {t(submitTexts[way])}
              </Button>
            </div>
          )}
          {way === 'bind-phone' ? (
            <div className="pv-login__ways">
              <WayButton onChoose={leaveBinding}>{t('common.back')}</WayButton>
            </div>
          ) : (
            <OtherWays way={way} offered={offered!} isNewcomer={isNewcomer} onChoose={choose} />
          )}
        </>
      )}

      <Agreement />
      {/* Their public pages need no account. */}
      <Link className="pv-login__conferences pv-text-action" to={routes.conferences}>
        {t('info.navConferences')}
      </Link>
      <LangSelect className="pv-select--bare pv-login__language" />
    </form>
  );
}

/** None when there is no way in at all, or none is known yet. */
function offeredMethods(configuration: AuthConfiguration): SignInMethods | undefined {
  if (configuration.phase !== 'known') return undefined;
  const methods = signInMethods(configuration.config, isDesktopShell() || canUseWebOAuth());
  // Registration or password reset alone doesn't count as a way in, so the form then reports that
  // none is available.
  return methods.sms || methods.email || methods.wechat ? methods : undefined;
}

/** With a phone's keyboard open, the button that was pressed may be all that shows of the form. */
function showWholly(failure: HTMLElement | null) {
  // React also calls this with null when the element goes. `nearest` scrolls no further than
  // needed, and not at all if the banner is in full view.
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
  // Reached either because the configuration couldn't be read or because it is known but offers no
  // way in. Both can be tried again.
  const message =
    configuration.phase === 'failed'
      ? apiErrorMessage(configuration.failure)
      : t('errors.authConfigUnavailable');
  return <ErrorBanner message={message} onRetry={onRetry} />;
}
