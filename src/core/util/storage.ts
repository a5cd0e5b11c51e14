// Browser storage that never raises: with storage switched off or full, a read finds nothing and a write is dropped.

/** "origin" outlives the tab and is shared by all tabs; "tab" lasts as long as this one. */
type StorageArea = 'origin' | 'tab';

export function readStored(key: string, area: StorageArea = 'origin'): string | null {
  try {
    return storage(area).getItem(key);
  } catch {
    return null;
  }
}

/** Whether the value now stands in storage; most callers need not care. */
export function writeStored(key: string, value: string, area: StorageArea = 'origin'): boolean {
  try {
    storage(area).setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string, area: StorageArea = 'origin'): void {
  try {
    storage(area).removeItem(key);
  } catch {
    // Without storage there is nothing to remove.
  }
}

/** Of all values that the browser keeps under names with this beginning. */
export function storedKeys(prefix: string, area: StorageArea = 'origin'): string[] {
  try {
    return Object.keys(storage(area)).filter((key) => key.startsWith(prefix));
  } catch {
    return [];
  }
}

/** The stored JSON value, for the caller to check; none when absent or unreadable. */
export function readStoredJson(key: string, area: StorageArea = 'origin'): unknown {
  const text = readStored(key, area);
  if (text === null) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export function writeStoredJson(key: string, value: unknown, area: StorageArea = 'origin'): boolean {
  return writeStored(key, JSON.stringify(value), area);
}

/** Reading the property itself raises where the browser forbids storage. */
function storage(area: StorageArea): Storage {
  return area === 'origin' ? localStorage : sessionStorage;
}
