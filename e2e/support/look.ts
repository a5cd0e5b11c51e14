// What a person would see at a glance: texts that are cut or wrapped, colours that can't be read, a page wider than the
// window.
import AxeBuilder from '@axe-core/playwright';
import { expect, type Page } from '@playwright/test';
import { skinIds, type SkinId } from '../../src/core/ui/skinIds';

export interface SkinLook {
  skin: SkinId;
  appearance: 'light' | 'dark';
}

const withoutNight: readonly SkinId[] = ['default', 'pumko', 'holland'];

/** Each skin by day, and by night if it has one. */
export const skinLooks: readonly SkinLook[] = skinIds.flatMap((skin) => [
  { skin, appearance: 'light' },
  ...(withoutNight.includes(skin) ? [] : [{ skin, appearance: 'dark' } as const]),
]);

/** On a page whose sources are served: without loading it anew, which takes longer than looking at it. */
export async function changeLook(page: Page, { skin, appearance }: SkinLook): Promise<void> {
  await page.evaluate(
    async ([skinId, chosen]) => {
      const store = '/src/skins/skinStore.ts';
      const { useSkinStore } = await import(/* @vite-ignore */ store);
      useSkinStore.setState({ skinId, appearance: chosen });
    },
    [skin, appearance],
  );
  await expect(page.locator('html')).toHaveAttribute('data-skin', skin);
  await expect(page.locator('html')).toHaveAttribute('data-appearance', appearance);
}

/** The texts of these elements that take a second line, or the space at their element's or the window's edge. */
export async function brokenTexts(page: Page, selector: string): Promise<string[]> {
  return page.locator(`${selector} >> visible=true`).evaluateAll((elements) =>
    elements
      .filter((element) => {
        const range = document.createRange();
        range.selectNodeContents(element);
        const parts = [...range.getClientRects()].filter(({ width }) => width > 0);
        const text = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
        const lines = new Set<number>();
        while (text.nextNode()) {
          range.selectNodeContents(text.currentNode);
          for (const { top } of range.getClientRects()) lines.add(Math.round(top));
        }
        const box = element.getBoundingClientRect();
        const { paddingLeft, paddingRight } = getComputedStyle(element);
        const left = Math.max(0, box.left + parseFloat(paddingLeft));
        const right = Math.min(innerWidth, box.right - parseFloat(paddingRight));
        return lines.size > 1 || parts.some((part) => part.left < left - 1 || part.right > right + 1);
      })
      .map((element) => element.textContent),
  );
}

export async function widerThanWindow(page: Page): Promise<boolean> {
  return page.evaluate(() => document.documentElement.scrollWidth > innerWidth);
}

/** What axe finds: for a contrast the two colours, for anything else the rule and the element; and a second main heading. */
export async function accessibilityFaults(page: Page, within = 'html'): Promise<string[]> {
  // Halfway through a fade no text has its colour yet, and one may begin while axe is looking.
  const stillness = await page.addStyleTag({
    content:
      '*, ::before, ::after { transition: none !important; animation-duration: 0s !important; animation-delay: 0s !important; }',
  });
  // Otherwise axe would collect what is right, too, and put it together in a page of its own: two thirds of the time.
  const axe = new AxeBuilder({ page }).setLegacyMode(true).options({ resultTypes: ['violations'] });
  const { violations } = await axe.include(within).analyze();
  await stillness.evaluate((style) => (style as HTMLElement).remove());
  const faults = violations.flatMap(({ id, nodes }) =>
    nodes.map(({ any, html }) => {
      const { fgColor, bgColor } = any[0]?.data ?? {};
      return id === 'color-contrast' && fgColor ? `${fgColor} on ${bgColor}` : `${id}: ${html}`;
    }),
  );
  const headings = await page.getByRole('heading', { level: 1 }).allTextContents();
  if (headings.length > 1) faults.push(`several main headings: ${headings.join(', ')}`);
  return [...new Set(faults)];
}

/**
 * Words in the window that stand out too little from what is drawn behind them, each with its contrast: pictures, patterns and
 * glows, which axe leaves undecided. A thin line counts once it takes a twenty-fifth of their ground.
 */
export async function faintWords(page: Page): Promise<string[]> {
  const withoutWords = await page.addStyleTag({
    content: '* { -webkit-text-fill-color: transparent !important }',
  });
  const ground = (await page.screenshot()).toString('base64');
  await withoutWords.evaluate((style) => (style as HTMLElement).remove());
  return page.evaluate(async (data) => {
    const image = new Image();
    image.src = `data:image/png;base64,${data}`;
    await image.decode();
    const context = new OffscreenCanvas(innerWidth, innerHeight).getContext('2d', {
      willReadFrequently: true,
    })!;
    context.drawImage(image, 0, 0);

    const luminance = ([red = 0, green = 0, blue = 0]: Iterable<number>) => {
      const [r, g, b] = [red, green, blue].map((channel) => {
        const share = channel / 255;
        return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
      });
      return 0.2126 * r! + 0.7152 * g! + 0.0722 * b!;
    };
    const paint = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
    const shown = (colour: string) => {
      paint.fillStyle = colour;
      paint.fillRect(0, 0, 1, 1);
      return luminance(paint.getImageData(0, 0, 1, 1).data);
    };

    const faint: string[] = [];
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const element = texts.currentNode.parentElement!;
      const words = texts.currentNode.textContent!.trim();
      if (!words || element.closest(':disabled, svg, [aria-hidden="true"]')) continue;
      const range = document.createRange();
      range.selectNodeContents(texts.currentNode);
      const { left, top, width, height } = range.getClientRects()[0] ?? new DOMRect();
      const isInWindow = left >= 0 && top >= 0 && left + width <= innerWidth && top + height <= innerHeight;
      if (width < 2 || height < 2 || !isInWindow) continue;
      const above = document.elementFromPoint(left + width / 2, top + height / 2);
      if (!above || !(element.contains(above) || above.contains(element))) continue;

      const { color, fontSize, fontWeight } = getComputedStyle(element);
      const isLarge = parseFloat(fontSize) >= (Number(fontWeight) >= 700 ? 18.5 : 24);
      const ink = shown(color);
      // Without the room above and below the letters, where a border may run.
      const { data: pixels } = context.getImageData(left, top + height / 4, width, height / 2);
      const contrasts: number[] = [];
      for (let at = 0; at < pixels.length; at += 4) {
        const behind = luminance(pixels.subarray(at, at + 3));
        contrasts.push((Math.max(ink, behind) + 0.05) / (Math.min(ink, behind) + 0.05));
      }
      const contrast = contrasts.sort((a, b) => a - b)[Math.floor(contrasts.length / 25)]!;
      if (contrast < (isLarge ? 3 : 4.5)) faint.push(`${words.slice(0, 40)}: ${contrast.toFixed(1)}`);
    }
    return faint;
  }, ground);
}

/** The colour that the window shows at a place, as "red green blue". */
export async function colourAt(page: Page, x: number, y: number): Promise<string> {
  const picture = await page.screenshot({ clip: { x, y, width: 1, height: 1 } });
  const reader = await page.context().newPage();
  const colour = await reader.evaluate(async (data) => {
    const image = new Image();
    image.src = `data:image/png;base64,${data}`;
    await image.decode();
    const context = new OffscreenCanvas(1, 1).getContext('2d')!;
    context.drawImage(image, 0, 0);
    return context.getImageData(0, 0, 1, 1).data.slice(0, 3).join(' ');
  }, picture.toString('base64'));
  await reader.close();
  return colour;
}
