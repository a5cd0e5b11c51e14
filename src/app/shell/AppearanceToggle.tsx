/*
 * Shows a button that switches the skin store to the other appearance, and nothing for a skin with
 * fewer than two.
 */
import { Moon, Sun } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../core/ui/IconButton';
import { getSkin } from '../../skins/registry';
import { useSkinStore } from '../../skins/skinStore';

/** Offers the other appearance, where the skin has two. */
export function AppearanceToggle() {
  const { t } = useTranslation();
  const skinId = useSkinStore((state) => state.skinId);
  const appearance = useSkinStore((state) => state.appearance);
  const setAppearance = useSkinStore((state) => state.setAppearance);
  // Returns only after all hooks have run, so their order stays the same when the skin changes.
  if (getSkin(skinId).appearances.length < 2) return null;

  // Icon and label name the target, not the present state: in "dark" the button shows the sun.
  const other = appearance === 'dark' ? 'light' : 'dark';
  const Icon = other === 'light' ? Sun : Moon;
  return (
    <IconButton
      className="pv-topbar__theme"
      label={t(`skin.appearance_${other}`)}
      onClick={() => setAppearance(other)}
    >
      <Icon size={18} aria-hidden="true" />
    </IconButton>
  );
}
