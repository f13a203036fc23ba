import type { WholeBooks } from '../areas/treasury/money-lines';
import { numberByDate } from '../ledger/posting';
import { bookInBulk } from '../ledger/sums';
import type { StockBooks } from '../stock/replay';
import { addAggregations } from './aggregations';
import { addDashboard } from './dashboard';
import { addBankDetails } from './banking';
import { Demo, type DemoSize } from './demo';
import { addDocuments } from './documents';
import { addInvoices } from './invoices';
import { addMasterData } from './masterdata';
import { addOpening } from './opening';
import { addPayroll } from './payroll';
import { addPrinting } from './printing';
import { addProducts } from './products';
import { addCounter } from './quick-invoice';
import { Random } from './random';
import { addMessages } from './sms';
import { addWarehouseRecords, addWarehouses } from './warehouse';
import { addTreasury } from './treasury';

const small: DemoSize = { contacts: 64, sales: 70, purchases: 11 };

/** One file for each area, each after those whose records it names. */
const areas = [
  addMasterData,
  addBankDetails,
  addPrinting,
  addProducts,
  addCounter,
  addWarehouses,
  addOpening,
  addInvoices,
  addWarehouseRecords,
  addTreasury,
  addDocuments,
  addDashboard,
  addMessages,
  addPayroll,
];

/** Fills a new business with a trading company that has been at work since the year began. */
export function foundCompany(business: StockBooks, today: string, size: DemoSize = small, seed = 1404): void {
  const books: WholeBooks = { user: { id: 0 }, ...business, member: null, language: 'fa', log: () => {} };
  const demo = new Demo(books, today, size, new Random(seed));
  bookInBulk(books.db, () => areas.forEach((add) => add(demo)));
  // As if each had been written on its day.
  numberByDate(books.db, books.year.number);
  books.db.run('UPDATE document SET reference = number');
  addAggregations(demo); // of all that was booked
}
