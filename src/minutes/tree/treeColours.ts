// The colours of an outline's sections: one hue each, all as light and as strong as the seed, so that none shouts.

export type Rgb = readonly [red: number, green: number, blue: number];

/** Apart as far as possible, however many sections follow. */
const goldenAngle = 137.508;

/** Hues that a section may have, in degrees: browns and yellows look like dirt at the lightness of text. */
const hueBands = [
  [345, 385],
  [125, 200],
  [205, 290],
  [292, 340],
] as const;
const hueBandsWidth = hueBands.reduce((sum, [start, end]) => sum + end - start, 0);

const greyChroma = 0.03;
const gamutSteps = 24;
/** Luminance of a background below which text is light. */
const darkLuminance = 0.18;

/** "#rgb", "#rrggbb" or three numbers. */
export function readCssColor(value: string): Rgb | undefined {
  const text = value.trim();
  const hex = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(text)?.[1];
  if (hex) {
    const size = hex.length / 3;
    const channel = (index: number) => {
      const digits = hex.slice(index * size, (index + 1) * size);
      return Number.parseInt(digits.padStart(2, digits), 16);
    };
    return [channel(0), channel(1), channel(2)];
  }
  const [red, green, blue] = (text.match(/-?\d*\.?\d+/g) ?? []).map(Number);
  return red === undefined || green === undefined || blue === undefined ? undefined : [red, green, blue];
}

/** FNV-1a of the key, so that an outline keeps its colours on every visit. */
export function treeHueOffset(key: string): number {
  let hash = 2166136261;
  for (let index = 0; index < key.length; index++)
    hash = Math.imul(hash ^ key.charCodeAt(index), 16777619) >>> 0;
  return 60 + (hash % 240);
}

export function sectionAccentColor(
  seed: Rgb,
  index: number,
  hueOffset: number,
  leastChroma: number,
  lightness: number,
): Rgb {
  const { chroma, hue } = rgbToOklch(seed);
  if (chroma < greyChroma) return seed;
  return fitToSrgbGamut(
    lightness,
    Math.max(chroma, leastChroma),
    foldHueIntoBands(hue + hueOffset + index * goldenAngle),
  );
}

function foldHueIntoBands(hue: number): number {
  let position = ((((hue % 360) + 360) % 360) / 360) * hueBandsWidth;
  for (const [start, end] of hueBands) {
    if (position < end - start) return (start + position) % 360;
    position -= end - start;
  }
  return hueBands[0][0];
}

export function rgbToOklch([red, green, blue]: Rgb): { lightness: number; chroma: number; hue: number } {
  const [r, g, b] = [decode(red), decode(green), decode(blue)];
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  const a = 1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s;
  const yellow = 0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s;
  return {
    lightness: 0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    chroma: Math.hypot(a, yellow),
    hue: (Math.atan2(yellow, a) * 180) / Math.PI,
  };
}

/** The nearest colour that a screen can show: paler, never another hue. */
function fitToSrgbGamut(lightness: number, chroma: number, hue: number): Rgb {
  const angle = (hue * Math.PI) / 180;
  for (let step = 0; step <= gamutSteps; step++) {
    const reduced = chroma * (1 - step / gamutSteps);
    const linear = oklabToLinear(lightness, reduced * Math.cos(angle), reduced * Math.sin(angle));
    if (linear.every((channel) => channel >= -0.001 && channel <= 1.001)) return encodeAll(linear);
  }
  return encodeAll(oklabToLinear(lightness, 0, 0));
}

export function isDark([red, green, blue]: Rgb): boolean {
  return 0.2126 * decode(red) + 0.7152 * decode(green) + 0.0722 * decode(blue) < darkLuminance;
}

function oklabToLinear(lightness: number, a: number, b: number): Rgb {
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ];
}

function decode(channel: number): number {
  const value = channel / 255;
  return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
}

function encodeAll([red, green, blue]: Rgb): Rgb {
  return [encode(red), encode(green), encode(blue)];
}

function encode(linear: number): number {
  const value = Math.min(1, Math.max(0, linear));
  return Math.round(255 * (value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055));
}
