import type { Skin } from '../definition';
import './tokens.css';

export const cyber: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
