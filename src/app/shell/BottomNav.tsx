/*
 * Draws one link for each navigation item, with icon and address looked up under the item's key.
 * While a recording runs, its tab is marked, and shows the clock instead of its text unless its
 * page is open.
 */
import type { MouseEvent } from 'react';
import { Link } from 'react-router';
import { routes } from '../../core/routes';
import { SkinSlot, type NavItemKey } from '../../core/ui/SkinSlot';
import { useTabNavigation } from '../../core/ui/useTabNavigation';
import { useCurrentPage } from '../router/useCurrentPage';
import { pages } from '../router/pages';
import { navItems } from './navigation';
import { RecordingClock } from './RecordingClock';
import { useNavLabel } from './useNavLabel';

/** The main pages, within reach of the thumb. */
export function BottomNav() {
  return (
    <nav className="pv-bottom-nav">
      {navItems.map((item) => (
        <Tab key={item} item={item} />
      ))}
    </nav>
  );
}

function Tab({ item }: { item: NavItemKey }) {
  const openTab = useTabNavigation();
  const { Icon } = pages[item];
  // Compares the row objects themselves, so a page that lies below a main page marks no tab as
  // current.
  const current = useCurrentPage() === pages[item];
  const { text, accessibleName, recording } = useNavLabel(item);

  function open(event: MouseEvent) {
    // Keeps the Link from navigating as well; openTab alone decides how the page is opened.
    event.preventDefault();
    openTab(routes[item]);
  }

  return (
    <Link
      to={routes[item]}
      className={`pv-mobile-nav-link ${recording ? 'is-recording' : ''}`}
      aria-current={current ? 'page' : undefined}
      aria-label={recording ? accessibleName : undefined}
      onClick={open}
    >
      <SkinSlot name="nav.icon" item={item} active={current} variant="mobile" fallback={<Icon size={19} />} />
      {recording && !current ? <RecordingClock /> : <span>{text}</span>}
    </Link>
  );
}
