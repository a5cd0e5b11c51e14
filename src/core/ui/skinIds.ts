/** All skins, in the order in which the settings list them. */
export const skinIds = [
  'default',
  'pumko',
  'cyber',
  'atompunk',
  'country',
  'pixfarm',
  'holland',
  'pink',
  'fruitfizz',
  'ink',
  'lirelle',
  'dunhuang',
] as const;

export type SkinId = (typeof skinIds)[number];

export const defaultSkinId: SkinId = 'default';

export function isSkinId(value: unknown): value is SkinId {
  return skinIds.includes(value as SkinId);
}
