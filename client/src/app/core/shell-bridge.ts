import { readAsUrl } from './read-file';

/**
 * The functions of the phone's shell for the page. It gives the page an object of this kind as `window.ledgoraShell`.
 */
export interface ShellBridge {
  leaveApp(): void;
  /** Keeps texts at the app's own sizes, whatever the system prefers. */
  keepTextSize(): void;
  setStatusBarColor(color: string): void;
  /** Takes a picture and gives it as a JPEG data address; null when the user takes none. */
  takePicture(): Promise<string | null>;
  /** Reads the next barcode before the camera; null when the scan is stopped. */
  scanBarcode(): Promise<string | null>;
  stopScan(): void;
  /** Signs in with the phone's Google account and gives its access token; missing where the phone has none. */
  googleAccessToken?(): Promise<string>;
  /** Keeps a file in the app's folder and shows it with the system's viewer; rejects with a `FileFailure`. */
  openFile(file: Blob, name: string): Promise<void>;
}

/** The step at which keeping and showing a file went wrong. */
export type FileFailure =
  | { step: 'folder'; folder: string; error: unknown }
  | { step: 'write'; error: unknown }
  | { step: 'open'; status: number; message: string };

declare global {
  interface Window {
    ledgoraShell?: ShellBridge;
  }
}

/** Stands in for the shell in a browser, which can only ask for a picture and hand out a file. */
const browserShell: ShellBridge = {
  leaveApp() {},
  keepTextSize() {},
  setStatusBarColor() {},
  takePicture: () =>
    new Promise((resolve) => {
      const input = document.createElement('input');
      Object.assign(input, { type: 'file', accept: 'image/jpeg', capture: 'environment' });
      input.oncancel = () => resolve(null);
      input.onchange = () => resolve(readAsUrl(input.files![0]));
      input.click();
    }),
  scanBarcode: async () => null,
  stopScan() {},
  async openFile(file, name) {
    const url = URL.createObjectURL(file);
    Object.assign(document.createElement('a'), { href: url, download: name }).click();
    setTimeout(() => URL.revokeObjectURL(url), 60_000);
  },
};

export const shell = (): ShellBridge => window.ledgoraShell ?? browserShell;
