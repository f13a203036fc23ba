import type { HttpFailure } from '@core/http-request';
import { tap } from 'rxjs';

/** Offers another code when the old one is used up, by time or by wrong tries. */
export const whenUsedUp = <T>(offerAnother: () => void) =>
  tap<T>({ error: ({ error }: HttpFailure) => error === 'Code-Expired' && offerAnother() });
