import { code, day, filledIn, flag, list, number, picture, text } from './fields';

/** A contact's bank account. */
export const accountFields = {
  bank: text(100),
  accountNumber: text(50),
  cardNumber: text(50),
  iban: text(50, { label: 'IBAN' }),
  bankId: text(50, { own: true }),
};

/** Customers, vendors, employees, share holders: everybody with whom the business deals. In the order of exported lists. */
export const contactRecord = {
  code: code(6, { grid: 100, paper: 12 }),
  category: filledIn({ label: 'Category', required: true, paper: 25 }),
  /** The name to show. */
  displayName: text(100, { label: 'Display-Name', required: true, paper: 30 }),
  title: text(50, { label: 'Title' }),
  firstName: text(50, { label: 'FirstName' }),
  lastName: text(50, { label: 'LastName' }),
  /** Filled for a legal person. */
  company: text(100, { label: 'Company', grid: 100, paper: 20 }),
  isCustomer: flag(false, { label: 'Customer' }),
  isVendor: flag(false, { label: 'Vendor' }),
  isShareHolder: flag(false, { label: 'Share-Holder', unlisted: true }),
  isEmployee: flag(false, { label: 'Employee' }),
  country: text(100, { label: 'Country', grid: 100, paper: 13 }),
  /** The id of a province; one abroad stands by its name. */
  state: text(100, { label: 'State', grid: 100, paper: 13 }),
  city: text(100, { label: 'City', grid: 100, paper: 14 }),
  address: text(1000, { label: 'Address' }),
  postalCode: text(50, { label: 'Postal-Code', typed: 'code', box: 'address' }),
  mobile: text(50, { label: 'Mobile', typed: 'tel', grid: 115, paper: 20 }),
  phone: text(50, { label: 'Phone', typed: 'tel', grid: 115, paper: 20 }),
  /** Further phone numbers joined by commas; an entry may be empty. */
  phoneList: text(200, { label: 'Phone', unlisted: true }),
  fax: text(50, { label: 'Fax', typed: 'tel' }),
  email: text(100, { label: 'Email', typed: 'email', box: 'phones', grid: 170, paper: 30 }),
  website: text(200, { label: 'Website', typed: 'url', box: 'phones' }),
  nationalCode: text(50, { label: 'National-Code', typed: 'code', grid: 100, paper: 20 }),
  economicCode: text(50, { label: 'Economic-Code', typed: 'code', box: 'general', grid: 100, paper: 20 }),
  registrationNumber: text(50, { label: 'Registration-Number', typed: 'code', box: 'general', grid: 100, paper: 20 }),
  branchCode: text(50, { label: 'Branch-Code', typed: 'code', box: 'general', unlisted: true }),
  /** How much the contact may owe. */
  contactCredit: number(0, { label: 'Financial-Credit', range: [0, 1e15] }),
  /** The title of the price list that holds for the contact. */
  priceList: text(100, { label: 'Price-List', unlisted: true }),
  /** The tax office's kind of buyer, 5 to 8. */
  taxType: number(5, { label: 'Tax-Type', range: [5, 8], unlisted: true }),
  birthDate: day({ label: 'BirthDate', grid: 100 }),
  weddingDate: day({ label: 'WeddingDate', unlisted: true }),
  membershipDate: day({ label: 'MembershipDate', grid: 100 }),
  note: text(4000, { label: 'Note' }),
  active: flag(true, { label: 'Active', grid: 80, paper: 10 }),
  bankAccounts: list(accountFields, 3),
  imageKey: picture(),
};
