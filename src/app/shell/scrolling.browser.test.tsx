/*
 * Tries the scroll hooks in a real browser, on a small frame built like the app's: a scrolling
 * main element that stays while its content is remounted for each path. The list shows its rows
 * only when a test calls rowsArrive, which imitates data that comes late. openFrame mounts the
 * router at /list, and load must follow each arrival there before the position can be checked.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { createMemoryRouter, Link, Outlet, RouterProvider, useLocation } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { returning } from '../../core/ui/useComesBack';
import { useScrollPosition } from '../../core/ui/useScrollPosition';
import { useScrollKeys } from './useScrollKeys';

function Frame() {
  const area = useRef<HTMLElement>(null);
  useScrollPosition(area);
  useScrollKeys(area);
  return (
    <>
      <Link to="/list">To the list</Link>
      <button>Elsewhere</button>
      <main ref={area} tabIndex={-1} style={{ height: 300, overflow: 'auto' }}>
        <div key={useLocation().pathname}>
          <Outlet />
        </div>
      </main>
    </>
  );
}

const Tall = () => <p style={{ height: 4000 }}>Rows</p>;

/**
 * Each List that mounts puts its own setter here, so the function always has to be read anew after
 * a navigation.
 */
let rowsArrive = () => {};

function List() {
  const [there, setThere] = useState(false);
  // A layout effect runs in the same commit that shows "Loading", so whoever has seen that text
  // finds the setter of the present list.
  useLayoutEffect(() => {
    rowsArrive = () => setThere(true);
  }, []);
  return there ? <Tall /> : 'Loading';
}

async function openFrame() {
  const router = createMemoryRouter(
    [
      {
        element: <Frame />,
        children: [
          { path: 'list', element: <List /> },
          { path: 'detail', element: <Tall /> },
        ],
      },
    ],
    { initialEntries: ['/list'] },
  );
  await render(<RouterProvider router={router} />);
  const area = document.querySelector('main')!;
  // Browsers may report fractions of a pixel, hence the rounding.
  return { router, area, top: () => Math.round(area.scrollTop) };
}

async function load() {
  await expect.element(page.getByText('Loading')).toBeVisible();
  rowsArrive();
  await expect.element(page.getByText('Rows')).toBeInTheDocument();
}

test('going back puts a list where it was, once its rows are there; a new page begins at the top', async () => {
  const { router, area, top } = await openFrame();
  await load();
  // The listener has to be there before scrollTo. The event comes later than the call, and waiting
  // for it gives whatever listens the chance to learn of 1500 before the page changes.
  const scrolled = new Promise((resolve) => area.addEventListener('scroll', resolve, { once: true }));
  area.scrollTo({ top: 1500 });
  await scrolled;
  const openDetail = async () => {
    await router.navigate('/detail');
    await expect.poll(top).toBe(0);
  };
  await openDetail();
  await router.navigate(-1);
  await load();
  await expect.poll(top).toBe(1500);

  // A forward navigation that carries the `returning` state counts as coming back and restores
  // 1500 as well.
  await openDetail();
  await router.navigate('/list', { state: returning });
  await load();
  await expect.poll(top).toBe(1500);

  // An ordinary link to the same list is a new visit and starts at 0.
  await openDetail();
  await page.getByRole('link', { name: 'To the list' }).click();
  await load();
  expect(top()).toBe(0);
});

test('the keys that scroll a page do so at once, and buttons keep their space bar', async () => {
  const { router, top } = await openFrame();
  await router.navigate('/detail');
  // Nothing has the focus yet, so the key goes to the body; the hook moves the focus to the area,
  // and the same press scrolls it.
  await userEvent.keyboard('{PageDown}');
  await expect.poll(top).toBeGreaterThan(200);

  await page.getByRole('button', { name: 'Elsewhere' }).click();
  // Space would press the button, so the focus stays there. Home means nothing to a button and may
  // therefore move the focus to the area and scroll it.
  await userEvent.keyboard(' ');
  expect(document.activeElement?.textContent).toBe('Elsewhere');
  await userEvent.keyboard('{Home}');
  await expect.poll(top).toBe(0);
});
