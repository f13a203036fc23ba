import type { HttpFailure } from '@core/http-request';
import { tap } from 'rxjs';

/** A code is used up by time or by wrong tries; then only a new one helps, so the screen offers it. */
export const whenUsedUp = <T>(offerAnother: () => void) =>
  tap<T>({ error: ({ error }: HttpFailure) => error === 'Code-Expired' && offerAnother() });
