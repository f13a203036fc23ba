import { openRead } from '../../http/calls';
import { sampleRates } from '../../outside/rates';

/** Where the page finds market rates unless its settings name a service. Like that one, it answers any page. */
openRead('rates/v1/widget/tmp', null, ({ query, reply }) => {
  reply.header('access-control-allow-origin', '*');
  return sampleRates(String(query['keys'] ?? '').split(','));
});
