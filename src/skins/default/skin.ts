import type { Skin } from '../definition';

/** The look that the interface kit has by itself (core/ui/styles): no styles and no drawings of its own. */
export const plain: Skin = { appearances: ['light'], loadSlots: async () => ({}) };
