/*
 * Holds a contact's master data and balance, and derives the texts that screens show from them.
 * The constructor fills the fields from JSON; the getters compute from the current fields at each
 * call, so they follow later edits. Several phone numbers share one comma-separated text, which
 * getPhone and setPhone address by position.
 */
import { ContactType } from '@common/enums';
import { provinceName } from '@common/provinces';
import { contactRecord } from '@common/records/contact';
import { BankAccountInfo } from './bank-account-info';
import { Category } from './category';
import { fill, type Json, masterData } from './model';

/**
 * Drops empty texts, so that joining the rest leaves no stray separators.
 */
const filled = (texts: string[]) => texts.filter((text) => text);

/** A customer, vendor, employee or share holder. */
export class Contact extends masterData(contactRecord) {
  contactCredit = 0;
  isCustomer = false;
  isVendor = false;
  isEmployee = false;
  isShareHolder = false;
  debit = 0;
  credit = 0;
  /** The balance is above zero when the contact owes. */
  balance = 0;
  /** Whether the balance is counted at the rates of the day, and the books hold another one. */
  isAtRates = false;
  imageKey = '';
  active = false;
  category: Category | null = null;
  taxType = 5;
  bankAccounts: BankAccountInfo[] = [];
  birthDate: Date | null = null;
  weddingDate: Date | null = null;
  membershipDate: Date | null = null;

  constructor(json?: Json) {
    super();
    // Must run here and not in the base constructor: this class's field defaults are set after
    // super() and would overwrite the values.
    fill(this, json, {
      dates: ['birthDate', 'weddingDate', 'membershipDate'],
      links: { category: Category },
      lists: { bankAccounts: BankAccountInfo },
    });
    this.bankAccounts ??= [];
  }

  getDisplayName(): string {
    return `${this.code} - ${this.displayName}`;
  }

  get fullName(): string {
    return this.getDisplayName();
  }

  getCityStateCountry(): string {
    return filled([this.city, provinceName(this.state), this.country]).join(' - ');
  }

  /** The word for the balance's side, as a message key. */
  get balanceTitle(): string {
    // A balance of -50 gives 'Credit-Short', while absoluteBalance gives 50.
    return this.balance === 0 ? '' : this.balance > 0 ? 'Debit-Short' : 'Credit-Short';
  }

  get absoluteBalance(): number {
    return Math.abs(this.balance);
  }

  get contactType(): ContactType {
    return this.company ? ContactType.LegalPerson : ContactType.NaturalPerson;
  }

  get realPersonName(): string {
    return filled([this.title, this.firstName, this.lastName]).join(' ');
  }

  getPhone(index: number): string {
    return this.phoneList.split(',')[index] ?? '';
  }

  /**
   * The value must hold no comma, or the later numbers shift.
   */
  setPhone(index: number, value: string): void {
    const phones = this.phoneList.split(',');
    // Pads up to the index: setting index 2 on an empty list gives ",,value".
    while (phones.length < index) phones.push('');
    phones[index] = value;
    this.phoneList = phones.join(',');
  }

  getPhones(): string {
    return filled([...this.phoneList.split(','), this.phone]).join(' - ');
  }

  get hasAddress(): boolean {
    return !!(this.country || this.state || this.city || this.address || this.postalCode);
  }

  get hasPhone(): boolean {
    return !!(this.phone || this.phoneList || this.fax || this.mobile);
  }
}
