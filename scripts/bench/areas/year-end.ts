/*
 * Closes the financial year once, with a timer on it, and then deletes the new year that this has
 * opened, through a connection of its own.
 */
import { addDays } from '../../../server/ledger/periods';
import type { Bench } from '../area';
import { connect, time } from '../calls';
import { tell } from '../figures';

export default async function ({ call, url, data }: Bench) {
  const { endDate } = await call<{ endDate: string }>('financialYear/getCurrent');
  // If the year ends on 2026-03-20, the next runs from 2026-03-21 to 2027-03-20.
  const body = {
    newYearName: 'Next',
    newYearStartDate: addDays(endDate.slice(0, 10), 1),
    newYearEndDate: addDays(endDate.slice(0, 10), 365),
    useInventorySystem: true,
    inventoryMethod: 0,
    tax: 0,
    profitDivision: 0,
    accountType: -1,
    createContactBalanceDocument: true,
  };
  let key = '';
  // The key in the answer goes to the outer variable, as the deletion has to be sent under the new
  // year's key.
  const close = async () => ({ key } = await call<{ key: string }>('closeFinancialYear/close', body));
  tell('the year is closed', await time(close, 1), 'ms', 15_000);

  // Other areas are measured in the open year.
  const next = connect(url, { ...data.headers, 'ledgora-business-key': key });
  await next.call('financialYear/deleteYear', {});
  next.close();
}
