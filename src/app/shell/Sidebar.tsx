/*
 * Draws the side navigation, which folds to a strip of icons and keeps that choice in storage. The
 * folded state lives in Sidebar and goes down as a prop to the links, the banner and the user
 * menu. Each link takes its icon and address from tables by the name of its item, and its wording
 * and recording state from useNavLabel, so a running recording shows on the record entry whichever
 * page is open.
 */
import { ChevronsLeft } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../core/routes';
import { SkinSlot, type NavItemKey } from '../../core/ui/SkinSlot';
import { readStored, writeStored } from '../../core/util/storage';
import { useCurrentPage } from '../router/useCurrentPage';
import { pages } from '../router/pages';
import { ImpersonationBanner } from './ImpersonationBanner';
import { navItems } from './navigation';
import { ProductImage } from './ProductImage';
import { RecordingClock } from './RecordingClock';
import { useNavLabel } from './useNavLabel';
import { UserMenu } from './UserMenu';

const collapsedKey = 'parlevo.sidebar_collapsed';

export function Sidebar() {
  const { t } = useTranslation();
  // The initializer reads the storage on the first render, not on later ones. Just '1' means
  // folded, so a missing entry leaves the sidebar open.
  const [collapsed, setCollapsed] = useState(() => readStored(collapsedKey) === '1');
  const toggleLabel = t(collapsed ? 'nav.expandSidebar' : 'nav.collapseSidebar');

  function toggle() {
    // Here `collapsed` is still the old state: a folded sidebar stores '0' and then opens.
    writeStored(collapsedKey, collapsed ? '0' : '1');
    setCollapsed(!collapsed);
  }

  return (
    <aside className={`pv-sidebar ${collapsed ? 'is-collapsed' : ''}`}>
      <div className="pv-sidebar__head">
        <ProductImage size={32} />
        {!collapsed && <span className="pv-sidebar__title">Parlevo</span>}
        <button
          type="button"
          className="pv-icon-action pv-sidebar__toggle"
          aria-label={toggleLabel}
          title={toggleLabel}
          onClick={toggle}
        >
          <ChevronsLeft size={18} aria-hidden="true" />
        </button>
      </div>
      <nav className="pv-sidebar__nav">
        {navItems.map((item) => (
          <SidebarLink key={item} item={item} collapsed={collapsed} />
        ))}
      </nav>
      <div className="pv-sidebar__foot">
        <ImpersonationBanner variant="inline" collapsed={collapsed} />
        <UserMenu collapsed={collapsed} />
      </div>
    </aside>
  );
}

function SidebarLink({ item, collapsed }: { item: NavItemKey; collapsed: boolean }) {
  const { Icon } = pages[item];
  const current = useCurrentPage() === pages[item];
  const { text, accessibleName, tooltip, recording } = useNavLabel(item);
  const classes = ['pv-nav-link', collapsed && 'pv-nav-link--collapsed', recording && 'is-recording'];
  // A folded link has no visible text, and the clock of a recording is hidden from screen readers,
  // so in both cases aria-label carries the name. The recording tooltip takes precedence over the
  // plain text that a folded link shows.
  return (
    <Link
      to={routes[item]}
      className={classes.filter(Boolean).join(' ')}
      aria-current={current ? 'page' : undefined}
      aria-label={collapsed || recording ? accessibleName : undefined}
      title={tooltip ?? (collapsed ? text : undefined)}
    >
      <SkinSlot
        name="nav.icon"
        item={item}
        active={current}
        variant="sidebar"
        fallback={<Icon size={20} />}
      />
      {!collapsed && <span className="pv-nav-link__label">{text}</span>}
      {!collapsed && current && <span className="pv-nav-pip" />}
      {!collapsed && recording && !current && <RecordingClock />}
      {collapsed && recording && <span className="pv-recording-dot" />}
    </Link>
  );
}
