import { TaxInvoicePattern, TaxInvoiceSubject, TaxInvoiceType } from '../../common/tax-invoice';
import type { BusinessInfo } from '../store/book';

/** Stands in for the tax office, which knows of a taxpayer what the business itself has told. */
export function taxpayerOf(business: BusinessInfo) {
  return {
    companyNameField: business.legalName || business.name,
    moadyName: business.legalName || business.name,
    oldEconomicNoField: business.economicCode,
    newEconomicNoField: business.economicCode,
    nationalCodeField: business.nationalCode,
    registrationNoField: business.registrationNumber,
    postalCodeField: business.postalCode,
    telNoField: business.phone,
    faxNoField: business.fax,
    address: business.address,
  };
}

export type Taxpayer = { economicCode: string; nationalCode: string };

/** What the tax office is told of a line. One without a product, 0, stands for freight and the like. */
export interface DeclaredLine {
  product: number;
  unit: string;
  quantity: number;
  amount: number;
  discount: number;
  tax: number;
}

/** What the tax office is told of an invoice. */
export interface Declaration {
  declaredLines: DeclaredLine[];
  /** The money in which the lines are counted. */
  currency: string;
  memoryId: string;
  seller: Taxpayer;
  buyer: Taxpayer;
  /** The date as on the wire. */
  date: string;
  serial: number;
  type: TaxInvoiceType;
  pattern: TaxInvoicePattern;
  subject: TaxInvoiceSubject;
  referenceInvoiceTaxId: string;
  crn: string;
  terminalNumber: string;
  trackingNumber: string;
}

const isKnown = ({ economicCode, nationalCode }: Taxpayer) => !!(economicCode || nationalCode);
const found = (faults: Partial<Record<MessageKey, boolean>>) =>
  (Object.keys(faults) as MessageKey[]).filter((key) => faults[key]);

/** The reasons for which the tax office doesn't even take a declaration. */
export function formalFaults(told: Declaration): MessageKey[] {
  return found({
    'Tax-Fault-Memory': !told.memoryId,
    'Tax-Fault-Seller': !isKnown(told.seller),
    'Tax-Fault-Buyer': told.type === TaxInvoiceType.Identified && !isKnown(told.buyer),
    'Tax-Fault-Payment': told.type === TaxInvoiceType.CardPayment && !(told.terminalNumber && told.trackingNumber),
    'Tax-Fault-Contract': told.pattern === TaxInvoicePattern.Contracting && !told.crn,
    'Tax-Fault-Reference': told.subject !== TaxInvoiceSubject.Main && !told.referenceInvoiceTaxId,
  });
}

/**
 * The tax office's verdict on a declaration that it took, given whether it has accepted that serial or that invoice
 * before.
 */
export function verdictOn(told: Declaration, accepted: { serial: boolean; invoice: boolean }) {
  const repeats = found({
    'Tax-Fault-Serial': accepted.serial,
    'Tax-Fault-Duplicate': accepted.invoice && told.subject === TaxInvoiceSubject.Main,
  });
  return { taxId: taxIdOf(told), faults: [...formalFaults(told), ...repeats] };
}

/** The invoice's tax id: the memory's id, the day and the serial in hexadecimal digits, and a check digit. */
function taxIdOf({ memoryId, date, serial }: Declaration): string {
  const day = Math.abs(Date.parse(date.slice(0, 10)) / 86_400_000) % 16 ** 5;
  const hex = (value: number, width: number) => value.toString(16).padStart(width, '0');
  return `${memoryId.padEnd(6, '0').slice(0, 6)}${hex(day, 5)}${hex(serial, 10)}${(day + serial) % 10}`.toUpperCase();
}
