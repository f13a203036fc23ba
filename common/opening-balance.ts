import { AccountType, MainAccountType } from './enums';

/** The sections of an opening balance. A save replaces one of them. */
export enum OpeningBalanceItemType {
  Bank = 1,
  Cash,
  PettyCash,
  Inventory,
  AccountReceivable,
  NotesReceivable,
  ChecksInCollection,
  OtherAssets,
  AccountsPayable,
  NotesPayable,
  OtherLiabilities,
  /** The section of the legal reserve and the retained earnings. */
  OtherEquity,
  OtherEquityOther,
}

const Section = OpeningBalanceItemType;

const byRole: Partial<Record<AccountType, OpeningBalanceItemType>> = {
  [AccountType.Bank]: Section.Bank,
  [AccountType.Cash]: Section.Cash,
  [AccountType.PettyCash]: Section.PettyCash,
  [AccountType.Inventory]: Section.Inventory,
  [AccountType.AccountsReceivable]: Section.AccountReceivable,
  [AccountType.NotesReceivable]: Section.NotesReceivable,
  [AccountType.ChecksInCollection]: Section.ChecksInCollection,
  [AccountType.AccountsPayable]: Section.AccountsPayable,
  [AccountType.NotesPayable]: Section.NotesPayable,
  [AccountType.LegalReserve]: Section.OtherEquity,
  [AccountType.RetainedEarnings]: Section.OtherEquity,
};

const byGroup: Partial<Record<MainAccountType, OpeningBalanceItemType>> = {
  [MainAccountType.Assets]: Section.OtherAssets,
  [MainAccountType.Liabilities]: Section.OtherLiabilities,
  [MainAccountType.Equity]: Section.OtherEquityOther,
};

/** The section that holds an account's lines. The capital is in none: it is what the others leave. */
export function sectionOf(account: { accountType: AccountType; mainAccountType: MainAccountType }) {
  if (account.accountType === AccountType.OpeningCapital) return null;
  return byRole[account.accountType] ?? byGroup[account.mainAccountType] ?? null;
}

/** The accounts that can take the share holders' parts of a year's result. Any other account is named by its id. */
export enum DivisionAccount {
  ProfitAndLoss = -1,
  /** What the business owes each share holder; for a loss, what he or she owes. */
  OwnBalance = -2,
}
