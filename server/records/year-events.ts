import type { YearContext } from '../http/calls';
import { type Unlimited, unlimited } from './fields';

/** Something that happens to a whole year. Areas listen beside their records, and are told within its transaction. */
class YearEvent {
  private readonly listeners: ((context: Unlimited<YearContext>) => void)[] = [];

  listen(listener: (context: Unlimited<YearContext>) => void): void {
    this.listeners.push(listener);
  }

  tell(context: YearContext): void {
    this.listeners.forEach((listener) => listener(unlimited(context)));
  }
}

/** The documents of records that move stock may not be what they should, so they are written anew. */
export const yearReposting = new YearEvent();

/** Stock is booked by another method from now on, so its account lacks something else than before. */
export const bookingMethodChanged = new YearEvent();

/**
 * The year is about to be deleted with all its rows, so records that outlive it take back what happened to them in it.
 */
export const yearDeleting = new YearEvent();

/** The year keeps warehouses from now on, or again, so the moves that they missed are made up. */
export const warehousesStarted = new YearEvent();

/** The year has another first or last day, so what is dated by them follows. */
export const yearMoved = new YearEvent();

/** The business belongs to others, or in other parts. Only its newest year is told. */
export const sharesChanged = new YearEvent();
