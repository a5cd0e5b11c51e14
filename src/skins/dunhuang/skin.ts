import type { Skin } from '../definition';
import './tokens.css';

export const dunhuang: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
