import type { MouseEvent } from 'react';
import { Link, useLocation } from 'react-router';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { useTabNavigation } from '../../core/ui/useTabNavigation';
import { isWithin, navItems, type NavItem } from './navigation';
import { useNavLabel } from './useNavLabel';

/** The main pages, within reach of the thumb. */
export function BottomNav() {
  return (
    <nav className="pv-bottom-nav">
      {navItems.map((item) => (
        <Tab key={item.key} item={item} />
      ))}
    </nav>
  );
}

function Tab({ item }: { item: NavItem }) {
  const openTab = useTabNavigation();
  const current = isWithin(item.path, useLocation().pathname);
  const { text, accessibleName, recording } = useNavLabel(item);

  function open(event: MouseEvent) {
    event.preventDefault();
    openTab(item.path);
  }

  return (
    <Link
      to={item.path}
      className={`pv-mobile-nav-link ${recording ? 'is-recording' : ''}`}
      aria-current={current ? 'page' : undefined}
      aria-label={recording ? accessibleName : undefined}
      onClick={open}
    >
      <SkinSlot
        name="nav.icon"
        item={item.key}
        active={current}
        variant="mobile"
        fallback={<item.Icon size={19} />}
      />
      <span>{text}</span>
    </Link>
  );
}
