const key = 'campaign-params';
const paths = ['/u/login', '/u/register'];
const day = 1440 * 60_000;

/** Remembers for a day with which query a visitor came, for the account that may be made later. */
export class CampaignParams {
  /** Keeps the query. It is called at start-up, while the address is still the visitor's. */
  static setCampaignParams(): void {
    const { pathname, search } = location;
    if (paths.includes(pathname) && search) {
      localStorage.setItem(key, JSON.stringify({ params: search, date: new Date() }));
    }
  }

  static getCampaignParams(): string {
    try {
      const { params, date } = JSON.parse(localStorage.getItem(key) ?? '{}');
      return params && date && Date.now() - Date.parse(date) < day ? params : '';
    } catch {
      return ''; // The text under this key is somebody else's.
    }
  }
}
