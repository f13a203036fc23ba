/*
 * Ends a financial year: one call shows the result and what is still open, the other books the
 * closing documents, opens the next year and carries the balances into it. Both go through result,
 * whose digest ties a closing to the figures the admin saw. closeYear has nextYear check the form
 * and obstacles check the books, then closeResult and division make balances that are posted
 * through one ClosingBooks. Amounts are signed, debit positive and credit negative. The order of
 * the posts matters, since the later ones work on balances the earlier ones leave.
 */
import type { Body } from '../../../common/calls/described';
import {
  AccountingMethod,
  AccountType,
  ActionType,
  DetailType,
  DocumentType,
  EntryType,
  InvoiceStatus,
  type InvoiceType,
  MainAccountType,
} from '../../../common/enums';
import { madeText } from '../../../common/localization/message';
import { DivisionAccount } from '../../../common/opening-balance';
import { readYearDay } from '../../../common/wire-date';
import { yearAction, type YearContext, yearRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { accountOf, readChart } from '../../kinds/account';
import { theBooks } from '../../kinds/warehouse';
import { type Entry, post, unpost } from '../../ledger/posting';
import { fieldFault, textOf } from '../../records/faults';
import { yearDeleting } from '../../records/year-events';
import { balanceGroups, profitAndLoss, resultGroups } from '../../stock/statements';
import { bookTables, type YearInfo } from '../../store/book';
import { insertYear, readYears, updateYear, yearAnswer } from '../../store/business';
import { digest } from '../../store/request-marks';
import { Stage } from '../../store/stage';
import { unitsOf } from '../../store/units';
import { listed } from '../../texts';
import { unsentTaxInvoices } from '../tax-office/tax-invoice';
import { type BookScope, sentence } from '../treasury/money-lines';
import { undeliveredInvoices } from '../warehouse/invoice-goods';
import { openCounts } from '../warehouse/stock-taking';
import { inventoryDifferences, inventoryValues, postAdjustment, setOffs } from './adjustments';
import { type Balance, linesFor, reversed, summedUnits, totalOf } from './balances';
import { carryOver } from './carry';
import { shareHolders, sharesOf } from './shares';

/** The contacts balance document that was made on the way to a year: it goes when that year is deleted. */
bookTables('CREATE TABLE IF NOT EXISTS yearSetOff (year INTEGER PRIMARY KEY, documentId INTEGER NOT NULL) STRICT');
// The row is keyed by the number of the new year, though the document is dated on the last day of
// the year before. A year opened without a set-off has no row, and nothing is unposted for it.
yearDeleting.listen(({ db, year }) => {
  const made = db.get<{ documentId: number }>('SELECT documentId FROM yearSetOff WHERE year = ?', year.number);
  if (made) unpost(db, made.documentId);
});

type Closing = Body<'closeFinancialYear/close'>;

const draftInvoices = ({ db, year }: YearContext) =>
  db.all<{ invoiceType: InvoiceType; count: number }>(
    `SELECT invoiceType, count(*) AS count FROM invoice WHERE year = ? AND status = ${InvoiceStatus.Draft}
     GROUP BY invoiceType ORDER BY invoiceType`,
    year.number,
  );

/** An admin who reads only some projects is told the whole result too, for that is what closing divides. */
function result(context: YearContext) {
  const { profitOrLoss } = profitAndLoss(context);
  // Drafts, undelivered invoices, open counts and unsent tax invoices are only shown: obstacles
  // tests none of them. They still enter the mark, so a new draft alone makes an earlier mark
  // stale.
  const shown = {
    profitOrLoss,
    drafts: draftInvoices(context),
    undelivered: undeliveredInvoices(context),
    openCounts: openCounts(context),
    unsentTaxInvoices: unsentTaxInvoices(context),
  };
  // The share holders are digested though not returned, because closing divides by them: a change
  // there must also make the mark differ.
  return { ...shown, resultMark: digest([shown, shareHolders(context.db)]) };
}

yearRead('closeFinancialYear/getResult', 'admin', result);
yearAction('closeFinancialYear/close', 'admin', (context, body) => {
  const { resultMark } = body;
  // The result is worked out anew and compared by its mark, as the tax and division in the body
  // were chosen from the figures shown before. A body without a mark skips the comparison.
  refuse(resultMark && resultMark !== result(context).resultMark && 'Renewed-Meanwhile');
  return yearAnswer(closeYear(context, body));
});

/** Closes the scope's year and opens the next one in one transaction. */
function closeYear(scope: BookScope, body: Closing): YearInfo {
  const { db, business, year } = scope;
  // Faults in the form are thrown here, before the transaction starts and before the books are
  // searched for obstacles.
  const next = nextYear(scope, body);
  return db.transaction(() => {
    refuse(madeText(obstacles(scope).join('\n')));
    const setOff =
      body.createContactBalanceDocument &&
      postAdjustment(scope, DocumentType.ContactsBalance, year.endDate, setOffs(scope, year.endDate));

    // Has to come after the set-off document: the constructor reads the journal once, and later
    // learns only of what goes through its own post. Built earlier, it would miss the set-off and
    // the closing document would be wrong.
    const books = new ClosingBooks(scope);
    const profit = closeResult(scope, books);
    books.post('Profit-Division-Document', Stage.ClosingTemporaryAccounts, division(scope, profit, body));
    // Taken once the result is closed and divided, so only the lasting accounts remain. The same
    // list is reversed to empty this year and handed to carryOver for the next. Posting the
    // closing document doesn't change it, as add replaces the held objects instead of altering
    // them.
    const left = books.balances;
    books.post('Closing-Document', Stage.ClosingPermanentAccounts, left.map(reversed));

    updateYear(db, year.number, { closed: true });
    const number = insertYear(db, next);
    if (setOff) db.run('INSERT INTO yearSetOff VALUES (?, ?)', number, setOff);
    const opened = readYears(db, business.key).find((one) => one.number === number)!;
    carryOver({ ...scope, year: opened }, year, left);
    scope.log(ActionType.CloseFinancialYear, 0, year.name);
    return opened;
  });
}

function nextYear({ year, language }: BookScope, body: Closing) {
  const [startDate, endDate] = [readYearDay(body.newYearStartDate), readYearDay(body.newYearEndDate)];
  const name = body.newYearName.trim();
  // The new year must start after the old one's last day; that same day is refused, while a gap
  // between the two passes.
  if (!startDate || startDate <= year.endDate) throw fieldFault(language, 'Validation-Date', 'Start-Date');
  if (!endDate || endDate <= startDate) throw fieldFault(language, 'Validation-Date', 'End-Date');
  if (!name) throw fieldFault(language, 'Validation-Required', 'Financial-Year-Name');
  // An inventory system already in use stays on even when the body says false; the inventory
  // method is taken from the body as sent.
  return {
    name,
    startDate,
    endDate,
    firstYear: false,
    allowEditOpeningBalance: false,
    useInventorySystem: year.useInventorySystem || body.useInventorySystem,
    inventoryMethod: body.inventoryMethod,
  };
}

/** All that keeps the year from being closed: codes that the client tells apart, then sentences with the names. */
function obstacles(scope: BookScope): string[] {
  const { db, business, year, language } = scope;
  const names = (sql: string) => db.all<{ name: string }>(sql, year.number).map(({ name }) => name);
  const codeAndName = `code || ' - ' || name AS name`;
  const holding = (holders: string, condition: string) =>
    names(`SELECT ${codeAndName} FROM ${holders} CROSS JOIN recordBalance ON detailId = id AND accountId = 0
      WHERE year = ? AND ${condition} ORDER BY code`);
  // Tests the amount in the holder's own currency. The misvalued check below starts at zero in
  // that currency, so no holder is named under both headings: one with 0 left but a value of 40 is
  // misvalued, one with -5 is in credit.
  const inCredit = (holders: string) => holding(holders, 'currencyBalance < 0');
  const [banks, pettyCashes, cashes] = ['bank', 'pettyCash', 'cash'].map(inCredit);
  // Foreign money that left at another rate than it came has taken more or less value along than there was.
  const misvalued = ['bank', 'pettyCash', 'cash'].flatMap((holders) =>
    holding(
      holders,
      `recordBalance.currencyBalance >= 0 AND
        (recordBalance.balance < 0 OR (recordBalance.currencyBalance = 0 AND recordBalance.balance <> 0))`,
    ),
  );
  const unbalanced = names('SELECT number AS name FROM document WHERE year = ? AND debit <> credit ORDER BY number');
  const others = db.all<{ name: string; balance: number }>(
    `SELECT name, sum(debit - credit) AS balance FROM accountSum JOIN account ON account.id = accountId
     WHERE year = ? AND mainAccountType = ${MainAccountType.OtherAccounts}
       AND accountType <> ${AccountType.InventoryAdjustment} GROUP BY accountId HAVING balance <> 0`,
    year.number,
  );
  // Single accounts of this group may hold a balance as long as they cancel out: 500 and -500
  // pass. With 500 and -300 the sum is 200, and both are named, since the sum can't tell which one
  // is off.
  const lopsided = others.reduce((sum, { balance }) => sum + balance, 0) ? others.map(({ name }) => name) : [];
  const negative = names(`SELECT ${codeAndName} FROM stockSum JOIN product ON product.id = productId
    WHERE year = ? AND warehouseId = ${theBooks} AND quantity < 0 ORDER BY code`);
  // Differences from stock hold the year back in perpetual books only; otherwise closeResult books
  // them as part of the result.
  const isPerpetual = business.accountingMethod === AccountingMethod.Perpetual;
  const codes = {
    'Balance-Sheet-Is-Not-Balance': unbalanced.length + lopsided.length > 0,
    'Bank-Balance-Is-Credit': banks.length > 0,
    'Petty-Cash-Balance-Is-Credit': pettyCashes.length > 0,
    'Cash-Balance-Is-Credit': cashes.length > 0,
    'Product-Quantity-Is-Negative': negative.length > 0,
    'Inventory-Differs-From-Stock': isPerpetual && inventoryDifferences(scope, inventoryValues(scope)).length > 0,
  };
  // Misvalued holders get a sentence but no code, and inventory differences a code but no
  // sentence.
  const named: [MessageKey, string[]][] = [
    ['Unbalanced-Documents', unbalanced],
    ['Accounts-Not-Adding-Up', lopsided],
    ['In-Credit', [...banks, ...pettyCashes, ...cashes]],
    ['Stock-Below-Zero-Of', negative],
    ['Revalue-Before-Closing', misvalued],
  ];
  return [
    ...Object.entries(codes).flatMap(([code, holds]) => (holds ? code : [])),
    ...named.flatMap(([key, found]) => (found.length ? textOf(language, key, listed(language, found)) : [])),
  ];
}

/** What the year's accounts hold, by sub-account, currency and cheque: read once, then kept up with what is posted. */
class ClosingBooks {
  private readonly held = new Map<string, Required<Balance>>();

  constructor(private readonly scope: BookScope) {
    // CROSS JOIN makes SQLite start from the year's documents and look up their lines. A group is
    // kept if either sum is left, so foreign money whose value has come to zero is still closed.
    const sql = `SELECT accountId, detailId, currency, checkId, ${summedUnits}
      FROM document CROSS JOIN journalLine AS line ON line.documentId = document.id WHERE year = ?
      GROUP BY 1, 2, 3, 4 HAVING units <> 0 OR ownUnits <> 0`;
    scope.db.all<Balance>(sql, scope.year.number).forEach((balance) => this.add(balance));
  }

  get balances(): Balance[] {
    // Emptied accounts stay in the map with zeros and are dropped here.
    return [...this.held.values()].filter(({ units, ownUnits }) => units || ownUnits);
  }

  /** Books a document, unless it would have no lines. */
  post(title: Message, closes: Entry['closes'], balances: Balance[]): void {
    const { scope } = this;
    // With no profit, tax or division, for example, the division has only zeros and no document is
    // made.
    if (!balances.some(({ units, ownUnits }) => units || ownUnits)) return;
    const [date, description] = [scope.year.endDate, sentence(scope, title)];
    post(scope, { type: DocumentType.Closing, closes, date, description, lines: linesFor(scope, balances) });
    balances.forEach((balance) => this.add(balance));
  }

  private add(balance: Balance): void {
    // A balance that names only an account and units is counted in the business currency, with
    // ownUnits equal to units, and so meets the journal's row for that account with detail 0 and
    // cheque 0.
    const { accountId, detailId = 0, checkId = 0, currency = this.scope.business.currency, units } = balance;
    const key = [accountId, detailId, currency, checkId].join();
    const sum = this.held.get(key) ?? { accountId, detailId, currency, checkId, units: 0, ownUnits: 0 };
    this.held.set(key, { ...sum, units: sum.units + units, ownUnits: sum.ownUnits + (balance.ownUnits ?? units) });
  }
}

/** Carries all that makes the result to the income summary. Answers the profit, in whole units. */
function closeResult(scope: BookScope, books: ClosingBooks): number {
  const { db } = scope;
  const temporary = new Set(
    readChart(db).flatMap(({ id, mainAccountType, accountType }) =>
      resultGroups.includes(mainAccountType) || accountType === AccountType.InventoryAdjustment ? id : [],
    ),
  );
  const closed = [
    ...books.balances.filter(({ accountId }) => temporary.has(accountId)).map(reversed),
    // Perpetual books have no such differences left, or the year could not be closed.
    ...inventoryDifferences(scope, inventoryValues(scope)),
  ];
  // Taken before the summary line is added, which then brings the document to zero. Sales of -1000
  // and costs of 700 reverse to 1000 and -700: the profit is 300 and the summary gets -300. A loss
  // comes out negative.
  const profit = totalOf(closed);
  const summary = { accountId: accountOf(db, AccountType.IncomeSummary), units: -profit };
  books.post('Result-Closing-Document', Stage.ClosingTemporaryAccounts, [...closed, summary]);
  return profit;
}

/** Empties the income summary: the tax, the share holders' parts, and the rest to the retained earnings. */
function division(scope: BookScope, profit: number, body: Closing): Balance[] {
  const { db, business } = scope;
  const [tax, divided] = [body.tax, body.profitDivision].map((amount) => unitsOf(amount, business.currency));
  // The page worked out the parts from the result; something may have been booked since.
  refuse((divided * profit < 0 || tax + Math.abs(divided) > Math.abs(profit)) && 'Division-Exceeds-Result');
  // With nothing to divide, the chosen account isn't looked at, so an unfit choice is not refused.
  const accountId = divided && divisionAccount(scope, body.accountType, divided);
  // Profit 1000, tax 200 and 300 divided give 1000, -200, -300 in shares and -500 to retained
  // earnings. The sum is zero only if sharesOf hands out the divided amount to the last unit.
  return [
    { accountId: accountOf(db, AccountType.IncomeSummary), units: profit },
    { accountId: accountOf(db, AccountType.IncomeTax), units: -tax },
    ...sharesOf(db, divided).map(({ contactId, units }) => ({ accountId, detailId: contactId, units: -units })),
    { accountId: accountOf(db, AccountType.RetainedEarnings), units: tax + divided - profit },
  ];
}

/**
 * The choice is either one of the DivisionAccount values or an account's id, so those values are
 * tested first.
 */
function divisionAccount({ db }: BookScope, choice: number, divided: number): number {
  if (choice === DivisionAccount.ProfitAndLoss) return accountOf(db, AccountType.ProfitAndLoss);
  if (choice === DivisionAccount.OwnBalance) {
    // A share in a profit is owed to the holder; a share in a loss is owed by the holder.
    return accountOf(db, divided > 0 ? AccountType.AccountsPayable : AccountType.AccountsReceivable);
  }
  const chosen = readChart(db).find(({ id }) => id === choice);
  // The lines carry a contact as detail, so the account must take contacts. It must also be a
  // balance sheet account, as closeResult has just emptied the result accounts. An id not in the
  // chart fails as well.
  const fits =
    chosen?.detailType === DetailType.Contact &&
    chosen.entryType !== EntryType.None &&
    balanceGroups.includes(chosen.mainAccountType);
  refuse(!fits && 'Profit-Loss-Account-Error');
  return choice;
}
