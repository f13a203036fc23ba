import { registerTexts } from '@common/localization/texts';
import { start } from '@common/texts/start';
import { deviceReady } from '@core/device-ready';
import { provideStorage } from '@core/device-storage';
import { untilThere } from '@core/later-parts';
import { PageUrl } from '@core/page-url';
import { shell } from '@core/shell-bridge';
import { hasCredential } from '@core/ui-helper.service';
import { CampaignParams } from './app/signin/campaign-params';
import { openIosGuide } from './app/signin/ios-guide.component';
import { startLogin } from './app/signin/login-page.component';

const brandColor = '#304967';

registerTexts(start);
void deviceReady.then(() => {
  shell().keepTextSize();
  shell().setStatusBarColor(brandColor);
});

// Signing in comes with the first bytes; everything else, zone.js and the router included, is fetched while the user types.
const loadApp = () => import('./app/app');

// Not from the top level: where tools note the stack of each request, that makes the browser parse the whole file again.
queueMicrotask(() => {
  provideStorage();
  CampaignParams.setCampaignParams();
  openIosGuide();
  if (location.pathname === PageUrl.Home && !hasCredential()) history.replaceState(null, '', PageUrl.Login);
  if (location.pathname === PageUrl.Login) void startLogin(loadApp);
  else void untilThere(loadApp).then((app) => app.startApp());
});
