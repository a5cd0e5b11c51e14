import { useEffect, useState, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { applySkinCopyOverlay } from '../core/language/i18n';
import { defaultSkinId, type SkinId } from '../core/ui/skinIds';
import { SkinContext, type ActiveSkin, type ResolvedAppearance } from '../core/ui/SkinSlot';
import { useServiceReturn } from '../core/ui/useReturn';
import { abortableDelay } from '../core/util/abort';
import { holdPlace } from './holdPlace';
import { getSkin } from './registry';
import { hasStoredSkin, readStoredSkin, resolveAppearance, useSkinStore } from './skinStore';

interface SkinProviderProps {
  children: ReactNode;
  /** Fetches a skin's code; more than once if need be. The name tells the skins apart. */
  importSkin?: <Skin>(name: string, load: () => Promise<Skin>) => Promise<Skin>;
}

/**
 * Loads the chosen skin and shows it to every view. Until a newly chosen skin has loaded, the page keeps the old one;
 * then its colours, texts and drawings change together.
 */
export function SkinProvider({ children, importSkin = twice }: SkinProviderProps) {
  const skinId = useSkinStore((state) => state.skinId);
  const mode = useSkinStore((state) => state.appearance);
  const appearance = resolveAppearance(mode, getSkin(skinId).appearances);
  const [loaded, setLoaded] = useState<ActiveSkin>();

  useEffect(() => {
    let current = true;
    importSkin(`skin-${skinId}`, () => loadSkin(skinId, appearance)).then(
      ({ skin, copy }) => {
        if (!current) return;
        const keepPlace = holdPlace();
        changeColours(skin);
        // In the same frame as the colours, however long the page takes to draw.
        flushSync(() => setLoaded(skin));
        keepPlace();
        return applySkinCopyOverlay(copy);
      },
      (error: unknown) => {
        if (!current) return;
        console.error(`[skin] ${skinId} could not be loaded; ${defaultSkinId} takes its place`, error);
        // The choice stays in storage, for when the network is better.
        useSkinStore.setState({ skinId: defaultSkinId });
      },
    );
    return () => {
      current = false;
    };
  }, [skinId, appearance, importSkin]);
  // One that could not be loaded gets another chance.
  useServiceReturn(() => {
    if (hasStoredSkin()) useSkinStore.setState({ skinId: readStoredSkin() });
  });
  useEffect(() => (loaded?.appearance === 'dark' ? printOnWhite(loaded) : undefined), [loaded]);

  return (
    <SkinContext value={loaded ?? { skinId: defaultSkinId, appearance, slots: {} }}>{children}</SkinContext>
  );
}

/** All at once: with transitions, buttons would still fade while everything around them has changed. */
function changeColours({ skinId, appearance }: ActiveSkin) {
  const root = document.documentElement;
  const running = new Set(document.getAnimations());
  const standstill = document.createElement('style');
  standstill.textContent = '*, ::before, ::after { transition: none !important }';
  document.head.append(standstill);
  Object.assign(root.dataset, { skin: skinId, appearance });
  // Makes the browser take the new values now, while nothing may move.
  void root.offsetHeight;
  standstill.remove();
  // Each skin has cards come in its own way; those on the page are there already.
  for (const animation of document.getAnimations())
    if (!running.has(animation) && animation.effect?.getComputedTiming().endTime !== Infinity)
      animation.finish();
}

/** Browsers leave out the dark background; pale words would be left on white paper. */
function printOnWhite(skin: ActiveSkin): () => void {
  const printing = new AbortController();
  const { signal } = printing;
  const plain: ActiveSkin = { skinId: defaultSkinId, appearance: 'light', slots: {} };
  addEventListener('beforeprint', () => changeColours(plain), { signal });
  addEventListener('afterprint', () => changeColours(skin), { signal });
  return () => printing.abort();
}

async function loadSkin(skinId: SkinId, appearance: ResolvedAppearance) {
  const { loadSlots, loadCopy, loadFonts } = getSkin(skinId);
  const [slots, copy] = await Promise.all([loadSlots(), loadCopy?.(), loadFonts && inTime(loadFonts())]);
  return { skin: { skinId, appearance, slots }, copy };
}

/** In milliseconds. */
const longestWaitForFonts = 500;

/** So that a switch shows all at once. But no skin is worse than none for a font that is slow or missing. */
function inTime(fonts: Promise<void>): Promise<void> {
  return Promise.race([fonts.catch(() => {}), abortableDelay(longestWaitForFonts)]);
}

/** A moment without network must not cost the user the skin. */
async function twice<Result>(_name: string, load: () => Promise<Result>): Promise<Result> {
  try {
    return await load();
  } catch {
    return await load();
  }
}
