// The landing page's colours for what is drawn by script. `promo.css` has them, for the light and the dark page.
import { readDesignTokenRgb } from '../../core/ui/designTokens';
import './promo.css';

type Channels = [red: number, green: number, blue: number];

export interface PromoPalette {
  /** Light on a dark page; otherwise ink on a light one. */
  lit: boolean;
  signalA: Channels;
  signalB: Channels;
  signalC: Channels;
  glow: Channels;
  grid: Channels;
  dust: Channels;
  edge: Channels;
  warn: Channels;
}

export function isPromoDark(): boolean {
  return document.documentElement.dataset.promoTheme === 'dark';
}

/** To be read again when `watchDesignTokens` calls. */
export function readPromoPalette(): PromoPalette {
  return {
    lit: isPromoDark(),
    signalA: readDesignTokenRgb('--pv-promo-signal-a'),
    signalB: readDesignTokenRgb('--pv-promo-signal-b'),
    signalC: readDesignTokenRgb('--pv-promo-signal-c'),
    glow: readDesignTokenRgb('--pv-promo-glow'),
    grid: readDesignTokenRgb('--pv-promo-grid'),
    dust: readDesignTokenRgb('--pv-promo-dust'),
    edge: readDesignTokenRgb('--pv-promo-edge'),
    warn: readDesignTokenRgb('--pv-promo-kg-warn'),
  };
}
