import { MasterData } from '@core/models/model';

/**
 * The state of an edited object as a text; the same state always gives the same text. Only the id counts of master data
 * that it names, as in what is sent: a change within that is no change of the record.
 */
export function createSnapShot(instance: unknown): string {
  return JSON.stringify(instance ?? null, function (this: any, key, value) {
    const part = this[key];
    return part instanceof MasterData && part !== instance ? part.id : value;
  });
}
