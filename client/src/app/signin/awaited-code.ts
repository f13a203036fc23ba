/**
 * Notes in the tab that a page awaits a code. Who reads it in another app may find the page loaded anew, and goes on where
 * it stood. Nothing is kept by which a code could be used elsewhere.
 */
export class AwaitedCode {
  constructor(private readonly name: string) {}

  keep(seconds: number, address = ''): void {
    sessionStorage.setItem(this.name, JSON.stringify({ end: Date.now() + seconds * 1000, address }));
  }

  /** Where the code was sent, and the seconds for which it still works; null without one. */
  find(): { seconds: number; address: string } | null {
    const { end, address } = JSON.parse(sessionStorage.getItem(this.name) ?? '{"end":0}');
    const seconds = Math.floor((end - Date.now()) / 1000);
    return seconds > 0 ? { seconds, address } : null;
  }

  drop(): void {
    sessionStorage.removeItem(this.name);
  }
}
