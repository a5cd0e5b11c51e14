// Puts the sections of a summary into columns. Each section is drawn into an element of its own that lives as long as the
// summary: when the columns are cut anew it moves with all that was opened in it, and no view is drawn again.
import type { SummarySectionRecord } from '../../api/records/summaryDocument';
import { listEntrance } from '../../core/ui/listEntrance';
import { balanceColumns, columnCount, sectionWeight } from './balanceColumns';

/** Smaller changes of a section's height are no reason to cut the columns anew. */
const heightTolerancePx = 8;

interface SectionColumns {
  /** The element that the section is drawn into. */
  hostOf: (sectionId: string) => HTMLElement;
  /** Cuts the columns by estimate; the function returned stops watching their size. */
  show: (container: HTMLElement, sections: readonly SummarySectionRecord[]) => () => void;
  /** Measures the sections and cuts again until the columns agree with the heights. */
  settle: () => void;
}

export function createSectionColumns(): SectionColumns {
  const hosts = new Map<string, HTMLElement>();
  const heights = new Map<string, number>();
  let container: HTMLElement | undefined;
  let sections: readonly SummarySectionRecord[] = [];
  let width = 0;
  /** How many sections each column holds, such as "3,5,4". */
  let arrangement = '';
  /** Arrangements already seen at this width: fewer columns are wider, so heights and cut could chase each other for ever. */
  const tried = new Set<string>();
  /** After a press in the summary, whoever reads would lose a section that jumps away: it waits for the next width. */
  let heldByReader = false;

  function hostOf(id: string): HTMLElement {
    let host = hosts.get(id);
    if (!host) {
      host = document.createElement('div');
      host.dataset.sectionId = id;
      enterOnce(host, hosts.size);
      hosts.set(id, host);
    }
    return host;
  }

  function startOver(newWidth: number) {
    width = newWidth;
    arrangement = '';
    tried.clear();
    heldByReader = false;
  }

  /** Whether anything moved. */
  function cut(): boolean {
    const measured = sections.every(({ id }) => heights.has(id));
    const weightOf = measured ? ({ id }: SummarySectionRecord) => heights.get(id)! : sectionWeight;
    const columns = balanceColumns(sections, columnCount(width), weightOf);
    const next = columns.map(({ length }) => length).join();
    if (next === arrangement || tried.has(next)) return false;
    arrangement = next;
    tried.add(next);
    fill(columns.map((column) => column.map(({ id }) => hostOf(id))));
    return true;
  }

  function fill(columns: HTMLElement[][]) {
    columns.forEach((column, index) => {
      const element = container!.children[index] ?? container!.appendChild(emptyColumn());
      column.forEach((host, row) => {
        const present = element.children[row] ?? null;
        if (present !== host) moveBefore(element, host, present);
      });
    });
    while (container!.children.length > columns.length) container!.lastElementChild!.remove();
    container!.style.setProperty('--pv-columns', String(columns.length));
  }

  function measure() {
    for (const { id } of sections) {
      const height = hostOf(id).offsetHeight;
      if (Math.abs(height - (heights.get(id) ?? -Infinity)) >= heightTolerancePx) heights.set(id, height);
    }
  }

  function settle() {
    // Nothing has a height while the summary's tab is hidden.
    if (heldByReader || !container?.offsetWidth) return;
    do measure();
    while (cut());
  }

  function show(element: HTMLElement, shown: readonly SummarySectionRecord[]) {
    container = element;
    sections = shown;
    const ids = new Set(shown.map(({ id }) => id));
    for (const [id, host] of hosts) {
      if (ids.has(id)) continue;
      host.remove();
      hosts.delete(id);
      heights.delete(id);
    }
    startOver(element.clientWidth || width);
    cut();

    let frame = 0;
    const observer = new ResizeObserver(() => {
      cancelAnimationFrame(frame);
      // In the next frame: what is being observed may not change its size in here.
      frame = requestAnimationFrame(() => {
        const newWidth = element.clientWidth;
        if (newWidth > 0 && Math.abs(newWidth - width) >= 1) startOver(newWidth);
        settle();
      });
    });
    observer.observe(element);
    for (const { id } of shown) observer.observe(hostOf(id));
    const hold = () => {
      heldByReader = true;
    };
    element.addEventListener('click', hold, true);
    return () => {
      cancelAnimationFrame(frame);
      observer.disconnect();
      element.removeEventListener('click', hold, true);
    };
  }

  return { hostOf, show, settle };
}

/** One after the other when the summary opens, but not each time that its tab is shown again. */
function enterOnce(host: HTMLElement, index: number) {
  const { className, style } = listEntrance(index);
  host.className = className;
  for (const [name, value] of Object.entries(style)) host.style.setProperty(name, String(value));
  host.addEventListener('animationend', () => host.classList.remove(className), { once: true });
}

function emptyColumn(): HTMLElement {
  const column = document.createElement('div');
  column.className = 'pv-final-summary-column';
  return column;
}

/** Where the browser can move an element as it is, its focus, scroll positions and animations stay as well. */
function moveBefore(parent: Element, element: HTMLElement, next: Element | null) {
  if (element.isConnected && 'moveBefore' in parent) {
    parent.moveBefore(element, next);
    return;
  }
  const focused = document.activeElement;
  const hadFocus = focused instanceof HTMLElement && element.contains(focused);
  parent.insertBefore(element, next);
  if (hadFocus) focused.focus({ preventScroll: true });
}
