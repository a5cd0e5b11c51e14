/*
 * Times the making of minutes from 100 to 3000 segments, then a live summary that hears the same
 * segments one by one, and prints milliseconds.
 */
import { productMeeting } from '../minutes/fixtures/productMeeting';
import { tidesLecture } from '../minutes/fixtures/tidesLecture';
import { minutesOfTranscript } from '../minutes/minutes';
import { startLiveSummary } from '../minutes/liveSummary';
const segs = [...productMeeting.segments, ...tidesLecture.segments];
const many: any[] = []; let t = 0, i = 0;
// Repeats both fixtures, each pass to its end, so slightly more than 3000 may result. Ids and
// times keep rising, and the replaced words vary through `thing0` to `thing96`.
while (many.length < 3000) for (const s of segs) { many.push({ ...s, text: s.text.replace(/map|tide/gi, 'thing' + (i % 97)), segmentId: 's' + i++, startMs: BigInt(t), durationMs: 3000n }); t += 3600; }
for (const n of [100, 300, 1000, 3000]) { const now = performance.now(); const m = minutesOfTranscript(many.slice(0, n), { documentId: 'd', momentId: '1', startedAt: new Date(), generatedAt: new Date() }); console.log(n, Math.round(performance.now() - now), 'ms', m.document.templates.length, m.title, m.summary); }
/**
 * `worst` is the slowest single `hear`, which the total would hide.
 */
const now = performance.now(); const l = startLiveSummary({ startedAt: new Date() }); let u = 0, worst = 0; for (const s of many) { const a = performance.now(); if (l.hear([s])) u++; worst = Math.max(worst, performance.now() - a); } console.log('live', u, Math.round(performance.now() - now), worst);
const a = performance.now(); l.finish(); console.log('finish', performance.now() - a);
