/** Compares dotted numbers ("0.1.10" is newer than "0.1.8"); anything else is never newer. */
export function isNewerVersion(candidate: string, current: string): boolean {
  const [newer, older] = [parseVersion(candidate), parseVersion(current)];
  if (!newer || !older) return false;
  const length = Math.max(newer.length, older.length);
  for (let index = 0; index < length; index += 1) {
    const difference = (newer[index] ?? 0) - (older[index] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return false;
}

function parseVersion(text: string): number[] | undefined {
  // The pattern comes first because `Number` would turn an empty part into 0.
  return /^\d+(\.\d+)*$/.test(text) ? text.split('.').map(Number) : undefined;
}
