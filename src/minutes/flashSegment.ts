/** As long as the stylesheet's animation of `pv-seg-flash`. */
const flashMilliseconds = 2400;

/** Weak, so that lines which have left the page are not held. */
const timers = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

/** Marks the transcript line that a jump has landed on, and goes on from there: a screen reader reads it. */
export function flashSegment(line: HTMLElement): void {
  line.tabIndex = -1;
  line.focus({ preventScroll: true });
  clearTimeout(timers.get(line));
  line.classList.remove('pv-seg-flash');
  // Reading the width makes the browser notice the removal, so that the animation begins again.
  void line.offsetWidth;
  line.classList.add('pv-seg-flash');
  timers.set(
    line,
    setTimeout(() => {
      line.classList.remove('pv-seg-flash');
      timers.delete(line);
    }, flashMilliseconds),
  );
}
