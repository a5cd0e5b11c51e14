import type { Skin } from '../definition';
import './tokens.css';

export const atompunk: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
