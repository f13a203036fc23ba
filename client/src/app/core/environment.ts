import { BehaviorSubject } from 'rxjs';

export type Film =
  | 'newBusiness'
  | 'setup'
  | 'contact'
  | 'contactImport'
  | 'product'
  | 'productImport'
  | 'bank'
  | 'openingBalance'
  | 'invoice'
  | 'receivePay'
  | 'accounts'
  | 'revenue'
  | 'expense';

/** The settings of this installation, as the host page says them. */
export class Environment {
  /** The server's address, ending with "/"; paths of calls and pictures ("bdata/…") are appended to it. */
  api = '/api/';
  /** The address at which outsiders open links that were made in the phone shell, which has no address of its own. */
  publicUrl = '';
  /** The address of the product's own web pages; a link without an address is not shown. */
  site = '';
  help = '';
  contactUs = '';
  tutorials = '';
  /** The address of the terms of use, to which people agree when they register. */
  terms = '';
  /**
   * The films, by what each is about, as pages of a video host's player; a film without one isn't offered. `setup` is
   * the address of a video file.
   */
  films: Partial<Record<Film, string>> = {};
  /** The address of the service of market rates, ending with "/", and its provider's web site. */
  rateService = '';
  rateSite = '';
  /** The e-mail address by which the support team is invited into a business; without it that isn't offered. */
  supportAddress = '';
  /** The id of this installation at Google; without it nobody signs in by a Google account. */
  googleClientId = '';
  /** The account that stands in the login page's boxes. Only a server for this computer alone gives it. */
  demoAccount: { username: string; password: string } | null = null;
  /** Whether mails and messages stay on the server, whose keeper hands on what they say. */
  messagesStay = false;
  /** Whether this is the demo build, which hides registering and some links. */
  demo = false;
  /** Whether the client serves the Iranian market, with sales agents and the tax office. */
  iran = true;
  android = false;
  ios = false;
  desktopShell = false;
  /** The text behind "ledgora://" in the address that opened the phone shell's app. */
  readonly launchParams = new BehaviorSubject('');

  constructor(settings?: object) {
    Object.assign(this, settings);
  }

  get phoneShell(): boolean {
    return this.android || this.ios;
  }

  get web(): boolean {
    return !this.phoneShell && !this.desktopShell;
  }
}

function readEnvironment(): Environment {
  const text = document.getElementById('environment')?.textContent;
  return new Environment(text ? JSON.parse(text) : undefined);
}

/** The settings of this page, read from `index.html` before anything else of the app exists. */
export const environment = readEnvironment();

/** The phone's shell calls it when the app is opened through its own address scheme. */
window.handleOpenURL = (url) => environment.launchParams.next(url.replace('ledgora://', ''));

declare global {
  interface Window {
    handleOpenURL: (url: string) => void;
  }
}
