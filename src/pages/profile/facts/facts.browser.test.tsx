/*
 * Renders the facts section in a real browser with the page's styles, because the test measures
 * where the dates end up.
 */
import { beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { startLanguage } from '../../../core/language/i18n';
import { FactsSection } from './FactsSection';
import '../../../core/ui/styles/main.css';
import '../profile.css';

beforeAll(() => startLanguage('en'));

test('dates stand at the end of their rows, also of a fact that nothing stands behind', async () => {
  const fact = { title: '', evidence: [], occurred_at: '2026-03-05T08:00:00Z' };
  // Only the second has a quote, and so something to unfold.
  const facts = [
    { ...fact, fact_id: '1', content: 'Sails' },
    { ...fact, fact_id: '2', content: 'Sings', quote: 'I sing.' },
  ];
  await render(<FactsSection categories={[{ category_id: '1', name: 'Likes', facts }]} />);
  await expect.element(page.getByText('Sails')).toBeVisible();
  const edgeOf = (selector: string) =>
    [...document.querySelectorAll(selector)].map((element) => element.getBoundingClientRect().right);
  const [rowEnd] = edgeOf('li');
  const arrowAndGap = 24;
  // The plain row's date reaches the row's edge; the other ends 24 pixels earlier, leaving room
  // for the arrow.
  expect(edgeOf('time')).toEqual([rowEnd, rowEnd! - arrowAndGap]);
});
