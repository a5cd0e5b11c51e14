// Colours of the active skin for what is drawn by script (charts, canvases). A token is a custom property on the root
// element that holds three colour channels, "R G B".

export function readDesignTokenRgb(name: string): [red: number, green: number, blue: number] {
  const value = getComputedStyle(document.documentElement).getPropertyValue(name).trim();
  const [red, green, blue] = value === '' ? [] : value.split(/[\s,]+/).map(Number);
  if (!isChannel(red) || !isChannel(green) || !isChannel(blue)) {
    throw new Error(`Design token ${name} is no "R G B" value: ${JSON.stringify(value)}`);
  }
  return [red, green, blue];
}

function isChannel(value: number | undefined): value is number {
  return Number.isFinite(value);
}

/** As "#rrggbb". */
export function designTokenHex(name: string): string {
  return `#${readDesignTokenRgb(name)
    .map((channel) => Math.round(channel).toString(16).padStart(2, '0'))
    .join('')}`;
}

/** As "r, g, b", for use inside rgba(). */
export function designTokenRgbList(name: string): string {
  return readDesignTokenRgb(name).map(Math.round).join(', ');
}

/** Calls back when the tokens may have changed: another skin, another appearance. Returns the function that stops it. */
export function watchDesignTokens(onChange: () => void): () => void {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, {
    attributeFilter: ['data-skin', 'data-appearance', 'data-promo-theme'],
  });
  return () => observer.disconnect();
}
