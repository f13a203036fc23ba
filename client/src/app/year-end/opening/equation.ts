/*
 * Adds up the opening balance as assets, liabilities and equity, and ties each tile to the section
 * that it opens. A fixed table gives every tile a title, a test for the accounts that it counts
 * and a function that builds its section. equationOf runs those tests over the transactions of the
 * document and returns plain figures, so it has to be called again when the document is replaced.
 */
import { AccountType, MainAccountType, TransactionType } from '@common/enums';
import { OpeningBalanceItemType as Item, sectionOf } from '@common/opening-balance';
import { CurrencyHelper } from '@core/currency-helper';
import type { Account } from '@core/models/account';
import { capitalSection, otherSection, reservesSection } from './account-sections';
import { checksInCollectionSection, notesPayableSection, notesReceivableSection } from './check-sections';
import { balanceOf, type Opening, type Section } from './section';
import { contactSection, holderSection, inventorySection } from './sections';

type Counts = (account: Account) => boolean;
/**
 * The last part is handed on uncalled: the rows of a section are not built until somebody opens
 * it.
 */
type Described = [title: Message, counts: Counts, open: (opening: Opening) => Section];

/**
 * Most tiles count what belongs to their section. Capital and the two reserves count by account
 * type instead, for both reserves are edited in one section but have a tile each.
 */
const inSection = (itemType: Item) => (account: Account) => sectionOf(account) === itemType;
const inRole = (role: AccountType) => (account: Account) => account.accountType === role;

/** The guided tour finds its tiles by their places. */
const groups: {
  title: 'Assets' | 'Liabilities' | 'Equity';
  tone: string;
  side: TransactionType;
  tiles: Described[];
}[] = [
  {
    title: 'Assets',
    tone: 'green',
    side: TransactionType.Debit,
    tiles: [
      ['Bank', inSection(Item.Bank), (opening) => holderSection(opening, 'Bank')],
      ['Cash', inSection(Item.Cash), (opening) => holderSection(opening, 'Cash')],
      ['PettyCash', inSection(Item.PettyCash), (opening) => holderSection(opening, 'PettyCash')],
      ['Inventory', inSection(Item.Inventory), inventorySection],
      ['Debtors', inSection(Item.AccountReceivable), (opening) => contactSection(opening, 'Debtors')],
      ['NotesReceivable', inSection(Item.NotesReceivable), notesReceivableSection],
      ['ChecksInCollection', inSection(Item.ChecksInCollection), checksInCollectionSection],
      ['OtherAssets', inSection(Item.OtherAssets), (opening) => otherSection(opening, 'OtherAssets')],
    ],
  },
  {
    title: 'Liabilities',
    tone: 'red',
    side: TransactionType.Credit,
    tiles: [
      ['Creditors', inSection(Item.AccountsPayable), (opening) => contactSection(opening, 'Creditors')],
      ['NotesPayable', inSection(Item.NotesPayable), notesPayableSection],
      ['OtherLiabilities', inSection(Item.OtherLiabilities), (opening) => otherSection(opening, 'OtherLiabilities')],
    ],
  },
  {
    title: 'Equity',
    tone: 'blue',
    side: TransactionType.Credit,
    tiles: [
      ['Capital', inRole(AccountType.OpeningCapital), capitalSection],
      [
        'LegalReserve',
        inRole(AccountType.LegalReserve),
        (opening) => reservesSection(opening, 'LegalReserve', 'RetainedEarnings'),
      ],
      [
        'RetainedEarnings',
        inRole(AccountType.RetainedEarnings),
        (opening) => reservesSection(opening, 'RetainedEarnings', 'LegalReserve'),
      ],
      ['Other', inSection(Item.OtherEquityOther), (opening) => otherSection(opening, 'OtherEquityOther')],
    ],
  },
];

/** Assets, liabilities and equity: each with its sum and its tiles. */
export function equationOf({ business, document }: Opening) {
  return groups.map(({ title, tone, side, tiles }) => {
    // The side of the group decides the sign. Lines with 500 debit and 200 credit come to 300
    // among the assets, but to -300 in a group on the credit side.
    const balance = (counts: Counts) => {
      const lines = (document.transactions ?? []).filter(({ account }) => counts(account!));
      return CurrencyHelper.fixAmount(balanceOf(lines, side), business.currency);
    };
    // The sum is counted anew by main account type and not added up from the tiles, so a line that
    // no tile counts is still in it. The group's title is also the key of MainAccountType and
    // can't be renamed alone.
    return {
      title,
      tone,
      sum: balance(({ mainAccountType }) => mainAccountType === MainAccountType[title]),
      tiles: tiles.map(([title, counts, open]) => ({ title, amount: balance(counts), open })),
    };
  });
}

export type Group = ReturnType<typeof equationOf>[number];
