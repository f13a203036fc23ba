/*
 * Builds the grid sections for accounts that are entered as plain journal lines, and the one for
 * the capital of share holders. Each exported function takes the state of the opening page and
 * returns a Section: columns, rows, and the functions that turn a row into a list item or a line
 * of the sheet. The sections of journal lines spread one shared base, which wraps stored
 * transactions in editable lines, and then add or replace what differs. The capital section has
 * neither an item type nor a lineOf, so it is shown but not edited or saved.
 */
import { AccountType, MainAccountType, TransactionType } from '@common/enums';
import { type Filter, joinFilters } from '@common/filter';
import { OpeningBalanceItemType } from '@common/opening-balance';
import type { Contact } from '@core/models/contact';
import type { Transaction } from '@core/models/transaction';
import { TransactionLine } from '@core/models/transaction-line';
import {
  atLeast,
  balanceOf,
  contactColumn,
  convertedColumn,
  findAccount,
  hasOtherCurrencies,
  linesIn,
  money,
  moneyColumn,
  type Opening,
  required,
  type Section,
  type SectionColumn,
} from './section';

interface Sides {
  debit: number;
  credit: number;
}

/** Money on a bank, cash desk or petty cash is typed in its currency, which the row then has. */
const sideColumns = ({ business }: Opening) =>
  (['debit', 'credit'] as const).map((side) =>
    moneyColumn<Sides & { currency?: string }>(
      side,
      side === 'debit' ? 'Debit' : 'Credit',
      ({ currency }) => currency || business.currency,
      { validationRules: atLeast(0) },
    ),
  );

/**
 * Both amounts are formatted in the currency of the business, whatever the row was typed in, so
 * callers must not pass amounts in another currency.
 */
const sidesItem = ({ business }: Opening, { debit, credit }: Sides) =>
  ({
    start: money(debit, business.currency),
    end: money(credit, business.currency),
    startTone: 'green',
    endTone: 'red',
  }) as const;

/**
 * There is no editor here, which leaves the account fixed in the reserves; otherSection adds an
 * editor and a filter to a copy.
 */
const accountColumn: SectionColumn<TransactionLine> = {
  dataField: 'account',
  caption: 'Account',
  minWidth: 200,
  searchColumns: ['account.name'],
  calculateDisplayValue: ({ account }) => account?.name,
  validationRules: required,
};

/** What the sections of journal lines have alike. */
function lineSection(opening: Opening, itemType: OpeningBalanceItemType) {
  // Null makes a blank line. Stored and blank lines get the same business and conversion table, so
  // a section can mix them.
  const rowOf = (line: Transaction | null) =>
    new TransactionLine(line, opening.business, opening.document.currencyConversionTable);
  const section = {
    itemType,
    rows: linesIn(opening, itemType).map(rowOf),
    // This is the way back from rowOf: a save and the check for changes both read a row through
    // it.
    lineOf: (row) => row.createTransaction(),
    listItem: ({ account, detailName, actualDebit, actualCredit }) => ({
      name: account?.name ?? '',
      detail: detailName,
      ...sidesItem(opening, { debit: actualDebit, credit: actualCredit }),
    }),
    sheet: [
      ['Account', ({ account }) => account!.name],
      ['Sub-Account', ({ detailName }) => detailName],
      ['Description', ({ description }) => description],
      ['Debit', ({ actualDebit }) => actualDebit, 'C'],
      ['Credit', ({ actualCredit }) => actualCredit, 'C'],
    ],
  } satisfies Partial<Section<TransactionLine>>;
  return { rowOf, section };
}

/**
 * The keys must exist in OpeningBalanceItemType too, for otherSection looks the item type up by
 * them. The names under except are keys of AccountType.
 */
const free = {
  OtherAssets: {
    title: ['OtherAssets'],
    state: 'other-assets-v3',
    group: MainAccountType.Assets,
    except: ['Bank', 'Cash', 'PettyCash', 'Inventory', 'AccountsReceivable', 'NotesReceivable', 'ChecksInCollection'],
  },
  OtherLiabilities: {
    title: ['OtherLiabilities'],
    state: 'other-liabilities-v3',
    group: MainAccountType.Liabilities,
    except: ['AccountsPayable', 'NotesPayable'],
  },
  OtherEquityOther: {
    title: ['Equity', 'Other'],
    state: 'other-equity',
    group: MainAccountType.Equity,
    except: ['OpeningCapital', 'LegalReserve', 'Withdrawals', 'CapitalAdjustment', 'ProfitAndLoss', 'RetainedEarnings'],
  },
} as const;

