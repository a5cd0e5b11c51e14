import type { Skin } from '../definition';
import './tokens.css';

export const pixfarm: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
