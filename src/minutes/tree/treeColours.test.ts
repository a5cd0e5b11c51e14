import { expect, test } from 'vitest';
import { readCssColor, rgbToOklch, sectionAccentColor, treeHueOffset } from './treeColours';

test('an outline keeps its colours on every visit', () => {
  expect(treeHueOffset('a')).toBe(280);
  expect(treeHueOffset('')).toBe(241);
});

test('no section is brown or yellow, and all are as light as the seed', () => {
  const seed = [8, 122, 85] as const;
  const { lightness } = rgbToOklch(seed);
  for (let index = 0; index < 60; index++) {
    const accent = rgbToOklch(sectionAccentColor(seed, index, 241, 0, lightness));
    const hue = (accent.hue + 360) % 360;
    // Rounding to whole channels moves a hue by a degree or two.
    expect(hue < 28 || hue > 122).toBe(true);
    expect(accent.lightness).toBeCloseTo(lightness, 1);
  }
});

test('a grey skin has grey sections', () => {
  expect(sectionAccentColor([110, 110, 110], 3, 241, 0.2, 0.5)).toEqual([110, 110, 110]);
});

test('reads a colour however a skin writes it', () => {
  expect(readCssColor(' #0a8 ')).toEqual([0, 170, 136]);
  expect(readCssColor('8 122 85')).toEqual([8, 122, 85]);
  expect(readCssColor('')).toBeUndefined();
});
