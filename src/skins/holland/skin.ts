import type { Skin } from '../definition';

export const holland: Skin = {
  appearances: ['light'],
  loadSlots: async () => (await import('./slots')).slots,
};
