import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startLanguage } from '../../../core/language/i18n';
import { IntroGate } from './IntroGate';
import { afterIntro } from './introLatch';

test('what waits for the intro starts once, however the intro ends', async () => {
  await startLanguage();
  const contents = vi.fn();
  const cancelled = vi.fn();
  const onFinished = vi.fn();
  afterIntro(contents);
  afterIntro(cancelled)();

  const first = await render(<IntroGate onFinished={onFinished} />);
  expect(contents).not.toHaveBeenCalled();
  first.container.querySelector('button')!.click();
  await vi.waitFor(() => expect(onFinished).toHaveBeenCalledTimes(1));
  expect([contents, cancelled].map((call) => call.mock.calls.length)).toEqual([1, 0]);
  expect(first.container.childElementCount).toBe(0);

  // It has played: a second one leaves at once, and nothing waits any more.
  const second = await render(<IntroGate onFinished={onFinished} />);
  expect(second.container.childElementCount).toBe(0);
  expect(onFinished).toHaveBeenCalledTimes(2);
  afterIntro(contents);
  expect(contents).toHaveBeenCalledTimes(2);

  // The app in its native shell begins with it every time.
  const third = await render(<IntroGate standalone onFinished={onFinished} />);
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  await vi.waitFor(() => expect(onFinished).toHaveBeenCalledTimes(3), 6000);
  expect(third.container.childElementCount).toBe(0);
});
