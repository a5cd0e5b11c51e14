import { useEffect, useState, type ReactNode } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { startLanguage } from '../language/i18n';
import { BottomSheet } from './BottomSheet';
import { Modal } from './Modal';
import { ToastProvider, useToast, type ShowToast } from './toast';
import { useConfirm, type Confirm } from './useConfirm';
import './styles/main.css';

beforeAll(() => startLanguage('en'));

const button = (name: string) => page.getByRole('button', { name, exact: true });
const focusedText = () => document.activeElement?.textContent || document.activeElement?.getAttribute('name');

/** A page with a sheet from which a dialog opens. */
function SheetWithDialog({ extra }: { extra?: ReactNode }) {
  const [sheet, setSheet] = useState(false);
  const [dialog, setDialog] = useState(false);
  return (
    <>
      <button onClick={() => setSheet(true)}>Open sheet</button>
      <BottomSheet open={sheet} onClose={() => setSheet(false)} title="Sheet">
        <button disabled>Disabled</button>
        <button onClick={() => setDialog(true)}>Open dialog</button>
        <button style={{ display: 'none' }}>Hidden</button>
        <input name="last" aria-label="last" />
        {extra}
      </BottomSheet>
      <Modal open={dialog} onClose={() => setDialog(false)} title="Dialog" closeOnEscape>
        <button onClick={() => setSheet(false)}>Close the sheet below</button>
      </Modal>
    </>
  );
}

test('the focus goes into a sheet, round in it, and back to where it was', async () => {
  await render(<SheetWithDialog />);
  await button('Open sheet').click();
  await expect.poll(focusedText).toBe('Open dialog');

  await userEvent.tab({ shift: true });
  expect(focusedText()).toBe('last');
  await userEvent.tab();
  expect(focusedText()).toBe('Open dialog');

  expect(document.body.style.overflow).toBe('hidden');
  await userEvent.keyboard('{Escape}');
  await expect.poll(focusedText).toBe('Open sheet');
  expect(document.body.style.overflow).toBe('');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a press beside a dialog closes it, but not the double click that opened it', async () => {
  await render(<SheetWithDialog />);
  await button('Open sheet').dblClick();
  const sheet = page.getByRole('dialog', { name: 'Sheet' });
  await expect.element(sheet).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.element(sheet).toBeVisible();
  await userEvent.click(document.querySelector('.pv-mask')!, { position: { x: 5, y: 5 } });
  await expect.element(sheet).not.toBeInTheDocument();
});

test('a double click on a dialog’s button doesn’t reach the page behind it', async () => {
  const onPage = vi.fn();
  function Page() {
    const [open, setOpen] = useState(true);
    return (
      <>
        <button style={{ position: 'fixed', inset: 0 }} onClick={onPage}>
          Behind
        </button>
        <Modal open={open} onClose={() => setOpen(false)} title="Dialog">
          <button onClick={() => setOpen(false)}>Done</button>
        </Modal>
      </>
    );
  }
  await render(<Page />);
  await button('Done').dblClick();
  expect(onPage).not.toHaveBeenCalled();
  await button('Behind').click();
  expect(onPage).toHaveBeenCalledOnce();
});

test('Escape closes only the topmost', async () => {
  await render(<SheetWithDialog />);
  await button('Open sheet').click();
  await button('Open dialog').click();
  await expect.poll(focusedText).toBe('Close the sheet below');

  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog', { name: 'Dialog' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('dialog', { name: 'Sheet' })).toBeVisible();
  expect(focusedText()).toBe('Open dialog');
});

test('overlays that close in opening order leave the page scrolling and the focus at the start', async () => {
  await render(<SheetWithDialog />);
  await button('Open sheet').click();
  await button('Open dialog').click();
  await button('Close the sheet below').click();
  expect(document.body.style.overflow).toBe('hidden');
  await userEvent.keyboard('{Escape}');
  await expect.poll(focusedText).toBe('Open sheet');
  expect(document.body.style.overflow).toBe('');
});

