// Threads understand TypeScript only when told to.
import { register } from 'tsx/esm/api';

register();
await import('./thread.ts');
