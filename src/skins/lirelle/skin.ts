import type { Skin } from '../definition';
import './tokens.css';

export const lirelle: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
