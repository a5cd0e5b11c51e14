import { openSound } from './sound'; import { createRecogniser } from './recogniser';
import fs from 'node:fs';
const r = createRecogniser();
console.log(r.isAvailable(), r.mostAtOnce);
for (const f of process.argv.slice(2)) {
  try {
  const s = await openSound(f); let n = 0; const now = performance.now();
  const l = r.listen('stored', u => console.log(u));
  for await (const b of s.blocks) { n += b.length; await l.write(new Uint8Array(b.buffer, b.byteOffset, b.byteLength)); }
  await l.end(); console.log(f, s.durationMs, n / 16, Math.round(performance.now() - now));
  } catch (e) { console.log(f, e); }
}
