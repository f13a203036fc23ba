import { bareNumber, bankIdOf, ibanOf, iranianBanks, readIban } from '../../common/banks';
import { bank } from '../kinds/bank';
import { contact } from '../kinds/contact';
import type { ReadScope } from '../records/fields';
import { bankOfCard } from './numbers';

export interface Party {
  name: string;
  firstName: string;
  lastName: string;
  nationalCode: string;
  /** The date as on the wire. */
  birthDate: string | null;
  mobile: string;
  registrationNumber: string;
  economicCode: string;
  city: string;
  address: string;
}

export interface AccountEntry {
  bankCode: string;
  accountNumber: string;
  iban: string;
  /** The account's owner; null when nobody knows. */
  owner: Party | null;
}

/**
 * The registries of people, companies, addresses and bank accounts. They take bare numbers, and answer null for an
 * unknown one.
 */
export interface Registries {
  party(scope: ReadScope, nationalCode: string): Party | null;
  resident(scope: ReadScope, postalCode: string): Party | null;
  accountOfCard(scope: ReadScope, card: string): AccountEntry | null;
  account(scope: ReadScope, bankCode: string, accountNumber: string): AccountEntry | null;
}

type Written = Record<'bank' | 'accountNumber' | 'cardNumber' | 'iban', string> & { owner: Party };

/**
 * Stands in for the registries, and knows what the business has written down of itself and of the contacts that the
 * asking member may see. Any other account at a known bank exists too, with its numbers worked out and no owner.
 */
export class RegistriesStandIn implements Registries {
  party(scope: ReadScope, nationalCode: string): Party | null {
    return this.find(scope, 'nationalCode', nationalCode);
  }

  resident(scope: ReadScope, postalCode: string): Party | null {
    return this.find(scope, 'postalCode', postalCode);
  }

  accountOfCard(scope: ReadScope, card: string): AccountEntry | null {
    const written = writtenAccounts(scope).find(({ cardNumber }) => bareNumber(cardNumber) === card);
    const own = written && numbersOf(written);
    const bankCode = bankOfCard(card)?.code ?? own?.bankCode ?? '';
    return entry(bankCode, own?.accountNumber || card.slice(6, 15), written);
  }

  account(scope: ReadScope, bankCode: string, accountNumber: string): AccountEntry | null {
    const written = writtenAccounts(scope).find((one) => {
      const numbers = numbersOf(one);
      return numbers.bankCode === bankCode && !!numbers.accountNumber && same(numbers.accountNumber, accountNumber);
    });
    return entry(bankCode, accountNumber, written);
  }

  private find(scope: ReadScope, field: 'nationalCode' | 'postalCode', value: string): Party | null {
    const [found] = contact.page(scope, { filter: [field, '=', value], take: 1 }).data;
    if (found) return partyOf(found);
    return scope.business[field] === value ? ownParty(scope) : null;
  }
}

const same = (one: string, other: string) => BigInt(one) === BigInt(other);

function entry(bankCode: string, accountNumber: string, written?: Written): AccountEntry | null {
  if (!iranianBanks.some(({ code }) => code === bankCode)) return null;
  return { bankCode, accountNumber, iban: ibanOf(bankCode, accountNumber), owner: written?.owner ?? null };
}

/** The numbers of an account. Its IBAN holds over what is written beside it. */
function numbersOf({ bank, accountNumber, iban }: Written) {
  const digits = bareNumber(accountNumber).replace(/\D/g, '').slice(-19);
  return readIban(iban) ?? { bankCode: bankIdOf(bank, ''), accountNumber: digits };
}

function partyOf(row: ReturnType<typeof contact.get>): Party {
  return { ...row, name: row.company || row.displayName, mobile: bareNumber(row.mobile) };
}

function ownParty({ business }: ReadScope): Party {
  const name = business.legalName || business.name;
  return { ...business, name, firstName: '', lastName: '', birthDate: null, mobile: '' };
}

function writtenAccounts(scope: ReadScope): Written[] {
  const ids = scope.db.all<{ id: number }>(`SELECT id FROM contact WHERE bankAccounts <> '[]'`).map(({ id }) => id);
  const contacts = [...contact.rows(scope, [...contact.seen(scope, ids)]).values()];
  return [
    ...bank.all(scope).map((own) => ({ ...own, bank: own.name, owner: ownParty(scope) })),
    ...contacts.flatMap((row) => row.bankAccounts.map((account) => ({ ...account, owner: partyOf(row) }))),
  ];
}
