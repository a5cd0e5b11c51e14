import type { Skin } from '../definition';
import { loadFonts } from '../kit/fonts';

export const ink: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
  loadFonts: () => loadFonts('Ma Shan Zheng'),
};
