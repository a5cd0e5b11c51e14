import type { Skin } from '../definition';

export const cyber: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
};
