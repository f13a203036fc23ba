import { ContactType } from '@common/enums';
import { provinceName } from '@common/provinces';
import { BankAccountInfo } from './bank-account-info';
import { Category } from './category';
import { fill, type Json } from './model';

const filled = (texts: string[]) => texts.filter((text) => text);

/** A customer, vendor, employee or share holder. */
export class Contact {
  id = 0;
  code = '';
  /** Filled for a legal person. */
  company = '';
  title = '';
  firstName = '';
  lastName = '';
  /** The name to show, kept by the server. */
  displayName = '';
  nationalCode = '';
  economicCode = '';
  registrationNumber = '';
  address = '';
  country = '';
  state = '';
  city = '';
  postalCode = '';
  phone = '';
  mobile = '';
  fax = '';
  email = '';
  website = '';
  note = '';
  /** How much the contact may owe. */
  contactCredit = 0;
  isCustomer = false;
  isVendor = false;
  isEmployee = false;
  isShareHolder = false;
  debit = 0;
  credit = 0;
  /** Above zero when the contact owes. */
  balance = 0;
  imageKey = '';
  active = false;
  category: Category | null = null;
  /** The tax office's kind of buyer, 5 to 8. */
  taxType = 5;
  bankAccounts: BankAccountInfo[] = [];
  /** Title of the price list that holds for the contact. */
  priceList = '';
  branchCode = '';
  /** Further phone numbers joined by commas; an entry may be empty. */
  phoneList = '';
  birthDate: Date | null = null;
  weddingDate: Date | null = null;
  membershipDate: Date | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['birthDate', 'weddingDate', 'membershipDate'],
      links: { category: Category },
      lists: { bankAccounts: BankAccountInfo },
    });
    this.bankAccounts ??= [];
  }

  toIdObject() {
    return { id: this.id };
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

  /** A message key. */
  get balanceTitle(): string {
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

  setPhone(index: number, value: string): void {
    const phones = this.phoneList.split(',');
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
