import type { Skin } from '../definition';
import './tokens.css';

export const ink: Skin = { appearances: ['light', 'dark'], loadSlots: async () => ({}) };
