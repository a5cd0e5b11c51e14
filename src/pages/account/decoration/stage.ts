// Where things stand on the sign-in page: the river of light and the quotes beside it keep clear of the form.
import { clamp } from '../../../core/util/numbers';

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The window and the form in it, in page units. */
export interface Stage {
  width: number;
  height: number;
  form: Box;
}

/** Up to here the form takes the whole width, and the river has the room below it. */
const compactWidth = 880;
const narrowWidth = 600;
/** Less room than this between form and footer is no place for a river. */
const leastRiverRoom = 60;
const footerHeight = 64;
/** Below a quote, so that the river's own points don't touch its letters. */
const leastGap = 12;

function isCompact({ width }: Stage): boolean {
  return width <= compactWidth;
}

export function isNarrow({ width }: Stage): boolean {
  return width < narrowWidth;
}

/** Below the form there may be no room for it. */
export function hasRiver(stage: Stage): boolean {
  return !isCompact(stage) || roomBelowForm(stage) >= leastRiverRoom;
}

function roomBelowForm({ height, form }: Stage): number {
  return height - footerHeight - form.bottom;
}

/** Where the river arrives: at the form's threshold, or past the window's edge. */
export function riverEnd(stage: Stage): number {
  return isCompact(stage) ? stage.width + 30 : stage.form.left - 26;
}

/** The river falls from the upper right to the lower left, with one gentle wave. */
export function riverHeight(stage: Stage, x: number, lane = 0): number {
  const along = clamp((x + 40) / (stage.width + 80), 0, 1);
  const wave = Math.sin(2.2 * Math.PI * along);
  if (!isCompact(stage)) return stage.height * (0.76 - 0.44 * along + 0.038 * wave) + lane;
  if (!hasRiver(stage)) return -stage.height;
  const room = roomBelowForm(stage);
  return stage.form.bottom + room * (0.87 - 0.08 * along + 0.04 * wave) + lane * Math.min(0.7, room / 300);
}

export function isNearBox({ left, top, right, bottom }: Box, x: number, y: number, margin: number): boolean {
  return x > left - margin && x < right + margin && y > top - margin && y < bottom + margin;
}

export function isNearForm({ form }: Stage, x: number, y: number, margin = 40): boolean {
  return isNearBox(form, x, y, margin);
}

/** Whether a fragment may show at this place. */
export function isOpenPlace(stage: Stage, x: number, y: number, margin = 18): boolean {
  return isCompact(stage) ? y > stage.form.bottom + 32 : !isNearForm(stage, x, y, margin);
}

export function whisperWidth(stage: Stage): number {
  return isCompact(stage) ? Math.min(360, stage.width - 48) : Math.min(370, 0.42 * stage.width);
}

/** Where a quote from the place (x, y) finds room, if there is any: above the river, so that it hides nothing of it. */
export function placeWhisper(stage: Stage, x: number, y: number, height: number): Box | undefined {
  const width = whisperWidth(stage);
  const compact = isCompact(stage);
  const [leftmost, rightmost] = compact
    ? [24, stage.width - width - 24]
    : [34, Math.max(34, stage.form.left - 56 - width)];
  const [highest, lowest] = compact
    ? [stage.form.bottom + 26, stage.height - height - 58]
    : [96, stage.height - height - 54];
  if (lowest < highest) return undefined;
  const left = clamp(x - 28, leftmost, rightmost);
  const skyline = Math.min(y, riverHeight(stage, left), riverHeight(stage, left + width));
  // Between form and river there may be less room than the quote takes.
  if (compact && highest + height > skyline - leastGap) return undefined;
  const top = clamp(skyline - height - (compact ? 24 : 64), highest, lowest);
  return { left, top, right: left + width, bottom: top + height };
}
