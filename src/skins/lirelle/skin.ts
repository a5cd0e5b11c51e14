import type { Skin } from '../definition';

export const lirelle: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
};
