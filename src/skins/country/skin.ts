import type { Skin } from '../definition';
import { loadFonts } from '../kit/fonts';

export const country: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
  loadFonts: () => loadFonts('Baloo 2', 'ZCOOL KuaiLe'),
};
