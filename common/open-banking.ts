import { Permission } from './permission';

export const billTypes = ['abfa', 'tavanir', 'gas', 'phone', 'mobile', 'rahvar'] as const;
export type BillType = (typeof billTypes)[number];

/** What each type of bill is called, and the number by which it is looked up. */
export const billTitles: Record<BillType, { title: MessageKey; label: MessageKey }> = {
  abfa: { title: 'Water-Bill', label: 'Bill-Id' },
  tavanir: { title: 'Electricity-Bill', label: 'Bill-Id' },
  gas: { title: 'Gas-Bill', label: 'Bill-Subscription' },
  phone: { title: 'Phone-Bill', label: 'Phone' },
  mobile: { title: 'Mobile-Bill', label: 'Mobile' },
  rahvar: { title: 'Driving-Bill', label: 'Barcode' },
};

/** A member with one of these rights may connect and disconnect the bank. */
export const connectionRights = [
  Permission.Banking_Statement,
  Permission.Banking_IBan,
  Permission.Banking_Transfer,
  Permission.Banking_Paya,
  Permission.Banking_Satna,
  Permission.Banking_Bill_Pay,
];

/** The paid inquiries by their calls, with what each asks for. An inquiry's id is its place here, from 1. */
export const inquiryFields = {
  nationalIdentity: ['nationalCode', 'birthDate'],
  legalIdentity: ['nationalId'],
  postalCode: ['postalCode'],
  checkMobileAndNationalCode: ['nationalCode', 'mobile'],
  checkCardAndNationalCode: ['nationalCode', 'birthDate', 'cardNumber'],
  checkIbanAndNationalCode: ['nationalCode', 'birthDate', 'iban'],
  iban: ['iban'],
  card: ['cardNumber'],
  cardToIban: ['cardNumber'],
  cardToAccount: ['cardNumber'],
  accountToIBAN: ['account', 'bank'],
} as const;

export type InquiryName = keyof typeof inquiryFields;
export type InquiryField = (typeof inquiryFields)[InquiryName][number];
export const inquiryNames = Object.keys(inquiryFields) as InquiryName[];

/** The right to an inquiry: the first six are about people and places, the others about bank accounts. */
export const inquiryRight = (name: InquiryName) =>
  inquiryNames.indexOf(name) < 6 ? Permission.Inquiry_Identity : Permission.Inquiry_Bank;
