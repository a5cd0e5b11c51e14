import type { Skin } from '../definition';
import './tokens.css';

export const holland: Skin = { appearances: ['light'], loadSlots: async () => ({}) };
