import type { Skin } from '../definition';
import { loadFonts } from '../kit/fonts';

export const pumko: Skin = {
  appearances: ['light'],
  loadSlots: async () => (await import('./slots')).slots,
  loadFonts: () => loadFonts('Nunito', 'Baloo 2', 'ZCOOL KuaiLe'),
  loadCopy: async () => (await import('./copy')).copy,
};
