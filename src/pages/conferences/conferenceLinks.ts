// Links between conference pages: whoever came from inside the app stays in its frame.
import { useCallback } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { inAppNavigationState, isInAppNavigationState } from '../../core/conference/frame';
import { routes } from '../../core/routes';

export interface ConferenceLink {
  to: string;
  state?: typeof inAppNavigationState;
}

/** For every link and navigation from one conference page to another: `<Link {...link(routes.conference(slug))}>`. */
export function useConferenceLink(): (path: string) => ConferenceLink {
  const isInApp = isInAppNavigationState(useLocation().state);
  return useCallback((to) => (isInApp ? { to, state: inAppNavigationState } : { to }), [isInApp]);
}

interface WayUp {
  isBelowConference: boolean;
  /** The conference that the page belongs to; from there, the list of all. */
  home: string;
  /** For the pages below a conference: one step back, or to the conference when there is no step to take. */
  goBack: () => void;
}

export function useWayUp(): WayUp {
  const [, slug = '', page] = useLocation().pathname.split('/').filter(Boolean);
  const navigate = useNavigate();
  const link = useConferenceLink();
  const home = page ? routes.conference(slug) : routes.conferences;
  return {
    isBelowConference: page !== undefined,
    home,
    goBack() {
      const { idx } = (history.state ?? {}) as { idx?: number };
      if (idx) return void navigate(-1);
      const { to, state } = link(home);
      void navigate(to, { state });
    },
  };
}
