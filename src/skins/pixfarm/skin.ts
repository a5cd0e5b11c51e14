import type { Skin } from '../definition';
import { loadFonts } from '../kit/fonts';

export const pixfarm: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
  loadFonts: () => loadFonts('Jersey 10'),
};
