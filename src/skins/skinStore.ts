// Which skin and appearance this device shows. The choice belongs to the device, so it survives sign-out.
import { create } from 'zustand';
import { defaultSkinId, isSkinId, type SkinId } from '../core/ui/skinIds';
import type { ResolvedAppearance } from '../core/ui/SkinSlot';
import { readStored, removeStored, writeStored } from '../core/util/storage';

export const appearanceModes = ['system', 'light', 'dark'] as const;
export type AppearanceMode = (typeof appearanceModes)[number];

/** The page reads both, too, before any script of the client runs (index.html). */
const skinKey = 'parlevo.skin';
const appearanceKey = 'parlevo.appearance';

export function isAppearanceMode(value: unknown): value is AppearanceMode {
  return appearanceModes.includes(value as AppearanceMode);
}

export function readStoredSkin(): SkinId {
  return readChoice(skinKey, isSkinId, defaultSkinId, 'skin');
}

export function readStoredAppearance(): AppearanceMode {
  return readChoice(appearanceKey, isAppearanceMode, 'system', 'appearance');
}

function readChoice<Choice extends string>(
  key: string,
  isChoice: (value: unknown) => value is Choice,
  fallback: Choice,
  kind: string,
): Choice {
  const stored = readStored(key);
  if (stored === null) return fallback;
  if (isChoice(stored)) return stored;
  console.warn(`[skin] The stored ${kind} ${JSON.stringify(stored)} is unknown; ${fallback} takes its place`);
  removeStored(key);
  return fallback;
}

export function hasStoredSkin(): boolean {
  return isSkinId(readStored(skinKey));
}

export function hasStoredAppearance(): boolean {
  return isAppearanceMode(readStored(appearanceKey));
}

interface SkinState {
  skinId: SkinId;
  appearance: AppearanceMode;
  setSkin: (id: string) => void;
  setAppearance: (mode: string) => void;
}

export const useSkinStore = create<SkinState>((set) => ({
  skinId: readStoredSkin(),
  appearance: readStoredAppearance(),
  setSkin: (id) => {
    if (!isSkinId(id)) throw new Error(`Unknown skin id: ${id}`);
    writeStored(skinKey, id);
    set({ skinId: id });
  },
  setAppearance: (mode) => {
    if (!isAppearanceMode(mode)) throw new Error(`Unknown appearance: ${mode}`);
    writeStored(appearanceKey, mode);
    set({ appearance: mode });
  },
}));

/** The tabs of a browser look alike: what is chosen in one of them shows in all. */
export function followSkinOfOtherTabs(): void {
  addEventListener('storage', ({ key }) => {
    if (key !== skinKey && key !== appearanceKey) return;
    useSkinStore.setState({ skinId: readStoredSkin(), appearance: readStoredAppearance() });
  });
}

/** What a skin shows for a chosen mode: the mode's appearance if the skin has it, else the skin's first. */
export function resolveAppearance(
  mode: AppearanceMode,
  offered: readonly ResolvedAppearance[],
): ResolvedAppearance {
  const wanted = mode === 'system' ? systemAppearance() : mode;
  return offered.includes(wanted) ? wanted : (offered[0] ?? 'light');
}

function systemAppearance(): ResolvedAppearance {
  return globalThis.matchMedia?.('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}
