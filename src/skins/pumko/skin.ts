import type { Skin } from '../definition';
import './tokens.css';

export const pumko: Skin = {
  appearances: ['light'],
  loadSlots: async () => ({}),
  loadCopy: async () => (await import('./copy')).copy,
};
