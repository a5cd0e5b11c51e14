import type { Skin } from '../definition';

export const dunhuang: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
};
