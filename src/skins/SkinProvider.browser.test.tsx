import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { i18n, startLanguage } from '../core/language/i18n';
import { SkinSlot, useSkin, type SkinSlotSet } from '../core/ui/SkinSlot';
import { getSkin } from './registry';
import { SkinProvider } from './SkinProvider';
import { readStoredAppearance, readStoredSkin, resolveAppearance, useSkinStore } from './skinStore';

beforeAll(() => startLanguage('zh'));
beforeEach(() => {
  localStorage.clear();
  useSkinStore.setState({ skinId: 'default', appearance: 'light' });
});

const root = document.documentElement;

function ShownSkin() {
  const { skinId, appearance } = useSkin();
  return (
    <p>
      {skinId}/{appearance} <SkinSlot name="brand.mark" fallback="plain" />
    </p>
  );
}

function slotsOf(id: string, load: () => Promise<SkinSlotSet>) {
  return vi.spyOn(getSkin(id), 'loadSlots').mockImplementation(load);
}

test('an unreadable choice is dropped and the plain skin shown', () => {
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  localStorage.setItem('parlevo.skin', 'foo');
  localStorage.setItem('parlevo.appearance', 'dusk');
  expect([readStoredSkin(), readStoredAppearance()]).toEqual(['default', 'system']);
  expect(warning).toHaveBeenCalledWith('[skin] The stored skin "foo" is unknown; default takes its place');
  expect(localStorage.length).toBe(0);
});

test('a skin without a dark side stays light', () => {
  expect(resolveAppearance('dark', getSkin('holland').appearances)).toBe('light');
  expect(resolveAppearance('dark', getSkin('ink').appearances)).toBe('dark');
});

test('colours, drawings and texts change together, and the last of two quick choices holds', async () => {
  let finishInk: (slots: SkinSlotSet) => void = () => {};
  const ink = slotsOf('ink', () => new Promise((resolve) => (finishInk = resolve)));
  const pumko = slotsOf('pumko', async () => ({ 'brand.mark': () => 'cat' }));
  const view = await render(
    <SkinProvider>
      <ShownSkin />
    </SkinProvider>,
  );
  await expect.poll(() => root.dataset.skin).toBe('default');

  useSkinStore.getState().setSkin('ink');
  await expect.poll(() => ink.mock.calls.length).toBe(1);
  const seenWithNewColours: (string | null)[] = [];
  const observer = new MutationObserver(() => seenWithNewColours.push(view.container.textContent));
  observer.observe(root, { attributeFilter: ['data-skin'] });
  useSkinStore.getState().setSkin('pumko');
  await expect.element(view.getByText('pumko/light cat')).toBeVisible();
  expect(seenWithNewColours).toEqual(['pumko/light cat']);
  observer.disconnect();
  finishInk({ 'brand.mark': () => 'seal' });
  await expect.poll(() => i18n.t('login.slogan')).toBe('Parlevo · 做你的史官');
  expect([root.dataset.skin, localStorage.getItem('parlevo.skin')]).toEqual(['pumko', 'pumko']);
  pumko.mockRestore();
  ink.mockRestore();
});

test('a switch leaves what is looked at in its place, and nothing on the page comes in anew', async () => {
  const view = await render(
    <SkinProvider>
      <style>{`
        [data-skin='ink'] h1 { height: 500px }
        [data-skin='ink'] button { animation: come-in 60s }
        @keyframes come-in { from { opacity: 0 } }
      `}</style>
      <main style={{ height: 300, overflow: 'auto' }}>
        <h1 style={{ marginBottom: 200 }}>Settings</h1>
        <button type="button">Ink</button>
        <p style={{ height: 2000 }} />
      </main>
    </SkinProvider>,
  );
  await expect.poll(() => root.dataset.skin).toBe('default');
  const button = view.getByRole('button').element() as HTMLElement;
  button.focus();
  const place = () => Math.round(button.getBoundingClientRect().top);
  const before = place();
  useSkinStore.getState().setSkin('ink');
  await expect.poll(() => root.dataset.skin).toBe('ink');
  expect(place()).toBe(before);
  expect(button.getAnimations()).toEqual([]);
  // The browser corrects the place by itself only with the next frame.
  await new Promise(requestAnimationFrame);
  expect(place()).toBe(before);
});

test('a font that never comes does not hold its skin back', async () => {
  const fonts = vi.spyOn(getSkin('country'), 'loadFonts').mockImplementation(() => new Promise(() => {}));
  useSkinStore.getState().setSkin('country');
  await render(
    <SkinProvider>
      <ShownSkin />
    </SkinProvider>,
  );
  await expect.poll(() => root.dataset.skin).toBe('country');
  fonts.mockRestore();
});

test('a skin that can not be loaded gives way to the plain one until the network is back', async () => {
  const failure = vi.spyOn(console, 'error').mockImplementation(() => {});
  const ink = slotsOf('ink', () => Promise.reject(new Error('gone')));
  useSkinStore.getState().setSkin('ink');
  await render(
    <SkinProvider>
      <ShownSkin />
    </SkinProvider>,
  );
  await expect.poll(() => root.dataset.skin).toBe('default');
  expect(localStorage.getItem('parlevo.skin')).toBe('ink');
  expect(ink).toHaveBeenCalledTimes(2);
  expect(failure.mock.lastCall?.[0]).toContain('ink');
  ink.mockRestore();
  dispatchEvent(new Event('online'));
  await expect.poll(() => root.dataset.skin).toBe('ink');
});

test('a skin that is missing, and the plain one in its place, are fetched under names of their own', async () => {
  const names: string[] = [];
  const failing = vi.spyOn(console, 'error').mockImplementation(() => {});
  useSkinStore.setState({ skinId: 'ink' });
  await render(
    <SkinProvider
      importSkin={async (name, load) => {
        names.push(name);
        if (name === 'skin-ink') throw new Error('Its file is gone');
        return load();
      }}
    >
      <ShownSkin />
    </SkinProvider>,
  );
  await expect.poll(() => names).toEqual(['skin-ink', 'skin-default']);
  failing.mockRestore();
});
