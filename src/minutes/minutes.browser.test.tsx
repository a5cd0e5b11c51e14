import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import type { SummarySectionRecord } from '../api/records/summaryDocument';
import { startLanguage } from '../core/language/i18n';
import { StructuredBlock } from './live/StructuredBlocks';
import { EvidenceList } from './summary/EvidenceList';
import { FinalSummary } from './summary/FinalSummary';
import { SourceJumpProvider, SourceLink } from './transcript/SourceLink';
import { TranscriptCard } from './transcript/TranscriptCard';
import { useSourceJump } from './transcript/useSourceJump';
import '../core/ui/styles/main.css';
import './live/liveSummary.css';

beforeAll(() => startLanguage('en'));

const said = 'The licence runs out next month.';
const section = { title: '', needs_review: false, origin: 'generated' as const };
const sections: SummarySectionRecord[] = [
  { ...section, id: 'topics', kind: 'topics', topics: [{ title: 'Maps', summary: '', sources: [] }] },
  {
    ...section,
    id: 'content',
    kind: 'full_content',
    content: '',
    groups: [{ title: 'Risks', items: [{ text: 'Licence', kind: 'risk', sources: [{ text: said }] }] }],
  },
];
const document = { document_id: 'd', revision: 1, sections };

test('what was opened in a section stays open when the section changes its column', async () => {
  const view = await render(<FinalSummary document={document} momentTitle="" />);
  const columnOf = () => [
    ...window.document.querySelectorAll('.pv-final-summary-column:last-child [data-section-id]'),
  ];
  view.container.style.width = '500px';
  await expect.poll(() => columnOf().length).toBe(2);
  await page.getByRole('button', { name: 'View evidence (1)' }).click();
  view.container.style.width = '800px';
  await expect.poll(() => columnOf().length).toBe(1);
  await expect.element(page.getByText(said)).toBeVisible();
});

test('an item brings its words to the middle of a transcript that was not on the page', async () => {
  const transcript = Array.from({ length: 300 }, (_, index) => (index === 250 ? said : `Line ${index}`));
  function Minutes() {
    const [revealed, setRevealed] = useState(false);
    const jump = useSourceJump({ enabled: true, reveal: () => setRevealed(true) });
    return (
      <SourceJumpProvider jump={jump}>
        {revealed ? (
          <TranscriptCard transcript={transcript.join('\n')} />
        ) : (
          <FinalSummary document={document} momentTitle="" />
        )}
      </SourceJumpProvider>
    );
  }
  await render(<Minutes />);
  await page.getByText('Licence').click();
  const line = page.getByText(said);
  await expect.element(line).toHaveClass('pv-seg-flash');
  await expect.element(line).toHaveFocus();
  const distance = () => {
    const { top, bottom } = line.element().getBoundingClientRect();
    return Math.abs((top + bottom) / 2 - innerHeight / 2);
  };
  await expect.poll(distance).toBeLessThan(20);
});

test('each of the words behind an item leads to its own place', async () => {
  const jump = vi.fn();
  await render(
    <SourceJumpProvider jump={jump}>
      <SourceLink sources={[{ text: 'The first one.' }, { text: 'The second one.' }]}>
        <EvidenceList sources={[{ text: 'The first one.' }, { text: 'The second one.' }]} />
      </SourceLink>
    </SourceJumpProvider>,
  );
  await page.getByRole('button', { name: 'View evidence (2)' }).click();
  await page.getByText('The second one.').click();
  expect(jump.mock.calls).toEqual([[[{ kind: 'quote', text: 'The second one.' }]]]);
});

test('a live table of few columns is seen whole on a phone', async () => {
  const headers = ['Battery', 'Tent', 'Price'];
  const rows = [
    ['30 %', 'small', '120 €'],
    ['5 %', 'large', '240 €'],
  ];
  const view = await render(<StructuredBlock content={{ type: 'table', caption: '', headers, rows }} />);
  view.container.style.width = '290px';
  const { clientWidth, scrollWidth } = view.container.querySelector('.pv-live-table')!;
  expect(scrollWidth).toBe(clientWidth);
});

test('a table of the minutes is seen whole beside the timeline', async () => {
  const titles = ['What', 'Lasts', 'Shows where you are', 'Weak point'];
  const cells = ['Watch', 'a whole weekend in summer', 'yes, in three colours', 'too small to plan on'];
  const table: SummarySectionRecord = {
    ...section,
    id: 'table',
    kind: 'table',
    columns: titles.map((title) => ({ id: title, title })),
    rows: [{ id: '1', cells: Object.fromEntries(cells.map((cell, index) => [titles[index], cell])) }],
  };
  const view = await render(<FinalSummary document={{ ...document, sections: [table] }} momentTitle="" />);
  view.container.style.width = '500px';
  const { clientWidth, scrollWidth } = view.container.querySelector('.pv-summary-table')!;
  expect(scrollWidth).toBe(clientWidth);
});

test('an address that would run a script is no link', async () => {
  const task = { id: 'a', content: 'Look', status: 'pending' as const, sources: [], needs_review: false };
  const external = { provider: 'Board', uri: 'javascript:alert(1)' };
  const tasks = [{ ...task, title: '', external_task: external }];
  const todo: SummarySectionRecord = { ...section, id: 'todo', kind: 'todo', tasks };
  await render(<FinalSummary document={{ ...document, sections: [todo] }} momentTitle="" />);
  await expect.element(page.getByText('Board ↗')).not.toHaveAttribute('href');
});

test('words of an unknown voice are not put into the mouth of whoever spoke before', async () => {
  const line = { start_ms: 0, origin: 'generated' as const };
  const segments = [
    { ...line, segment_id: '1', text: "Please don't burn the place down.", speaker_display_name: 'Helen' },
    { ...line, segment_id: '2', text: "I'll try." },
  ];
  const transcript = { run_id: '1', segments, revision: 1, etag: '', user_edited: false };
  const { container } = await render(<TranscriptCard editable={transcript} />);
  expect(container.querySelector('[data-segment-id="2"]')).toHaveTextContent("UnlabeledI'll try.");
});
