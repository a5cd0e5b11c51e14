// Draws the connector lines of an outline on a canvas behind it, and follows whatever moves the outline.
import { measureTree, treeSignature, type Branch, type TreeModel } from './treeModel';

interface SummaryTree {
  refresh: () => void;
  /** Stops everything and removes the canvas. */
  destroy: () => void;
}

/** Folding and entering sections keep moving after the change that began it. */
const redrawMilliseconds = 420;
/** A line begins this gently below its heading. */
const longestFade = 14;
/**
 * An outline of three hours would need a canvas of some 100 MB, and browsers refuse one above 16384 or 32767 pixels. One
 * that is taller than this many windows gets a canvas for what is in view, which moves along.
 */
const tallestWindows = 1.5;
/** So that scrolling redraws now and then, not on every frame. CSS pixels. */
const windowStep = 128;

const trees = new WeakMap<HTMLElement, SummaryTree>();

/** One tree an outline. None where the browser can't draw; the outline reads well without. */
export function liveSummaryTree(outline: HTMLElement): SummaryTree | undefined {
  const existing = trees.get(outline);
  if (existing) return existing;

  const canvas = document.createElement('canvas');
  const pen = canvas.getContext('2d');
  if (!pen) return undefined;
  canvas.setAttribute('data-pv-tree-canvas', '');
  canvas.setAttribute('aria-hidden', 'true');
  canvas.style.cssText = 'position:absolute;top:0;left:0;pointer-events:none;z-index:0';
  outline.prepend(canvas);

  let frame = 0;
  let redrawUntil = 0;
  let drawn = '';
  let part: CanvasPart = { top: 0, height: 0, whole: true };

  const refresh = () => {
    redrawUntil = Math.max(redrawUntil, performance.now() + redrawMilliseconds);
    if (frame === 0) frame = requestAnimationFrame(step);
  };
  const step = () => {
    frame = 0;
    draw();
    if (performance.now() < redrawUntil) frame = requestAnimationFrame(step);
  };
  const draw = () => {
    const model = measureTree(outline);
    const ratio = window.devicePixelRatio || 1;
    part = visiblePart(outline, model?.height ?? outline.clientHeight);
    const signature = `${treeSignature(model)}|${ratio}|${part.top}|${part.height}`;
    if (signature === drawn) return;
    drawn = signature;

    const reach = model ? reachOf(model) : 0;
    const width = Math.max(1, Math.round(reach * ratio));
    const height = Math.max(1, Math.round(part.height * ratio));
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;
    Object.assign(canvas.style, { top: `${part.top}px`, width: `${reach}px`, height: `${part.height}px` });
    pen.setTransform(1, 0, 0, 1, 0, 0);
    pen.clearRect(0, 0, width, height);
    if (!model) return;

    // Drawn opaque and thinned afterwards, all at once: where strokes overlap, they are no darker.
    const thin = (alpha: number) => {
      pen.globalCompositeOperation = 'destination-in';
      pen.fillStyle = `rgb(0 0 0 / ${alpha})`;
      pen.fillRect(0, part.top, model.width, part.height);
      pen.globalCompositeOperation = 'source-over';
    };
    const { trunkAlpha, rowAlpha, lineWidth } = model.geometry;
    pen.setTransform(ratio, 0, 0, ratio, 0, -part.top * ratio);
    Object.assign(pen, { lineCap: 'butt', lineJoin: 'round', lineWidth });
    drawRows(pen, model, part);
    thin(Math.min(1, rowAlpha / trunkAlpha));
    drawSections(pen, model);
    thin(trunkAlpha);
  };

  const resizes = new ResizeObserver(refresh);
  resizes.observe(outline);
  const changes = new MutationObserver((records) => {
    if (records.some(({ target }) => target !== canvas)) refresh();
  });
  changes.observe(outline, { attributes: true, characterData: true, childList: true, subtree: true });
  const looks = new MutationObserver(refresh);
  looks.observe(document.documentElement, { attributeFilter: ['data-skin', 'data-appearance'] });
  const follow = () => {
    if (part.whole) return;
    const { top } = visiblePart(outline, outline.clientHeight);
    if (top !== part.top) refresh();
  };
  window.addEventListener('resize', refresh);
  document.addEventListener('scroll', follow, { capture: true, passive: true });

  const tree: SummaryTree = {
    refresh,
    destroy() {
      cancelAnimationFrame(frame);
      for (const observer of [resizes, changes, looks]) observer.disconnect();
      window.removeEventListener('resize', refresh);
      document.removeEventListener('scroll', follow, { capture: true });
      canvas.remove();
      trees.delete(outline);
    },
  };
  trees.set(outline, tree);
  refresh();
  return tree;
}

