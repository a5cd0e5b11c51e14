// A skin may replace single texts: partial dictionaries by language, laid over the plain ones.
import { isPlainObject } from '../util/isPlainObject';
import type { Language } from './languages';

export type CopyOverlay = { readonly [Code in Language]?: object };

type Texts = Record<string, unknown>;

/** The base with the overlay's values in it. Only where both hold plain objects are these merged in turn. */
export function mergeTexts(base: object, overlay: object): object {
  const merged: Texts = { ...base };
  for (const [key, value] of Object.entries(overlay)) {
    const before = merged[key];
    merged[key] = isPlainObject(before) && isPlainObject(value) ? mergeTexts(before, value) : value;
  }
  return merged;
}
