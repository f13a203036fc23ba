import { bareNumber } from '@common/banks';
import type { Bank } from '@core/models/bank';
import type { Contact } from '@core/models/contact';
import type { BankAccountInfo } from '@core/models/bank-account-info';
import type { Invoice } from '@core/models/invoice';

/** The numbers of an account and its holder without the blanks with which people keep them. */
const numbers = ({ accountNumber, iban, phone }: Record<'accountNumber' | 'iban' | 'phone', string>) => ({
  accountNumber: bareNumber(accountNumber),
  iban: bareNumber(iban),
  phone: bareNumber(phone),
});

/** The receiver of a transfer. A pick fills the texts, which can be changed afterwards; they are what is sent. */
export class Destination {
  contact: Contact | null = null;
  /** The chosen account of a contact; the next member is the invoice that is paid to him or her. */
  account: BankAccountInfo | null = null;
  invoice: Invoice | null = null;
  /** The chosen account, where it is one of the business's own. */
  bank: Bank | null = null;
  accountNumber = '';
  iban = '';
  name = '';
  firstName = '';
  lastName = '';
  phone = '';

  static ofContact(contact: Contact, account: BankAccountInfo): Destination {
    const { displayName: name, firstName, lastName } = contact;
    const texts = { name, firstName, lastName, ...numbers({ ...account, phone: contact.mobile || contact.phone }) };
    return Object.assign(new Destination(), { contact, account, ...texts });
  }

  static ofBank(bank: Bank, phone: string): Destination {
    return Object.assign(new Destination(), { bank, ...numbers({ ...bank, phone }) });
  }

  /**
   * The receiver as the confirmation names it. It leaves the picked account's number out: the one that is sent may be
   * another.
   */
  get receiver(): string {
    if (this.contact) return this.contact.getDisplayName();
    if (this.bank) return `${this.bank.code} - ${this.bank.name}`;
    return this.name || `${this.firstName} ${this.lastName}`.trim();
  }
}
