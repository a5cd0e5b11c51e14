import type { Skin } from '../definition';
import './tokens.css';

export const country: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
