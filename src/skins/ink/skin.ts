import type { Skin } from '../definition';

export const ink: Skin = {
  appearances: ['light', 'dark'],
  loadSlots: async () => (await import('./slots')).slots,
};
