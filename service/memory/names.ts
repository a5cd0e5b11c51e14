// When two names are the same: letter case, character width and spaces around them don't count.

export function nameKey(name: string): string {
  return name.trim().normalize('NFKC').toLowerCase();
}

export function sameName(one: string, other: string): boolean {
  return nameKey(one) === nameKey(other);
}
