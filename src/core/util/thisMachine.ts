const names = ['localhost', '127.0.0.1', '[::1]'];

/** @param hostname as the browser writes it in an address */
export function isThisMachine(hostname: string): boolean {
  return names.includes(hostname);
}
