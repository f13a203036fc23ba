import { businessRead } from '../../http/calls';
import { refuseStale } from '../../signin/users';
import { updateBusiness } from '../../store/business';

// They change something and are read all the same, as clients know them: no other site can make a browser send the
// business header.

businessRead('setting/getApiKey', 'owner', (context) => {
  refuseStale(context);
  const { api, business, db } = context;
  updateBusiness(db, { apiEnabled: true });
  return api.keysOf(business.key);
});

businessRead('setting/resetApiKey', 'owner', (context) => {
  refuseStale(context);
  return context.api.reset(context.business.key);
});
