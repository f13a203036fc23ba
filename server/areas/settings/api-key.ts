import { businessRead } from '../../http/calls';
import { updateBusiness } from '../../store/business';

// They change something and are read all the same, as clients know them: no other site can make a browser send the
// business header.

businessRead('setting/getApiKey', 'owner', ({ api, business, db }) => {
  updateBusiness(db, { apiEnabled: true });
  return api.keysOf(business.key);
});

businessRead('setting/resetApiKey', 'owner', ({ api, business }) => api.reset(business.key));
