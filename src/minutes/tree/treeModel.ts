// Where the connector lines of an outline run, measured from its elements. They are found by `data-pv-tree`:
//
//   flow (the outline)
//     root                head: title and lead; may hold an anchor
//     branches
//       section           one a branch
//         heading         may hold an anchor: the icon whose centre the line meets
//         content > row
import { isDark, readCssColor, rgbToOklch, sectionAccentColor, treeHueOffset, type Rgb } from './treeColours';

export interface Branch {
  forkY: number;
  /** Where the line ends. */
  left: number;
  radius: number;
}

interface TreeRows {
  trunkX: number;
  topY: number;
  clip: { x: number; y: number; width: number; height: number };
  items: Branch[];
}

interface TreeSection extends Branch {
  color: string;
  /** The same colour, transparent. */
  fade: string;
  rows?: TreeRows;
}

interface TreeGeometry {
  trunkInset: number;
  branchInset: number;
  radius: number;
  rowRadius: number;
  rowFork: number;
  lineWidth: number;
  trunkAlpha: number;
  rowAlpha: number;
}

/** CSS pixels from the outline's top left corner. */
export interface TreeModel {
  width: number;
  height: number;
  geometry: TreeGeometry;
  trunkX: number;
  topY: number;
  sections: TreeSection[];
}

const defaultSeed: Rgb = [110, 110, 110];

/** Nothing when there is nothing to draw. */
export function measureTree(outline: HTMLElement): TreeModel | undefined {
  const branches = find(outline, 'branches');
  const frame = outline.getBoundingClientRect();
  if (!branches || frame.width < 1 || frame.height < 1) return undefined;
  const sections = [...branches.children].filter(
    (child): child is HTMLElement => child instanceof HTMLElement && child.dataset.pvTree === 'section',
  );
  if (sections.length === 0) return undefined;

  const head = find(outline, 'root');
  const style = getComputedStyle(outline);
  const geometry = readGeometry(style);
  const accents = applySectionAccents(outline, style, sections, head);
  const boxOf = (element: Element) => {
    const { left, top, right, bottom, width, height } = element.getBoundingClientRect();
    return {
      left: left - frame.left,
      top: top - frame.top,
      right: right - frame.left,
      bottom: bottom - frame.top,
      width,
      height,
    };
  };
  const anchorX = (element: Element) => {
    const anchor = find(element, 'anchor');
    const box = anchor && boxOf(anchor);
    return box && box.width >= 0.5 ? box.left + box.width / 2 : undefined;
  };

  let trunkX = boxOf(branches).left + geometry.trunkInset;
  const headBox = head && boxOf(head);
  if (head && headBox) {
    const leftmost = headBox.left + cornerRadius(head, headBox.width) + geometry.lineWidth;
    trunkX = Math.max(anchorX(head) ?? trunkX, leftmost);
  }

  const measured: TreeSection[] = [];
  sections.forEach((section, index) => {
    const heading = find(section, 'heading');
    if (!heading) return;
    const box = boxOf(heading);
    const accent = accents[index]!.join(',');
    measured.push({
      color: `rgb(${accent})`,
      fade: `rgba(${accent},0)`,
      forkY: box.top + Math.min(geometry.rowFork, box.height / 2),
      left: box.left,
      radius: clampedRadius(box.left - trunkX, geometry.radius),
      rows: measureRows(section, heading, box),
    });
  });
  if (measured.length === 0) return undefined;
  return {
    width: frame.width,
    height: frame.height,
    geometry,
    trunkX,
    topY: headBox ? headBox.bottom : measured[0]!.forkY,
    sections: measured,
  };

  function measureRows(
    section: HTMLElement,
    heading: HTMLElement,
    headingBox: ReturnType<typeof boxOf>,
  ): TreeRows | undefined {
    const content = find(section, 'content');
    const box = content && boxOf(content);
    if (!content || !box || box.height <= 1) return undefined;
    const rows = findAll(content, 'row')
      .map(boxOf)
      .filter(({ height }) => height >= 1)
      .map(({ top, left, height }) => ({ left, forkY: top + Math.min(geometry.rowFork, height / 2) }))
      // A section that folds up covers its last rows first.
      .filter(({ forkY }) => forkY <= box.bottom);
    if (rows.length === 0) return undefined;

    const corner = cornerRadius(heading, headingBox.width);
    const leftmost = headingBox.left + corner + geometry.lineWidth;
    const anchor = anchorX(heading);
    const wanted =
      anchor === undefined
        ? headingBox.left + Math.max(geometry.branchInset, corner + geometry.lineWidth)
        : Math.max(anchor, leftmost);
    const rightmost = Math.min(...rows.map(({ left }) => left)) - geometry.rowRadius;
    const rowTrunkX = wanted > rightmost ? Math.max(rightmost, leftmost) : wanted;
    const clipX = Math.min(rowTrunkX, box.left) - geometry.lineWidth - 1;
    return {
      trunkX: rowTrunkX,
      topY: headingBox.bottom,
      clip: {
        x: clipX,
        y: headingBox.bottom,
        width: box.right - clipX,
        height: box.bottom - headingBox.bottom,
      },
      items: rows.map((row) => ({
        ...row,
        radius: clampedRadius(row.left - rowTrunkX, geometry.rowRadius),
      })),
    };
  }
}

