/*
 * Shows who is signed in and opens a menu with the language choice, links to pages and the way to
 * sign out. useHoverMenu owns the open state; the trigger, the key handler, the overlay and the
 * rows all change it through the functions it returns. Choosing a row closes the menu first and
 * then navigates or signs out. The question that belongs to signing out is drawn beside the
 * popover, so closing the menu does not remove it.
 */
import { CalendarDays, ChevronDown, ChevronUp, Globe, Info, LogOut, Settings, Shield } from 'lucide-react';
import { useRef, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { appConfig } from '../../core/config/buildConfig';
import { inAppNavigationState } from '../../core/conference/frame';
import { LangSelect } from '../../core/language/LangSelect';
import { routes } from '../../core/routes';
import { Avatar } from '../../core/ui/Avatar';
import { enterMenu, moveInMenu } from '../../core/ui/menuKeys';
import { useOverlay } from '../../core/ui/useOverlay';
import { useSignOut } from '../../recording/recorder/useSignOut';
import { useHoverMenu } from './useHoverMenu';

/** The account menu at the foot of the sidebar. */
export function UserMenu({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  // While no user is loaded, the contact below is undefined too: the trigger then shows '…' for
  // the name and leaves out the second line.
  const user = useAuthStore((state) => state.user);
  // The address that the service makes up for accounts without one says nothing to their owner.
  const contact = user?.email.endsWith(appConfig.placeholderEmailSuffix) ? user.phone : user?.email;
  const [signOut, question] = useSignOut();
  // This element has to enclose both trigger and popover, since the hook treats a press or a focus
  // outside it as leaving the menu.
  const area = useRef<HTMLDivElement>(null);
  // A press soon after the mouse has opened the menu keeps it open: entering at 1000 ms and
  // pressing at 1200 ms is within the 400 ms allowed, while a press at 1500 ms closes it.
  const { open, show, close, toggle, handlers } = useHoverMenu(area);
  const popover = useOverlay<HTMLDivElement>({ open, onClose: close, modal: false });

  // Called while rendering, it only builds the click handler. The sidebar stays mounted when the
  // page changes, so without close() the menu would remain open over the new page.
  function row(path: string, state?: object) {
    return () => {
      close();
      void navigate(path, { state });
    };
  }

  function leave() {
    close();
    void signOut();
  }

  // The language row stands outside the element with the menu role, because its select box is no
  // menu item and the key handler for moving between rows should not take its keys.
  return (
    <div ref={area} className="pv-user-menu" {...handlers}>
      <button
        type="button"
        className={`pv-user-trigger ${open ? 'is-open' : ''}`}
        aria-haspopup="menu"
        aria-expanded={open}
        aria-label={t('userMenu.openMenu')}
        onClick={toggle}
        onKeyDown={(event) => enterMenu(event, area.current!, show)}
      >
        <Avatar name={user?.username} src={user?.avatar_url} size={34} />
        {!collapsed && (
          <>
            <span className="pv-user-trigger__text">
              <span className="pv-user-trigger__name">{user?.username ?? '…'}</span>
              {/* Who signed in by phone is called by his number until he has a name. */}
              {contact !== user?.username && <span className="pv-user-trigger__mail">{contact}</span>}
            </span>
            {open ? <ChevronUp size={16} aria-hidden="true" /> : <ChevronDown size={16} aria-hidden="true" />}
          </>
        )}
      </button>
      {open && (
        <div ref={popover} className="pv-menu-popover">
          <div className="pv-menu-row">
            <MenuIcon icon={<Globe size={17} />} />
            <span className="pv-menu-row__label">{t('userMenu.language')}</span>
            <LangSelect />
          </div>
          <div role="menu" aria-label={t('userMenu.openMenu')} onKeyDown={moveInMenu}>
            <MenuRow
              icon={<CalendarDays size={17} />}
              onClick={row(routes.conferences, inAppNavigationState)}
            >
              {t('userMenu.conferences')}
            </MenuRow>
            <MenuRow icon={<Settings size={17} />} onClick={row(routes.settings)}>
              {t('userMenu.settings')}
            </MenuRow>
            <MenuRow icon={<Info size={17} />} onClick={row(routes.info)}>
              {t('userMenu.about')}
            </MenuRow>
            {user?.is_admin && (
              <MenuRow icon={<Shield size={17} />} onClick={row(routes.admin)}>
                管理台
              </MenuRow>
            )}
            <hr className="pv-divider" />
            <MenuRow icon={<LogOut size={17} />} className="pv-menu-row--danger" onClick={leave}>
              {t('userMenu.logout')}
            </MenuRow>
          </div>
        </div>
      )}
      {question}
    </div>
  );
}

interface MenuRowProps {
  icon: ReactNode;
  onClick: () => void;
  className?: string;
  children: ReactNode;
}

/**
 * Without the empty default, the class attribute would contain the word "undefined".
 */
function MenuRow({ icon, onClick, className = '', children }: MenuRowProps) {
  return (
    <button type="button" role="menuitem" className={`pv-menu-row ${className}`} onClick={onClick}>
      <MenuIcon icon={icon} />
      {children}
    </button>
  );
}

/**
 * Hidden from screen readers, as the text beside the icon already names the row.
 */
function MenuIcon({ icon }: { icon: ReactNode }) {
  return (
    <span className="pv-menu-icon" aria-hidden="true">
      {icon}
    </span>
  );
}
