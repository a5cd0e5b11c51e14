import type { Skin } from '../definition';
import { loadFonts } from '../kit/fonts';

export const fruitfizz: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
  loadFonts: () => loadFonts('Nunito', 'Baloo 2', 'ZCOOL KuaiLe'),
};
