import type { Skin } from '../definition';
import { loadFonts } from '../kit/fonts';

export const cyber: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
  loadFonts: () => loadFonts('Cascadia Code'),
};
