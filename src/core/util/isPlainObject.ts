/** Neither a list nor null: something with fields of its own, as JSON writes it in braces. */
export function isPlainObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
