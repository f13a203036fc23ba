/**
 * Keeps for the open page what the browser doesn't keep: with all cookies blocked, or inside some apps, there is no storage,
 * and reading it fails.
 */
export function provideStorage(): void {
  for (const name of ['localStorage', 'sessionStorage'] as const) {
    try {
      window[name].getItem('');
    } catch {
      const kept = new Map<string, string>();
      const storage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> = {
        getItem: (key) => kept.get(key) ?? null,
        setItem: (key, value) => void kept.set(key, value),
        removeItem: (key) => void kept.delete(key),
      };
      Object.defineProperty(window, name, { value: storage });
    }
  }
}
