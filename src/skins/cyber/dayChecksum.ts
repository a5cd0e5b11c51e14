/** Eight hexadecimal digits that stand for the day, and look like nothing in particular. */
export function dayChecksum(day: Date): string {
  let sum = day.getFullYear() * 10000 + (day.getMonth() + 1) * 100 + day.getDate();
  sum = Math.imul(sum ^ (sum >>> 15), 0x2c1b3c6d);
  sum = Math.imul(sum ^ (sum >>> 12), 0x297a2d39);
  sum = (sum ^ (sum >>> 15)) >>> 0;
  return `0x${sum.toString(16).toUpperCase().padStart(8, '0')}`;
}
