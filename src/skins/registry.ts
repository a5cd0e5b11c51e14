// The twelve looks of the client, each a folder here (see README.md).
import { skinIds, type SkinId } from '../core/ui/skinIds';
import { atompunk } from './atompunk/skin';
import { country } from './country/skin';
import { cyber } from './cyber/skin';
import { plain } from './default/skin';
import type { Skin, SkinDefinition } from './definition';
import { dunhuang } from './dunhuang/skin';
import { fruitfizz } from './fruitfizz/skin';
import { holland } from './holland/skin';
import { ink } from './ink/skin';
import { lirelle } from './lirelle/skin';
import { pink } from './pink/skin';
import { pixfarm } from './pixfarm/skin';
import { pumko } from './pumko/skin';

const skins: Record<SkinId, Skin> = {
  default: plain,
  pumko,
  cyber,
  atompunk,
  country,
  pixfarm,
  holland,
  pink,
  fruitfizz,
  ink,
  lirelle,
  dunhuang,
};

/** In the order in which the settings list them. */
export const skinList: readonly SkinDefinition[] = skinIds.map((id) => ({
  id,
  labelKey: `skin.${id}`,
  descKey: `skin.${id}Desc`,
  ...skins[id],
}));

export function getSkin(id: string): SkinDefinition {
  const skin = skinList.find((entry) => entry.id === id);
  if (!skin) throw new Error(`Unknown skin id: ${id}`);
  return skin;
}
