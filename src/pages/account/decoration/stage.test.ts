/*
 * Walks along the river on windows of many sizes and checks that neither it nor a quote tied to it
 * touches the form. Each step takes a height from `riverHeight` and hands it to `placeWhisper`,
 * whose box must also stay inside the window.
 */
import { expect, test } from 'vitest';
import { isNearBox, placeWhisper, riverEnd, riverHeight, type Stage } from './stage';

const quoteHeight = 110;

/** Windows from a small phone to a large screen, each with its form where the page puts it. */
const stages: [string, Stage][] = [
  ['large screen', { width: 1920, height: 1080, form: { left: 1416, top: 280, right: 1800, bottom: 820 } }],
  ['laptop', { width: 1280, height: 720, form: { left: 826, top: 80, right: 1210, bottom: 660 } }],
  ['just wide', { width: 881, height: 600, form: { left: 449, top: 60, right: 833, bottom: 640 } }],
  ['tablet', { width: 768, height: 1024, form: { left: 174, top: 70, right: 594, bottom: 620 } }],
  ['phone', { width: 390, height: 844, form: { left: 20, top: 70, right: 370, bottom: 600 } }],
  ['short phone', { width: 390, height: 800, form: { left: 20, top: 70, right: 370, bottom: 600 } }],
  ['small phone', { width: 320, height: 568, form: { left: 20, top: 70, right: 300, bottom: 620 } }],
];

test.each(stages)('on a %s, river and quotes keep clear of the form', (_name, stage) => {
  for (let x = 0; x <= riverEnd(stage); x += 10) {
    const y = riverHeight(stage, x);
    expect(isNearBox(stage.form, x, y, 8)).toBe(false);
    const quote = placeWhisper(stage, x, y, quoteHeight);
    // No room is a valid answer: on the small phone a quote could start at 646 at the earliest,
    // but at 400 at the latest.
    if (!quote) continue;
    expect(quote.left).toBeGreaterThanOrEqual(0);
    expect(quote.bottom).toBeLessThanOrEqual(stage.height);
    expect(quote.right <= stage.form.left || quote.top >= stage.form.bottom).toBe(true);
    // Larger values lie lower, so the quote has to end above the lower of these two points.
    expect(quote.bottom).toBeLessThan(Math.max(y, riverHeight(stage, quote.left)));
  }
});
