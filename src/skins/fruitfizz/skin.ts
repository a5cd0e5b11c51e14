import type { Skin } from '../definition';
import './tokens.css';

export const fruitfizz: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
