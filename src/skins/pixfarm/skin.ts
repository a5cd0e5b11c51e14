import type { Skin } from '../definition';

export const pixfarm: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
};
