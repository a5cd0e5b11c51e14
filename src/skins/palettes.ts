// The colours of skins that aren't on, for whoever chooses one. They stand in the stylesheet that every page has.
import { defaultSkinId, type SkinId } from '../core/ui/skinIds';

/** Channels, as in the stylesheet. */
export interface Palette {
  page: string;
  accent: string;
}

/** By day; none when the stylesheet can't be read. */
export function paletteOf(id: SkinId): Palette | undefined {
  const selector = id === defaultSkinId ? ':root' : `html[data-skin="${id}"]`;
  const rule = paletteRules().find(({ selectorText }) => selectorText.split(/,\s*/).includes(selector));
  if (!rule) return undefined;
  const value = (name: string) => rule.style.getPropertyValue(name).trim();
  return { page: value('--pv-bg'), accent: value('--pv-accent') };
}

let found: CSSStyleRule[] | undefined;

function paletteRules(): CSSStyleRule[] {
  // Others set the page colour alone, for the first frame.
  found ??= [...document.styleSheets]
    .flatMap((sheet) => styleRules(sheet.cssRules))
    .filter(({ style }) => style.getPropertyValue('--pv-accent') !== '');
  return found;
}

function styleRules(rules: CSSRuleList): CSSStyleRule[] {
  return [...rules].flatMap((rule) => {
    if (rule instanceof CSSStyleRule) return [rule];
    return rule instanceof CSSLayerBlockRule ? styleRules(rule.cssRules) : [];
  });
}
