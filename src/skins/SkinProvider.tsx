import { useEffect, useState, type ReactNode } from 'react';
import { applySkinCopyOverlay } from '../core/language/i18n';
import { defaultSkinId, type SkinId } from '../core/ui/skinIds';
import { SkinContext, type ActiveSkin, type ResolvedAppearance } from '../core/ui/SkinSlot';
import { getSkin } from './registry';
import { resolveAppearance, useSkinStore } from './skinStore';

/**
 * Loads the chosen skin and shows it to every view. Until a newly chosen skin has loaded, the page keeps the old one;
 * then its colours, texts and drawings change together.
 */
export function SkinProvider({ children }: { children: ReactNode }) {
  const skinId = useSkinStore((state) => state.skinId);
  const mode = useSkinStore((state) => state.appearance);
  const appearance = resolveAppearance(mode, getSkin(skinId).appearances);
  const [loaded, setLoaded] = useState<ActiveSkin>();

  useEffect(() => {
    let current = true;
    loadSkin(skinId, appearance).then(
      ({ skin, copy }) => {
        if (!current) return;
        document.documentElement.dataset.skin = skinId;
        document.documentElement.dataset.appearance = appearance;
        setLoaded(skin);
        return applySkinCopyOverlay(copy);
      },
      (error: unknown) => {
        if (!current) return;
        console.error(`[skin] 皮肤 ${skinId} 加载失败，回退到 default`, error);
        if (skinId !== defaultSkinId) useSkinStore.getState().setSkin(defaultSkinId);
      },
    );
    return () => {
      current = false;
    };
  }, [skinId, appearance]);

  return (
    <SkinContext value={loaded ?? { skinId: defaultSkinId, appearance, slots: {} }}>{children}</SkinContext>
  );
}

async function loadSkin(skinId: SkinId, appearance: ResolvedAppearance) {
  const { loadSlots, loadCopy } = getSkin(skinId);
  const [slots, copy] = await Promise.all([twice(loadSlots), loadCopy && twice(loadCopy)]);
  return { skin: { skinId, appearance, slots }, copy };
}

/** A moment without network must not cost the user the skin. */
async function twice<Result>(load: () => Promise<Result>): Promise<Result> {
  try {
    return await load();
  } catch {
    return await load();
  }
}
