import type { Bank } from '@core/models/bank';

/** The path of the bank's logo on the server. */
export function bankPicture(bank: Bank): string {
  return bank.name ? `bdata/banks/${encodeURIComponent(bank.getImagePath())}` : 'bdata/other/bank.jpg';
}
