// What every skin owes the views: a value of the right form for each shared property, and readable text. That its rules
// touch no other skin is a matter of `npm run check`.
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { readDesignTokenRgb } from '../core/ui/designTokens';
import '../core/ui/styles/main.css';
import { skinList } from './registry';
import './styles';

const root = document.documentElement;
const looks = skinList.flatMap(({ id, appearances }) =>
  appearances.map((appearance) => ({ id, appearance })),
);
const styleRules = allRules([...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]));

/** Names of the scheme's colours: whatever the plain skin gives as channels. */
const colours = styleRules
  .filter((rule) => rule.selectorText.split(', ').includes(':root'))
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
    const channels = (name: string) => readDesignTokenRgb(`--pv-${name}`);
    const grounds = {
      panel: channels('panel'),
      surface: channels('surface'),
      'what lies above cards': shownColour('var(--pv-raised)'),
      // By night, this farm gives text on the bare page colours of its own.
      ...(id !== 'pixfarm' && { page: channels('bg') }),
    };
    for (const [name, ground] of Object.entries(grounds)) {
      for (const text of ['ink', 'muted', 'accent-text']) {
        expect(contrast(channels(text), ground), `${text} on ${name}`).toBeGreaterThanOrEqual(4.5);
      }
    }
    // Bold labels and glyphs.
    expect(contrast(channels('accent-contrast'), channels('accent'))).toBeGreaterThanOrEqual(2.95);
    expect(contrast(channels('danger-contrast'), channels('danger'))).toBeGreaterThanOrEqual(4.5);
  });
});

test.each(skinList)('$id is dark exactly when it says so', ({ id, appearances }) => {
  const darkRules = styleRules.filter(({ selectorText }) =>
    selectorText.includes(`[data-skin="${id}"][data-appearance="dark"]`),
  );
  expect(darkRules.length > 0).toBe(appearances.includes('dark'));
});

const skinFiles = import.meta.glob<string>(['./*/*.css', '!./kit/*'], {
  eager: true,
  query: '?raw',
  import: 'default',
});

test.each(Object.entries(skinFiles))('%s finds its pictures', async (_, text) => {
  for (const [, picture] of text.matchAll(/url\('(\/[^']+)'\)/g)) {
    const { headers } = await fetch(picture!);
    expect(headers.get('content-type'), picture).toMatch(/^image/);
  }
});

test('no two animations share a name, which no skin can keep to itself', () => {
  const names = [...document.styleSheets]
    .flatMap((sheet) => insideGroups([...sheet.cssRules]))
    .filter((rule) => rule instanceof CSSKeyframesRule)
    .map(({ name }) => name);
  expect(names).toContain('pv-fade');
  expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([]);
});

type Channels = readonly number[];

/** The channels of any colour, as the browser draws it. */
function shownColour(colour: string): Channels {
  const probe = document.documentElement.appendChild(document.createElement('i'));
  probe.style.color = colour;
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.fillStyle = getComputedStyle(probe).color;
  context.fillRect(0, 0, 1, 1);
  probe.remove();
  return Array.from(context.getImageData(0, 0, 1, 1).data.slice(0, 3));
}

function contrast(text: Channels, ground: Channels): number {
  const [lighter, darker] = [luminance(text), luminance(ground)].sort((a, b) => b - a);
  return (lighter! + 0.05) / (darker! + 0.05);
}

/** Relative luminance as the accessibility guidelines define it. */
function luminance(colour: Channels): number {
  const [red, green, blue] = Array.from(colour, (channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

/** The rules with selectors, without those nested in them. */
function allRules(rules: CSSRule[]): CSSStyleRule[] {
  return insideGroups(rules).filter((rule) => rule instanceof CSSStyleRule);
}

/** What stands in layers and media queries as if it stood outside. */
function insideGroups(rules: CSSRule[]): CSSRule[] {
  return rules.flatMap((rule) =>
    rule instanceof CSSGroupingRule && !(rule instanceof CSSStyleRule)
      ? insideGroups([...rule.cssRules])
      : rule,
  );
}