/** How far to the right there are lines: a strip as narrow as that is all the canvas has to be. */
function reachOf({ sections }: TreeModel): number {
  const ends = sections.flatMap(({ left, rows }) => [left, ...(rows?.items.map((row) => row.left) ?? [])]);
  return Math.ceil(Math.max(...ends)) + 1;
}

interface CanvasPart {
  /** CSS pixels from the outline's top. */
  top: number;
  height: number;
  /** The outline is short enough. */
  whole: boolean;
}

function visiblePart(outline: HTMLElement, outlineHeight: number): CanvasPart {
  const height = Math.round(window.innerHeight * tallestWindows);
  if (outlineHeight <= height) return { top: 0, height: outlineHeight, whole: true };
  const middle = window.innerHeight / 2 - outline.getBoundingClientRect().top;
  const top = Math.round((middle - height / 2) / windowStep) * windowStep;
  return { top: Math.min(Math.max(0, top), Math.floor(outlineHeight) - height), height, whole: false };
}

function drawSections(pen: CanvasRenderingContext2D, { sections, trunkX, topY, geometry }: TreeModel) {
  const last = sections.length - 1;
  // A single section without a head hangs from nothing.
  if (last === 0 && sections[0]!.forkY === topY) return;
  const x = snapped(trunkX, geometry.lineWidth);
  sections.forEach((section, index) => {
    const start = index === 0 ? topY : section.forkY;
    // The last section's line is its branch; the one before it leads up to there.
    const next = index + 1 < last ? sections[index + 1]! : undefined;
    const end = next ? next.forkY : sections[last]!.forkY - sections[last]!.radius;
    drawTrunk(pen, x, start, end, section.color, index === 0 ? section.fade : undefined);
    drawBranch(pen, x, section, section.color);
  });
}

function drawRows(pen: CanvasRenderingContext2D, { sections, geometry }: TreeModel, part: CanvasPart) {
  for (const { rows, color, fade } of sections) {
    if (!rows) continue;
    const { x: left, y: top, width, height } = rows.clip;
    if (top > part.top + part.height || top + height < part.top) continue;
    const x = snapped(rows.trunkX, geometry.lineWidth);
    const lastRow = rows.items.at(-1)!;
    pen.save();
    pen.beginPath();
    pen.rect(left, top, width, height);
    pen.clip();
    drawTrunk(pen, x, rows.topY, lastRow.forkY - lastRow.radius, color, fade);
    for (const row of rows.items) drawBranch(pen, x, row, color);
    pen.restore();
  }
}

function drawTrunk(
  pen: CanvasRenderingContext2D,
  x: number,
  start: number,
  end: number,
  color: string,
  fade?: string,
) {
  if (end - start < 0.5) return;
  pen.strokeStyle = color;
  const fadeLength = Math.min(longestFade, (end - start) / 2);
  if (fade && fadeLength > 0.5) {
    const gradient = pen.createLinearGradient(0, start, 0, start + fadeLength);
    gradient.addColorStop(0, fade);
    gradient.addColorStop(1, color);
    pen.strokeStyle = gradient;
  }
  pen.beginPath();
  pen.moveTo(x, start);
  pen.lineTo(x, end);
  pen.stroke();
}

function drawBranch(
  pen: CanvasRenderingContext2D,
  x: number,
  { forkY, left, radius }: Branch,
  color: string,
) {
  pen.strokeStyle = color;
  pen.beginPath();
  pen.moveTo(x, forkY - radius);
  if (radius > 0.5) pen.quadraticCurveTo(x, forkY, x + radius, forkY);
  if (left > x + radius) pen.lineTo(left, forkY);
  pen.stroke();
}

/** Where an upright line fills whole pixels. */
function snapped(x: number, lineWidth: number): number {
  return Math.round(x) + (Math.round(lineWidth) % 2 === 1 ? 0.5 : 0);
}
