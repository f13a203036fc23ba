/*
 * Answers questions about an account that is connected to a bank: its holder, its balance, its
 * statement, and the IBAN of a deposit or a card. Each handler runs inside `atBank` and turns the
 * bank code into the connected account before it does anything else. Statement lines take a longer
 * way, through `matched`, which compares them with the books by whole days and then returns just
 * the page.
 */
import { isBankCode } from '../../../common/banks';
import { Permission } from '../../../common/permission';
import { readDay } from '../../../common/wire-date';
import { yearQuery, type YearContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import type { StatementLine } from '../../outside/bank';
import { Declined } from '../../outside/declined';
import { accountNumber, cardNumber, nationalCode } from '../../outside/numbers';
import { textOf } from '../../records/faults';
import { atBank, type BankAccount, connectedAccount } from './connection';
import { withMatches } from './matches';

yearQuery(
  'faraboom/account',
  Permission.Banking_Statement,
  atBank((context, { bankCode }) => {
    const { id, holderName } = connectedAccount(context, bankCode);
    const { legalName, name } = context.business;
    // An empty name counts as missing, so the business's legal name and then its plain name step
    // in. The customer number is made from the account's id: 7 gives "1000007".
    return { name: holderName || legalName || name, customerNumber: String(1_000_000 + id) };
  }),
);

yearQuery(
  'faraboom/depositInfo',
  Permission.Banking_Statement,
  atBank((context, { bankCode }) => {
    const deposit = context.openBank.deposit(context.db, connectedAccount(context, bankCode));
    return { ...deposit, availableBalance: deposit.balance, currency: 'IRR' };
  }),
);

/** Equal lines are told apart among all of their day, wherever a page ends. */
function matched(context: YearContext, account: BankAccount, lines: StatementLine[]) {
  if (lines.length === 0) return [];
  const days = lines.map(({ dateTime }) => dateTime.slice(0, 10)).sort();
  // Days written as year, month and day sort as text in the order of time, so the first and last
  // bound the page. The length is high enough to take in all lines between them.
  const wholeDays = { from: days[0], to: days.at(-1)!, offset: 0, length: 1e9, asc: true };
  // Lines are matched by equal amounts, so those with an amount that isn't on the page can't
  // compete for its records and are dropped.
  const alike = new Set(lines.map(({ amount }) => amount));
  const all = context.openBank.statement(context.db, account, wholeDays).filter(({ amount }) => alike.has(amount));
  const found = new Map(withMatches(context, account, all).map((line) => [line.id, line]));
  // Goes by the page's own lines to keep their order. Each must come back under the same id when
  // whole days are read.
  return lines.map(({ id }) => found.get(id)!);
}

yearQuery(
  'faraboom/depositStatement',
  Permission.Banking_Statement,
  atBank((context, { bankCode, ...page }) => {
    const account = connectedAccount(context, bankCode);
    // The page's other settings are passed on as they are, but both days are needed: one that
    // can't be read ends the call before the bank is asked.
    const [from, to] = [readDay(page.from), readDay(page.to)];
    if (!from || !to) throw new Refusal('Invalid-Data');
    const lines = context.openBank.statement(context.db, account, { ...page, from, to });
    const branches = { branch: account.branch, agentBranch: textOf(context.language, 'Test-Bank') };
    return matched(context, account, lines).map((line) => ({ ...line, ...branches }));
  }),
);

yearQuery(
  'faraboom/depositToIBan',
  Permission.Banking_IBan,
  atBank((context, { bankCode, depositNumber }) => {
    const account = connectedAccount(context, bankCode);
    // An IBAN contains the bank's code, so none can be made for an account whose bank isn't in the
    // list.
    if (!isBankCode(account.bankId)) throw new Declined('Inquiry-Unknown-Bank');
    return context.openBank.ibanAt(account, accountNumber(depositNumber));
  }),
);

yearQuery(
  'faraboom/cardToIBan',
  Permission.Banking_IBan,
  atBank((context, body) => {
    connectedAccount(context, body.bankCode);
    const [card, code] = [cardNumber(body.cardNumber), nationalCode(body.nationalCode)];
    const found = context.registries.accountOfCard(context, card);
    if (!found) throw new Declined('Inquiry-Unknown-Bank');
    const { iban, owner } = found;
    if (owner?.nationalCode && owner.nationalCode !== code) throw new Declined('Inquiry-Not-Matched');
    // An owner may have just one full name, as a company does; it then goes into the last name,
    // and the first name stays empty.
    const names = { firstName: owner?.firstName ?? '', lastName: owner?.lastName || owner?.name || '' };
    return { iban, depositNumber: found.accountNumber, ...names };
  }),
);