/** Equal for two models that look the same. */
export function treeSignature(model: TreeModel | undefined): string {
  if (!model) return 'empty';
  const sections = model.sections.map(({ color, forkY, left, rows }) => [
    color,
    Math.round(forkY),
    Math.round(left),
    rows
      ? [
          rows.clip.height,
          rows.trunkX,
          rows.topY,
          ...rows.items.flatMap((item) => [item.forkY, item.left]),
        ].map(Math.round)
      : '-',
  ]);
  return [
    Math.round(model.width),
    Math.round(model.height),
    Math.round(model.trunkX),
    Math.round(model.topY),
    ...sections.flat(2),
  ].join('|');
}

function readGeometry(style: CSSStyleDeclaration): TreeGeometry {
  return {
    trunkInset: readCssNumber(style, '--pv-tree-trunk-inset', 19),
    branchInset: readCssNumber(style, '--pv-tree-branch-inset', 16),
    radius: readCssNumber(style, '--pv-tree-radius', 11),
    rowRadius: readCssNumber(style, '--pv-tree-row-radius', 10),
    rowFork: readCssNumber(style, '--pv-tree-row-fork', 21),
    lineWidth: readCssNumber(style, '--pv-tree-width', 1),
    trunkAlpha: readCssNumber(style, '--pv-tree-trunk-alpha', 0.42),
    rowAlpha: readCssNumber(style, '--pv-tree-row-alpha', 0.36),
  };
}

/** Gives every section its colour, for the lines and, through custom properties, for the stylesheet. */
function applySectionAccents(
  outline: HTMLElement,
  style: CSSStyleDeclaration,
  sections: readonly HTMLElement[],
  head: HTMLElement | undefined,
): Rgb[] {
  const seed = readCssColor(style.getPropertyValue('--pv-tree-seed')) ?? defaultSeed;
  const chroma = readCssNumber(style, '--pv-tree-tone-chroma', 0);
  const lift = readCssNumber(style, '--pv-tree-tone-lift', 0);
  const ink = readCssNumber(style, '--pv-tree-tone-ink', 0);
  const inkDark = readCssNumber(style, '--pv-tree-tone-ink-dark', 0);
  const inkLightness = ink === inkDark || !hasDarkBackground(outline) ? ink : inkDark;
  const offset = treeHueOffset(outline.dataset.pvTreeKey || (head?.textContent ?? '').trim());
  const lightness = Math.max(rgbToOklch(seed).lightness, lift);

  return sections.map((section, index) => {
    const accent = sectionAccentColor(seed, index, offset, chroma, lightness);
    const text = inkLightness > 0 ? sectionAccentColor(seed, index, offset, chroma, inkLightness) : accent;
    for (const element of index === 0 && head ? [section, head] : [section]) {
      writeWhenChanged(element, '--pv-tree-accent', accent.join(' '));
      writeWhenChanged(element, '--pv-tree-accent-ink', text.join(' '));
    }
    return accent;
  });
}

/** Every write is a change inside the watched outline, and would ask for the next drawing. */
function writeWhenChanged({ style }: HTMLElement, name: string, value: string): void {
  if (style.getPropertyValue(name) !== value) style.setProperty(name, value);
}

/** The first ancestor with a background that covers decides. Reads "rgb(…)": mixed colours come out otherwise. */
function hasDarkBackground(outline: HTMLElement): boolean {
  for (let element: Element | null = outline; element; element = element.parentElement) {
    const [red, green, blue, alpha = 1] = (
      getComputedStyle(element).backgroundColor.match(/\d*\.?\d+/g) ?? []
    ).map(Number);
    if (red !== undefined && green !== undefined && blue !== undefined && alpha > 0.5)
      return isDark([red, green, blue]);
  }
  return false;
}

function readCssNumber(style: CSSStyleDeclaration, name: string, fallback: number): number {
  const value = Number.parseFloat(style.getPropertyValue(name));
  return Number.isNaN(value) ? fallback : value;
}

function cornerRadius(element: Element, width: number): number {
  const value = getComputedStyle(element).borderBottomLeftRadius;
  const number = Number.parseFloat(value);
  if (!(number > 0)) return 0;
  return value.includes('%') ? (number / 100) * width : number;
}

function clampedRadius(value: number, most: number): number {
  return value > 0 ? Math.min(value, most) : 0;
}

function find(within: Element, part: string): HTMLElement | undefined {
  return within.querySelector<HTMLElement>(`[data-pv-tree="${part}"]`) ?? undefined;
}

function findAll(within: Element, part: string): HTMLElement[] {
  return [...within.querySelectorAll<HTMLElement>(`[data-pv-tree="${part}"]`)];
}
