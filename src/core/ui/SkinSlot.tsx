// The twenty places of the interface that a skin may draw in its own way. Whoever shows one of them asks `SkinSlot` for
// it by name and brings the look of the plain skin along; the skins' provider fills the context below.
import { createContext, use, type ComponentType, type ReactNode } from 'react';

export type NavItemKey = 'record' | 'timeline' | 'chat' | 'profile';
export type SkinSlotMomentType = 'conversation' | 'note' | 'image' | 'file' | 'link' | 'feed' | 'reflection';
export type RadarPoint = readonly [x: number, y: number];

interface SizeProps {
  /** Side length in pixels; the skin has a size of its own for each picture. */
  size?: number;
}

/** What each place tells the skin's view. All views are decoration: they take no input and are not read out. */
export interface SkinSlotProps {
  /** Covers the window behind the content. */
  'chrome.ambience': object;
  'chrome.hud': object;
  'nav.icon': { item: NavItemKey; active: boolean; variant: 'sidebar' | 'mobile' };
  'record.button': { state: 'idle' | 'starting' | 'recording' };
  'record.idle.companion': { state: 'idle' | 'starting' };
  'record.processing': SizeProps;
  'icon.mic': SizeProps;
  'icon.momentType': SizeProps & { kind: SkinSlotMomentType };
  'player.toggle': { playing: boolean };
  /** `progress` runs from 0 to 1. */
  'player.rail': { progress: number };
  /** `kind` is a summary section's kind, `tone` a class for the box, the children the plain icon. */
  'summary.icon': { kind: string; tone: string; children?: ReactNode };
  'profile.radar.path': { points: readonly RadarPoint[]; kind: 'ring' | 'data'; outermost?: boolean };
  'profile.radar.marker': { x: number; y: number; selected: boolean };
  'chat.assistant.avatar': SizeProps & { speaking?: boolean };
  'auth.companion': SizeProps;
  'empty.generic': SizeProps;
  'empty.timeline': SizeProps;
  'empty.chat': SizeProps;
  'empty.profile': SizeProps;
  'brand.mark': SizeProps;
}

export type SkinSlotName = keyof SkinSlotProps;
export type SkinSlotSet = { readonly [Name in SkinSlotName]?: ComponentType<SkinSlotProps[Name]> };
export type ResolvedAppearance = 'light' | 'dark';

export interface ActiveSkin {
  skinId: string;
  appearance: ResolvedAppearance;
  slots: SkinSlotSet;
}

export const SkinContext = createContext<ActiveSkin>({ skinId: 'default', appearance: 'light', slots: {} });

export function useSkin(): ActiveSkin {
  return use(SkinContext);
}

export function useHasSkinSlot(name: SkinSlotName): boolean {
  return useSkin().slots[name] !== undefined;
}

type SlotRequest<Name extends SkinSlotName> = { name: Name; fallback?: ReactNode } & SkinSlotProps[Name];

/** The active skin's view for this place, else the fallback. Adds no element of its own. */
export function SkinSlot<Name extends SkinSlotName>({ name, fallback = null, ...props }: SlotRequest<Name>) {
  const View = useSkin().slots[name] as ComponentType<object> | undefined;
  return View ? <View {...props} /> : fallback;
}
