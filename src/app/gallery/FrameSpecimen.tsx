// The app's frame without its stores: what a skin restyles of it, side by side.
import { Bell, ChevronsLeft, ChevronUp, Moon, Search, Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Avatar } from '../../core/ui/Avatar';
import { IconButton } from '../../core/ui/IconButton';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { pages } from '../router/pages';
import { navItems } from '../shell/navigation';
import { ProductImage } from '../shell/ProductImage';

const items = navItems.map((key) => ({ key, ...pages[key] }));

const currentItem = 'timeline';

export function FrameSpecimen() {
  const { t } = useTranslation();
  return (
    <>
      <div className="gallery-frame gallery-frame--wide">
        <SidebarSpecimen collapsed={false} />
        <SidebarSpecimen collapsed />
        <div className="pv-column">
          <header className="pv-topbar">
            <div>
              <p className="pv-topbar__kicker">TODAY · MAR 05</p>
              <p className="pv-topbar__heading">{t('nav.timeline')}</p>
            </div>
            <div className="pv-topbar__actions">
              <span className="pv-topbar__code">MOMENTS</span>
              <form className="pv-topbar__search">
                <Search size={16} aria-hidden="true" />
                <input
                  type="search"
                  placeholder={t('timeline.searchPlaceholder')}
                  aria-label={t('timeline.searchPlaceholder')}
                />
              </form>
              <IconButton label={t('topbar.notifications')}>
                <Bell size={18} aria-hidden="true" />
              </IconButton>
              <IconButton label={t('skin.appearance_dark')} className="pv-topbar__theme">
                <Moon size={18} aria-hidden="true" />
              </IconButton>
            </div>
          </header>
        </div>
      </div>
      <div className="gallery-frame gallery-frame--narrow">
        <div className="pv-column">
          <header className="pv-mobile-header">
            <span className="pv-mobile-header__brand">
              <ProductImage size={30} />
              <span className="pv-mobile-header__title">Parlevo</span>
            </span>
            <IconButton label={t('userMenu.settings')}>
              <Settings size={20} aria-hidden="true" />
            </IconButton>
          </header>
          <nav className="pv-bottom-nav" aria-label="Tabs">
            {items.map(({ key, title, Icon }) => (
              <a
                key={key}
                href="#frame"
                className={`pv-mobile-nav-link ${key === 'record' ? 'is-recording' : ''}`}
                aria-current={key === currentItem ? 'page' : undefined}
              >
                <SkinSlot
                  name="nav.icon"
                  item={key}
                  active={key === currentItem}
                  variant="mobile"
                  fallback={<Icon size={19} />}
                />
                {t(title)}
              </a>
            ))}
          </nav>
        </div>
      </div>
    </>
  );
}

function SidebarSpecimen({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation();
  return (
    <aside className={`pv-sidebar ${collapsed ? 'is-collapsed' : ''}`}>
      <div className="pv-sidebar__head">
        <ProductImage size={32} />
        {!collapsed && <span className="pv-sidebar__title">Parlevo</span>}
        <IconButton label={t('nav.collapseSidebar')} className="pv-sidebar__toggle">
          <ChevronsLeft size={18} aria-hidden="true" />
        </IconButton>
      </div>
      <nav className="pv-sidebar__nav" aria-label={collapsed ? 'Collapsed' : 'Expanded'}>
        {items.map(({ key, title, Icon }) => (
          <a
            key={key}
            href="#frame"
            className={`pv-nav-link ${collapsed ? 'pv-nav-link--collapsed' : ''}`}
            aria-current={key === currentItem ? 'page' : undefined}
            aria-label={t(title)}
          >
            <SkinSlot
              name="nav.icon"
              item={key}
              active={key === currentItem}
              variant="sidebar"
              fallback={<Icon size={20} />}
            />
            {!collapsed && <span className="pv-nav-link__label">{t(title)}</span>}
            {!collapsed && key === currentItem && <span className="pv-nav-pip" />}
          </a>
        ))}
      </nav>
      <div className="pv-sidebar__foot">
        <button type="button" className="pv-user-trigger" aria-label={t('userMenu.openMenu')}>
          <Avatar name="Mara" size={34} />
          {!collapsed && (
            <>
              <span className="pv-user-trigger__text">
                <span className="pv-user-trigger__name">Mara Lindqvist</span>
                <span className="pv-user-trigger__mail">mara@example.com</span>
              </span>
              <ChevronUp size={16} aria-hidden="true" />
            </>
          )}
        </button>
      </div>
    </aside>
  );
}
