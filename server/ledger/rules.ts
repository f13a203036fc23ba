import { AccountType, DetailType, EntryType } from '../../common/enums';
import type { Account } from '../kinds/account';
import { rowFault, type RowKey } from '../http/refusal';

/** The kinds of record that a line may name as its sub-account, as a request and the refusals call them. */
export const detailKinds = [
  { detailType: DetailType.Bank, member: 'bank', code: 'Bank' },
  { detailType: DetailType.Cash, member: 'cash', code: 'Cash' },
  { detailType: DetailType.PettyCash, member: 'pettyCash', code: 'PettyCash' },
  { detailType: DetailType.Contact, member: 'contact', code: 'Contact' },
  { detailType: DetailType.Product, member: 'product', code: 'Product' },
] as const;

/** A line of a document that a person writes, its links looked up. */
export interface WrittenLine {
  account: Pick<Account, 'detailType' | 'entryType' | 'parentId'> | null;
  /** The kinds of sub-account that the line names. */
  details: DetailType[];
  currency: string;
  amount: number;
  currencyAmount: number;
  quantity: number;
}

/** The first fault of a line, as the client knows it; `currencies` are those that the line may be in. */
export function lineFault(line: WrittenLine, row: number, currencies: string[]): Message | null {
  const fault = (key: RowKey) => rowFault(key, row);
  const { account, details } = line;
  if (!account || !takesEntries(account)) return fault('Transaction--Invalid-Account');
  if (!currencies.includes(line.currency)) return fault('Transaction--Invalid-Currency');
  for (const { detailType, code } of detailKinds) {
    const isNamed = details.includes(detailType);
    if (isNamed && account.detailType !== detailType) return fault(`Transaction--${code}-Not-Allowed`);
    if (!isNamed && account.detailType === detailType) return fault(`Transaction--${code}-Required`);
  }
  // This is written so that what is no number fails as well.
  if (!(line.currencyAmount > 0)) return fault('Transaction--CurrencyAmount-Must-Be-Greater-Than-0');
  if (!(line.amount > 0)) return fault('Transaction--Amount-Must-Be-Greater-Than-0');
  if (!(line.quantity >= 0)) return fault('Transaction--Quantity-Must-Be-Greater-Than-0');
  return null;
}

/** What speaks against a line that a record books: the account is unknown, lacks its detail or takes none. */
export function detailFault(detailType: DetailType | undefined, detailId: number, row: number): Message | null {
  const fault = (key: RowKey) => rowFault(key, row);
  const asked = detailKinds.find((kind) => kind.detailType === detailType);
  if (asked) return detailId > 0 ? null : fault(`Transaction--${asked.code}-Required`);
  return detailType === undefined || detailId > 0 ? fault('Transaction--Invalid-Account') : null;
}

type Placed = Pick<Account, 'id' | 'parentId' | 'accountType' | 'detailType' | 'entryType'>;

/** Whether lines may stand on an account: they do not on a heading or a main group. */
const takesEntries = ({ entryType, parentId }: Pick<Account, 'entryType' | 'parentId'>) =>
  entryType !== EntryType.None && parentId !== 0;

/** What speaks against an account that is about to be saved; `above` are the ids from its new parent to the top. */
export function accountFault(
  old: Placed | null,
  account: Pick<Account, 'parentId' | 'detailType'> & Partial<Account>,
  above: number[],
  isUsed: boolean,
): Message | null {
  const wasAtTop = old?.parentId === 0;
  if ((account.parentId === 0) !== wasAtTop) return 'Account-Is-Top-Level';
  if (!old) return null;
  if (above.includes(old.id)) return 'Account-Below-Itself';
  const isFixed = isUsed || old.accountType !== AccountType.General;
  const becomesHeading = account.entryType === EntryType.None && takesEntries(old);
  return isFixed && (old.detailType !== account.detailType || becomesHeading) ? 'Account-Kind-Is-Fixed' : null;
}

/** What speaks against taking an account out of the chart. */
export function accountRemovalFault({ parentId, accountType }: Omit<Placed, 'id'>): Message | null {
  if (parentId === 0) return 'Account-Is-Top-Level';
  return accountType === AccountType.General ? null : 'Account-Is-System';
}

/** What speaks against merging an account into another; `above` are the ids from that other one to the top. */
export function accountMergeFault(account: Placed, into: Placed, above: number[], isUsed: boolean): Message | null {
  if (account.id === into.id) return 'Account-Merge-Into-Itself';
  if (above.includes(account.id)) return 'Account-Below-Itself';
  const kind = ({ detailType }: Placed) => (detailType === DetailType.Account ? DetailType.Nothing : detailType);
  const fault = accountRemovalFault(account) ?? (kind(account) === kind(into) ? null : 'Account-Kinds-Differ');
  return fault ?? (isUsed && !takesEntries(into) ? 'Account-Takes-No-Entries' : null);
}
