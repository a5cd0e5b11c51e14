import type { Skin } from '../definition';

export const atompunk: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
};
