/** Everybody reads who organises a conference; whoever signed in by phone may still be called by his number. */
export function isPrivateAddress(name: string): boolean {
  const text = name.trim();
  return /^\+?[\d\s()-]{6,}$/.test(text) || /^\S+@\S+$/.test(text);
}
