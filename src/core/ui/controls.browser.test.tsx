import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { TraceIdChip } from '../errors/TraceIdChip';
import { startLanguage } from '../language/i18n';
import { Avatar } from './Avatar';
import { Button } from './Button';
import { Markdown } from './Markdown';
import { SegmentedTabs } from './SegmentedTabs';
import { TextField } from './TextField';
import { toneClassForName } from './tone';
import { useCountdown } from './useCountdown';
import './styles/main.css';

beforeAll(() => startLanguage('en'));

test('a busy button keeps its size and the focus, says so, and takes no second press', async () => {
  const send = vi.fn();
  function Form() {
    const [sending, setSending] = useState(false);
    const submit = () => {
      send();
      setSending(true);
    };
    return (
      <Button loading={sending} onClick={submit}>
        Send the invitation
      </Button>
    );
  }
  await render(<Form />);
  const button = page.getByRole('button', { name: 'Send the invitation' });
  await document.fonts.ready;
  const { offsetWidth } = button.element() as HTMLElement;
  expect(button.element().hasAttribute('aria-busy')).toBe(false);

  await userEvent.dblClick(button);
  expect(send).toHaveBeenCalledTimes(1);
  await expect.element(button).toBeDisabled();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  expect((button.element() as HTMLElement).offsetWidth).toBe(offsetWidth);
  await expect.element(button).toHaveFocus();
});

test('tabs are chosen by keyboard, and a press on the chosen one counts too', async () => {
  const onChange = vi.fn();
  const tabs = [
    { value: 'all', label: 'All' },
    { value: 'none', label: 'None', disabled: true },
    { value: 'mine', label: 'Mine' },
  ];
  await render(<SegmentedTabs value="all" onChange={onChange} tabs={tabs} />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await userEvent.tab();
  await userEvent.keyboard(' ');
  expect(onChange.mock.calls).toEqual([['all'], ['mine']]);
});

test("an error is tied to its field, beside the caller's own description", async () => {
  const view = await render(<TextField label="Name" aria-describedby="hint" error="Too long" />);
  const field = page.getByLabelText('Name');
  await expect.element(field).toHaveAttribute('aria-describedby', `hint ${field.element().id}-error`);
  await expect.element(field).toBeInvalid();
  expect(document.getElementById(`${field.element().id}-error`)?.textContent).toBe('Too long');

  await view.rerender(<TextField label="Name" aria-describedby="hint" />);
  await expect.element(field).toHaveAttribute('aria-describedby', 'hint');
  await expect.element(field).toBeValid();
});

test.each([
  ['  bo', 'B', 'bo'],
  ['', 'ME', 'Profile'],
  ['🦊 Fox', '🦊', 'Fox'],
])('the avatar of "%s" shows %s', async (name, face, label) => {
  await render(<Avatar name={name} tinted />);
  await expect.element(page.getByRole('img', { name: label })).toHaveTextContent(face);
});

test('a picture that is gone leaves the initial in its place', async () => {
  await render(<Avatar name="Mei" src="/gone.png" />);
  await expect.element(page.getByRole('img', { name: 'Mei' })).toHaveTextContent('M');
});

test('a text always has the same tone', () => {
  expect([toneClassForName('abc'), toneClassForName('a')]).toEqual(['pv-tone--c3', 'pv-tone--c2']);
});

test('Markdown from outside runs nothing and loads nothing', async () => {
  const text = [
    '**Safe** [bad](javascript:alert(1)) [good](https://example.com/a)',
    '<img src="https://example.com/spy.png" onerror="alert(1)">',
    '![spy](https://example.com/spy.png)',
  ].join('\n\n');
  const { container } = await render(<Markdown text={text} />);
  await expect
    .element(page.getByRole('link', { name: 'good' }))
    .toHaveAttribute('rel', 'noopener noreferrer');
  expect(container.querySelector('img')).toBeNull();
  expect([...container.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    null,
    'https://example.com/a',
  ]);
});

test('Markdown that is nested beyond all reason is shown as it was written', async () => {
  const { container, rerender } = await render(<Markdown text="**The renderer is there**" />);
  await expect.poll(() => container.querySelector('strong')).not.toBeNull();
  for (const mark of ['- ', '>', '1. ', ' > ']) {
    const text = `${mark.repeat(6000)}the words`;
    await rerender(<Markdown text={text} />);
    expect(container.textContent).toBe(text);
  }
});

test('a countdown takes whole seconds and stops at 0', async () => {
  const seen: number[] = [];
  let start: (seconds: number) => void = () => {};
  function Clock() {
    const [remaining, startCountdown] = useCountdown();
    start = startCountdown;
    if (seen.at(-1) !== remaining) seen.push(remaining);
    return remaining;
  }
  await render(<Clock />);
  start(0);
  start(2);
  await expect.poll(() => seen).toEqual([0, 2, 1, 0]);
});

test('an issue id is copied on plain http too, where pages have no clipboard', async () => {
  const clipboard = vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(undefined as never);
  const copied = new Promise((resolve) => {
    document.addEventListener('copy', () => resolve(getSelection()?.toString()), { once: true });
  });
  await render(<TraceIdChip traceId="0123456789abcdef0123456789abcdef" />);
  await userEvent.click(page.getByRole('button', { name: 'Issue ID 01234567' }));
  expect(await copied).toBe('0123456789abcdef0123456789abcdef');
  await expect.element(page.getByRole('button', { name: 'Copied' })).toBeVisible();
  clipboard.mockRestore();
});
