// What a person would see at a glance: texts that are cut or wrapped, colours that can't be read, a page wider than the
// window.
import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';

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
  const { violations } = await new AxeBuilder({ page }).include(within).analyze();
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
