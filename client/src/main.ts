import { registerTexts } from '@common/localization/texts';
import { start } from '@common/texts/start';
import { PageUrl } from '@core/page-url';
import { hasCredential } from '@core/ui-helper.service';
import { startLogin } from './app/signin/login-page.component';

registerTexts(start);

// Signing in comes with the first bytes; everything else, the router included, is fetched while the user types.
const startApp = () => import('./app/app').then((app) => app.startApp());
if (location.pathname === PageUrl.Home && !hasCredential()) history.replaceState(null, '', PageUrl.Login);
if (location.pathname === PageUrl.Login) void startLogin(startApp);
else void startApp();
