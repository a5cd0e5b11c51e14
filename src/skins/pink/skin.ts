import type { Skin } from '../definition';
import './tokens.css';

export const pink: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
