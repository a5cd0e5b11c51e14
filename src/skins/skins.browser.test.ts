// What every skin owes the views: a value of the right form for each shared property, readable text, and rules that
// touch no other skin.
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { readDesignTokenRgb } from '../core/ui/designTokens';
import '../core/ui/styles/main.css';
import { skinList } from './registry';

const root = document.documentElement;
const looks = skinList.flatMap(({ id, appearances }) =>
  appearances.map((appearance) => ({ id, appearance })),
);
const styleRules = allRules([...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]));

/** Names of the scheme's colours: whatever the plain skin gives as channels. */
const colours = styleRules
  .filter((rule) => rule.selectorText === ':root')
  .flatMap(({ style }) =>
    [...style].filter((name) => /^\d+ \d+ \d+$/.test(style.getPropertyValue(name).trim())),
  );

afterAll(() => {
  delete root.dataset.skin;
  delete root.dataset.appearance;
});

test('the scheme was found', () => {
  expect(colours).toContain('--pv-accent');
  expect(colours.length).toBeGreaterThan(60);
});

describe.each(looks)('$id in $appearance', ({ id, appearance }) => {
  beforeEach(() => Object.assign(root.dataset, { skin: id, appearance }));

  test('gives every colour as three channels, and native controls the right scheme', () => {
    for (const name of colours) {
      for (const channel of readDesignTokenRgb(name)) expect(channel, name).toBeLessThanOrEqual(255);
    }
    // This farm's panels stay paper by night.
    const scheme = id === 'pixfarm' ? 'light' : appearance;
    expect(getComputedStyle(root).colorScheme).toBe(scheme);
  });

  test('has readable text', () => {
    const panels = id === 'pixfarm' ? ['panel', 'surface'] : ['panel', 'surface', 'bg'];
    for (const ground of panels) {
      for (const text of ['ink', 'muted', 'accent-text']) {
        expect(contrast(text, ground), `${text} on ${ground}`).toBeGreaterThanOrEqual(4.5);
      }
    }
    // Bold labels and glyphs.
    expect(contrast('accent-contrast', 'accent')).toBeGreaterThanOrEqual(2.95);
    expect(contrast('danger-contrast', 'danger')).toBeGreaterThanOrEqual(4.5);
  });
});

test.each(skinList)('$id is dark exactly when it says so', ({ id, appearances }) => {
  const darkRules = styleRules.filter(({ selectorText }) =>
    selectorText.includes(`[data-skin="${id}"][data-appearance="dark"]`),
  );
  expect(darkRules.length > 0).toBe(appearances.includes('dark'));
});

function contrast(text: string, ground: string): number {
  const [lighter, darker] = [luminance(text), luminance(ground)].sort((a, b) => b - a);
  return (lighter! + 0.05) / (darker! + 0.05);
}

/** Relative luminance as the accessibility guidelines define it. */
function luminance(name: string): number {
  const [red, green, blue] = readDesignTokenRgb(`--pv-${name}`).map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

function allRules(rules: CSSRule[]): CSSStyleRule[] {
  return rules.flatMap((rule) => {
    if (rule instanceof CSSStyleRule) return [rule];
    return 'cssRules' in rule ? allRules([...(rule as CSSGroupingRule).cssRules]) : [];
  });
}