test('Escape that a field or an input method takes for itself closes nothing', async () => {
  const field = (
    <input
      name="edit"
      aria-label="edit"
      onKeyDown={(event) => event.key === 'Escape' && event.preventDefault()}
    />
  );
  await render(<SheetWithDialog extra={field} />);
  await button('Open sheet').click();
  await page.getByLabelText('edit').click();
  await userEvent.keyboard('{Escape}');
  await page.getByLabelText('last').click();
  document.activeElement?.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }),
  );
  await expect.element(page.getByRole('dialog', { name: 'Sheet' })).toBeVisible();
});

test('a sheet without controls holds the focus itself', async () => {
  await render(
    <BottomSheet open onClose={() => {}} ariaLabel="Words only">
      text
    </BottomSheet>,
  );
  const sheet = page.getByRole('dialog', { name: 'Words only' });
  await expect.element(sheet).toHaveFocus();
  await userEvent.tab();
  await expect.element(sheet).toHaveFocus();
});

test('a field with autofocus keeps it, and the opener still gets the focus back', async () => {
  function Renaming() {
    const [open, setOpen] = useState(false);
    return (
      <>
        <button onClick={() => setOpen(true)}>Rename</button>
        <Modal open={open} onClose={() => setOpen(false)} title="Name">
          <input name="first" aria-label="first" />
          <input name="wanted" aria-label="wanted" autoFocus />
        </Modal>
      </>
    );
  }
  await render(<Renaming />);
  await button('Rename').click();
  await expect.element(page.getByRole('textbox', { name: 'wanted' })).toHaveFocus();
  // A key that many press to leave a field doesn't throw the form away.
  await userEvent.keyboard('{Escape}');
  expect(focusedText()).toBe('wanted');
  await button('Cancel').click();
  await expect.poll(focusedText).toBe('Rename');
});

test('every question gets an answer', async () => {
  const ready = vi.fn<(confirm: Confirm) => void>();
  function Asking() {
    const [confirm, dialog] = useConfirm();
    useEffect(() => ready(confirm), [confirm]);
    return dialog;
  }
  const view = await render(<Asking />);
  const confirm = ready.mock.lastCall![0];

  const accepted = confirm({ title: 'Delete it?', confirmLabel: 'Delete' });
  await button('Delete').click();
  expect(await accepted).toBe(true);

  const cancelled = confirm({ title: 'Delete it?' });
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(await cancelled).toBe(false);

  const replaced = confirm({ title: 'First?' });
  const leftOpen = confirm({ title: 'Second?' });
  expect(await replaced).toBe(false);
  await view.unmount();
  expect(await leftOpen).toBe(false);
});

test('a toast lives from its own start and shows above an open dialog', async () => {
  const ready = vi.fn<(showToast: ShowToast) => void>();
  function Caller() {
    const showToast = useToast();
    useEffect(() => ready(showToast), [showToast]);
    return (
      <Modal open onClose={() => {}} title="Dialog">
        text
      </Modal>
    );
  }
  await render(
    <ToastProvider>
      <Caller />
    </ToastProvider>,
  );
  await expect.poll(() => ready.mock.lastCall).toBeDefined();
  const showToast = ready.mock.lastCall![0];
  // Screen readers read what comes into a place that was there before.
  const place = document.querySelector('[role=status]');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    showToast('Saved');
    await expect.poll(() => place?.textContent).toBe('Saved');
    await vi.advanceTimersByTimeAsync(1000);
    showToast('Not saved', 'error');
    await expect.poll(() => document.querySelector('.pv-toast')?.textContent).toBe('Not saved');
    await vi.advanceTimersByTimeAsync(4900);
    const toast = document.querySelector<HTMLElement>('.pv-toast');
    expect(toast?.role).toBe('alert');
    // Presses go through it; for finding it by its place they must not.
    toast!.style.pointerEvents = 'auto';
    const { left, top } = toast!.getBoundingClientRect();
    expect(toast!.contains(document.elementFromPoint(left + 20, top + 20))).toBe(true);
    await vi.advanceTimersByTimeAsync(200);
  } finally {
    vi.useRealTimers();
  }
  await expect.poll(() => document.querySelector('.pv-toast')).toBeNull();
});
