// The look belongs to the device. The account remembers the one that was chosen last, for devices on which nothing has been
// chosen yet.
import type { ThemeCatalogRecord } from '../api/records/theme';
import { api } from '../core/http/api';
import { isImpersonating } from '../core/session/impersonation';
import { isSkinId } from '../core/ui/skinIds';
import { hasStoredAppearance, hasStoredSkin, useSkinStore } from './skinStore';

/** The skins that the service offers. Takes over the account's look where this device has none of its own. */
export async function readThemes(): Promise<ThemeCatalogRecord> {
  const before = useSkinStore.getState();
  const catalogue = await api.listThemes();
  const { skinId, appearance, setSkin, setAppearance } = useSkinStore.getState();
  // Whoever has chosen something while this was on its way keeps it, and an administrator who looks at an account his own.
  if (before !== useSkinStore.getState() || isImpersonating()) return catalogue;

  // What shows anyway isn't stored: a choice that is made elsewhere later can still arrive.
  const { effective_theme_id: accountSkin, appearance: accountAppearance } = catalogue.settings;
  if (!hasStoredSkin() && isSkinId(accountSkin) && accountSkin !== skinId) setSkin(accountSkin);
  if (!hasStoredAppearance() && accountAppearance && accountAppearance !== appearance)
    setAppearance(accountAppearance);
  return catalogue;
}

/** When somebody has signed in, so that a new device looks like his others at once. */
export function takeOverAccountLook(): void {
  if (hasStoredSkin() && hasStoredAppearance()) return;
  // Without the service, the page looks as it did; the next start asks again.
  readThemes().catch(() => {});
}
