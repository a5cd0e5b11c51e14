// What else the sign-in page offers, below the way that is shown.
import { MessageCircle } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { isDesktopShell } from '../../../core/platform/desktopBridge';
import { Button } from '../../../core/ui/Button';
import { useToast } from '../../../core/ui/toast';
import { startWechatSignIn } from '../wechat/startSignIn';
import type { SignInMethods } from './signInMethods';
import type { ChosenWay } from './signInWays';

interface OtherWaysProps {
  way: ChosenWay;
  offered: SignInMethods;
  /**
   * Decides how prominently registration is offered, not whether it is: that is up to
   * `offered.registration`.
   */
  isNewcomer: boolean;
  onChoose: (way: ChosenWay) => void;
}

export function OtherWays({ way, offered, isNewcomer, onChoose }: OtherWaysProps) {
  const { t } = useTranslation();
  // Registering and resetting lead only back to the account sign-in, so neither WeChat nor the
  // other links show there.
  if (way === 'register' || way === 'reset')
    return (
      <div className="pv-login__ways">
        <WayButton onChoose={() => onChoose('account')}>{t('login.backToSignIn')}</WayButton>
      </div>
    );
  // From here on the way is either by account or by SMS. Registration then shows once at most: a
  // newcomer gets the large button on the account way and a text link on the SMS way, somebody who
  // has signed in before gets the link on the account way and nothing on the SMS way.
  const isByEmail = way === 'account';
  const register = () => onChoose('register');
  return (
    <>
      {isByEmail && isNewcomer && offered.registration && (
        <Button type="button" variant="secondary" size="lg" onClick={register}>
          {t('login.createAccount')}
        </Button>
      )}
      {offered.wechat && <WechatButton />}
      <div className="pv-login__ways">
        {!isByEmail && offered.email && (
          <WayButton onChoose={() => onChoose('account')}>{t('login.accountSignIn')}</WayButton>
        )}
        {isByEmail && offered.sms && (
          <WayButton onChoose={() => onChoose('sms')}>{t('login.smsSignIn')}</WayButton>
        )}
        {/* Not everybody has a phone number that gets a code: a newcomer isn't to look for the other way. */}
        {isByEmail !== isNewcomer && offered.registration && (
          <WayButton onChoose={register}>{t('login.createAccount')}</WayButton>
        )}
        {isByEmail && offered.passwordReset && (
          <WayButton onChoose={() => onChoose('reset')}>{t('login.forgotPassword')}</WayButton>
        )}
      </div>
    </>
  );
}

export function WayButton({ onChoose, children }: { onChoose: () => void; children: string }) {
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
    // In the desktop shell the sign-in goes on in a browser outside the app. This page stays as it
    // is, so a message has to say where to look; it also decides which error text fits.
    const inBrowser = isDesktopShell();
    try {
      startWechatSignIn();
      // Comes after the start, so that a start that throws shows the error alone.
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
