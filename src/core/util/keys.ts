// Keys pressed in text fields. While an input method composes a word (Chinese, Japanese, Korean), Enter and Escape
// belong to it: acting on them would send or close half-written text.

/** What React's and the browser's keyboard events have in common. */
interface KeyPress {
  key: string;
  keyCode?: number;
  isComposing?: boolean;
  nativeEvent?: { isComposing?: boolean; keyCode?: number };
}

/** The key code that stands for "an input method took this key"; Safari sends it after composing has ended. */
const inputMethodKeyCode = 229;

export function isComposing(event: KeyPress): boolean {
  const native = event.nativeEvent ?? event;
  return native.isComposing === true || native.keyCode === inputMethodKeyCode;
}

/** For a form or its fields: the Enter that ends a word of an input method must not send them. */
export function keepComposing(event: KeyPress & { preventDefault(): void }): void {
  if (event.key === 'Enter' && isComposing(event)) event.preventDefault();
}

/** Enter, but not while composing. */
export function isEnter(event: KeyPress): boolean {
  return event.key === 'Enter' && !isComposing(event);
}

/** Escape, but not while composing. */
export function isEscape(event: KeyPress): boolean {
  return event.key === 'Escape' && !isComposing(event);
}
