import { PageUrl } from './page-url';

const key = 'asked-page';

/**
 * Keeps the page at which somebody has to sign in first, until that is done. It stands in the tab and not in the login
 * page's address, whose query tells where newcomers come from.
 */
export const noteAskedPage = (address = location.pathname + location.search): void =>
  sessionStorage.setItem(key, address);
export const forgetAskedPage = (): void => sessionStorage.removeItem(key);

/** The page that follows a sign-in. */
export function afterSignIn(): string {
  const address = sessionStorage.getItem(key);
  return address ? `${PageUrl.Authorized}?ret=${encodeURIComponent(address)}` : PageUrl.Authorized;
}
