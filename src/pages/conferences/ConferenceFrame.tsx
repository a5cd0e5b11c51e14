// What stands around every conference page. Visitors need no account: they get a frame of its own, while whoever comes
// from inside the app stays in the app's, which the router draws.
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, useLocation } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { conferenceShellMode } from '../../core/conference/frame';
import { LangSelect } from '../../core/language/LangSelect';
import { routes } from '../../core/routes';
import { BackButton } from '../../core/ui/BackButton';
import { BrandFavicon } from '../../core/ui/BrandMark';
import { ProductStrip } from '../../core/ui/maker/ProductStrip';
import { Skeleton } from '../../core/ui/Skeleton';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { useScrollPosition } from '../../core/ui/useScrollPosition';
import { useConferenceLink, useWayUp } from './conferenceLinks';
import './conferenceFrame.css';

interface FrameProps {
  /** Beside the brand of the public frame: the conference that the page belongs to. */
  kicker?: string;
  /** Room for more than a column of text. */
  wide?: boolean;
  children: ReactNode;
}

/**
 * Chooses what surrounds the page. `kicker` and `wide` are only passed on to the public frame;
 * inside the app they have no effect, as the wrapper there draws just the way back and the
 * content.
 */
export function ConferenceShell({ children, ...frame }: FrameProps) {
  const { t } = useTranslation();
  // What the navigation carried along and whether someone is signed in decide the frame together.
  // Both are read on each render, so the frame can change when the user signs in or out.
  const { state } = useLocation();
  const authed = useAuthStore((store) => store.authed);
  const { isBelowConference, goBack } = useWayUp();
  // False on a page that isn't below a conference. React draws nothing for false, and the test
  // further down then leaves out the sub-head as well, so no empty bar remains.
  const back = isBelowConference && <BackButton label={t('common.back')} showLabel onClick={goBack} />;

  if (conferenceShellMode(state, authed) === 'public')
    return (
      <PublicConferenceFrame {...frame} back={back}>
        {children}
      </PublicConferenceFrame>
    );
  return (
    <div className="pv-conf-subpage">
      {back && <div className="pv-conf-subhead">{back}</div>}
      {children}
    </div>
  );
}

/**
 * Also exported for use without the shell. A caller that does so brings its own `back`, or leaves
 * it out and gets a header without a button.
 */
export function PublicConferenceFrame({
  kicker,
  wide = false,
  back,
  children,
}: FrameProps & { back?: ReactNode }) {
  const { t } = useTranslation();
  // Gives the props for a `Link` rather than a path, which is why its result is spread. The links
  // in this module all go through it, so whatever it adds to a navigation is added everywhere
  // here.
  const link = useConferenceLink();
  const { home } = useWayUp();
  // Called in this frame only; the shell's other branch leaves the scroll position to whatever
  // surrounds it.
  useScrollPosition();
  // Header, main and footer share one width class, so their edges stay in line on wide and narrow
  // pages alike.
  const width = wide ? 'pv-container-wide' : 'pv-container';
  return (
    <div className="pv-page pv-conf-frame">
      <header className={`${width} pv-conf-header`}>
        {back}
        <Link {...link(home)} className="pv-conf-brand" aria-label="Parlevo">
          <SkinSlot name="brand.mark" size={30} fallback={<BrandFavicon size={30} />} />
          <span className="pv-conf-wordmark">
            Parlev<span className="pv-accent-text">o</span>
          </span>
        </Link>
        {kicker && <span className="pv-conf-header-title pv-truncate">{kicker}</span>}
        <LangSelect className="pv-select--bare pv-conf-language" />
      </header>
      <main className={`${width} pv-conf-main`}>{children}</main>
      <footer className={`${width} pv-conf-footer`}>
        <ProductStrip />
        <p>{t('products.footerNote')}</p>
      </footer>
    </div>
  );
}

/** Has the outline of a conference's page, so that little moves when it arrives. */
export function ConferenceSkeleton() {
  // The blocks are given no text, so the label on the status element is what assistive technology
  // has to go by.
  const { t } = useTranslation();
  return (
    <div className="pv-conf-skeleton" role="status" aria-label={t('common.loading')}>
      <Skeleton className="pv-conf-skeleton__title" />
      <Skeleton className="pv-conf-skeleton__title" />
      <Skeleton className="pv-conf-skeleton__title" />
      <Skeleton className="pv-conf-skeleton__now" />
      <Skeleton className="pv-conf-skeleton__label" />
      <Skeleton className="pv-conf-skeleton__row" />
      <Skeleton className="pv-conf-skeleton__row" />
      <Skeleton className="pv-conf-skeleton__row" />
    </div>
  );
}

/**
 * Without a conference there is no schedule to offer, so the way on leads to the list of them all.
 */
export function ConferenceNotFound() {
  const { t } = useTranslation();
  return (
    <NotFound title={t('conference.notFound')} to={routes.conferences} label={t('conference.listTitle')} />
  );
}

/** The conference itself is public. */
export function SessionNotFound({ slug }: { slug: string }) {
  // Only the session is missing here, so the slug still leads to a page that can be shown: the
  // schedule of the same conference.
  const { t } = useTranslation();
  return (
    <NotFound
      title={t('conference.sessionNotFound')}
      to={routes.conferenceSchedule(slug)}
      label={t('conference.nav.allSessions')}
    />
  );
}

/**
 * The common body of both messages. It expects texts that are already translated and a plain path
 * in `to`, which it turns into link props itself.
 */
function NotFound({ title, to, label }: { title: string; to: string; label: string }) {
  const link = useConferenceLink();
  return (
    <div className="pv-conf-not-found">
      <h1>{title}</h1>
      <Link {...link(to)} className="pv-button pv-button--ghost">
        {label}
      </Link>
    </div>
  );
}