/** Lines on any account of a group that no other section holds. */
export function otherSection(opening: Opening, kind: keyof typeof free): Section<TransactionLine> {
  const { title, state, group, except } = free[kind];
  const { rowOf, section } = lineSection(opening, OpeningBalanceItemType[kind]);
  // One condition picks the group and one more removes each excepted type. OtherLiabilities thus
  // gets three: the main type is Liabilities, and the type is neither AccountsPayable nor
  // NotesPayable.
  const others = except.map((role): Filter => ['accountType', '<>', AccountType[role]]);
  const filter = joinFilters(['mainAccountType', '=', group], ...others)!;
  const several = hasOtherCurrencies(opening.business);
  return {
    ...section,
    title: [...title],
    stateKey: `grid-opening-balance-${state}`,
    columns: [
      { ...accountColumn, editor: 'account', filter },
      {
        dataField: 'detail',
        caption: 'Sub-Account',
        width: 200,
        searchColumns: ['detailName'],
        editor: 'detail',
        calculateDisplayValue: ({ detailName }) => detailName,
      },
      { dataField: 'description', caption: 'Description', editor: 'text', width: 200, maxLength: 200 },
      ...(several ? [{ dataField: 'currency', caption: 'Currency', width: 80 } as const] : []),
      ...sideColumns(opening),
      ...(several ? [convertedColumn<TransactionLine>(opening.business)] : []),
    ],
    // The currency is set at once because the currency column of this section has no editor of its
    // own.
    newRow: () => Object.assign(rowOf(null), { currency: opening.business.currency }),
    faults: (row) => row.validationMessage,
    isEmpty: (row) => row.isEmpty,
  };
}

type Reserve = 'LegalReserve' | 'RetainedEarnings';

/**
 * The legal reserve and the retained earnings: each has its row, and only the amounts are typed. The row of the tile that
 * was opened stands first, for there the keyboard begins.
 */
export function reservesSection(opening: Opening, ...reserves: Reserve[]): Section<TransactionLine> {
  const { rowOf, section } = lineSection(opening, OpeningBalanceItemType.OtherEquity);
  // A reserve with stored lines gives all of them, and one without gives a single blank row on its
  // account. With one line for LegalReserve and none for RetainedEarnings there are two rows, in
  // the order of the arguments.
  const rows = reserves.flatMap((reserve) => {
    const role = AccountType[reserve];
    const stored = section.rows.filter(({ account }) => account!.accountType === role);
    return stored.length ? stored : Object.assign(rowOf(null), { account: findAccount(opening, role) });
  });
  return {
    ...section,
    title: ['Equity'],
    stateKey: 'grid-opening-balance-equity',
    columns: [accountColumn, ...sideColumns(opening)],
    rows,
    // The account is always filled in here, so the amount alone decides. A reserve left at zero is
    // neither checked nor sent.
    isEmpty: (row) => !row.currencyAmount,
  };
}

/** Each share holder's capital, and that of whoever held a share before. */
export function capitalSection(opening: Opening): Section<Sides & { contact: Contact }> {
  const lines = (opening.document.transactions ?? []).filter(
    ({ account }) => account!.accountType === AccountType.OpeningCapital,
  );
  // The map keeps one contact for each id, in the order of first appearance: present share holders
  // first, then those known only from a stored line.
  const contacts = new Map([...opening.shareHolders, ...lines].map(({ contact }) => [contact!.id, contact!]));
  return {
    title: ['Capital'],
    stateKey: 'grid-opening-balance-capital',
    columns: [contactColumn('contact', 'Share-Holder'), ...sideColumns(opening)],
    rows: [...contacts.values()].map((contact) => {
      const own = lines.filter((line) => line.contact!.id === contact.id);
      // The balance is taken from the credit side, so a negative one belongs under debit: 500
      // gives debit 0 and credit 500, while -300 gives debit 300 and credit 0.
      const capital = balanceOf(own, TransactionType.Credit);
      return { contact, debit: Math.max(-capital, 0), credit: Math.max(capital, 0) };
    }),
    listItem: (row) => ({ name: row.contact.getDisplayName(), ...sidesItem(opening, row) }),
    sheet: [
      ['Share-Holder', ({ contact }) => contact.getDisplayName()],
      ['Debit', ({ debit }) => debit, 'C'],
      ['Credit', ({ credit }) => credit, 'C'],
    ],
  };
}
