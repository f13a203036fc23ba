import { InvoiceType } from '../enums';
import { round } from '../money';
import { tradeSides } from './contact-card';

/* What the reports of sales, purchases and tax derive from the lines of invoices: on the screen and in prints alike. */

/** How far an invoice has come; the message keys stand in this order. */
export const invoiceStates: Message[] = ['Draft', 'Approved', 'Received', 'Returned'];

/** A line's amounts are in the business's currency and have no sign. */
export interface ReportLine {
  invoice: { id: number; number: string; contactTitle: string };
  invoiceType: InvoiceType;
  contact: { id: number; code: string; displayName: string };
  product: object | null;
  quantity: number;
  amount: number;
  discount: number;
  tax: number;
  totalAmount: number;
}

/** The invoices of one type that a contact has, summed. */
export interface ContactInvoices {
  contact: { id: number; code: string; displayName: string };
  count: number;
  amount: number;
  discount: number;
  tax: number;
  /** Freight, additions and deductions. */
  others: number;
  totalAmount: number;
  paidAmount: number;
  /** What instalment agreements have taken on. */
  byInstallments: number;
  /** What returned goods take off the rest. */
  returned: number;
  remaining: number;
}

const isReturn = ({ invoiceType }: ReportLine) => tradeSides[invoiceType]?.[1] === -1;

/** Returns count against their own side. */
export function netFigures(line: ReportLine) {
  const signed = (value: number) => round(isReturn(line) ? -value : value, 4);
  const [name, title] = [line.contact.displayName, line.invoice.contactTitle];
  return {
    isReturn: isReturn(line),
    netQuantity: signed(line.quantity),
    netDiscount: signed(line.discount),
    netAmount: signed(line.amount - line.discount),
    netTax: signed(line.tax),
    netTotalAmount: signed(line.totalAmount),
    contactName: !title || title === name ? name : `${name} (${title})`,
  };
}

export interface TaxLine extends ReportLine {
  contact: ReportLine['contact'] & { nationalCode: string; registrationNumber: string };
}

/** The switches of the tax report. */
export interface TaxChoice {
  /** 0 sales, 1 purchases, anything else both; each with its returns. */
  invoiceType: number;
  /** 1 contacts with a national or registration number, 2 those without. */
  contactType: number;
  /** 1 lines with tax, 2 those without. */
  taxType: number;
  /** 1 a row for each invoice, 2 for each contact and its returns. */
  aggregation: number;
}

export function passesTaxChoice({ contact, tax }: TaxLine, choice: Pick<TaxChoice, 'contactType' | 'taxType'>) {
  const fits = (chosen: number, holds: boolean) => chosen !== (holds ? 2 : 1);
  return (
    fits(choice.contactType, !!(contact.nationalCode || contact.registrationNumber)) && fits(choice.taxType, tax !== 0)
  );
}

export const isSale = ({ invoiceType }: ReportLine) => tradeSides[invoiceType]?.[0] === 'sell';

/** The lines that the switches keep, or their groups. The net figures of a group are still to be worked out. */
export function taxRows<L extends TaxLine>(all: L[], choice: TaxChoice): L[] {
  const { invoiceType, aggregation } = choice;
  const lines = all.filter((line) => passesTaxChoice(line, choice) && invoiceType !== (isSale(line) ? 1 : 0));
  if (!aggregation) return lines;

  const byInvoice = aggregation === 1;
  const groups = new Map<number, L>();
  for (const line of lines) {
    const key = byInvoice ? line.invoice.id : line.contact.id * (isReturn(line) ? -1 : 1);
    const group = groups.get(key);
    if (!group) groups.set(key, { ...line, product: null });
    else
      for (const figure of ['amount', 'discount', 'tax', 'totalAmount'] as const) {
        (group as TaxLine)[figure] = round(group[figure] + line[figure], 4);
      }
  }
  // Numbers are texts here: 99 comes before 100 by its length.
  const textOf = (row: L) => (byInvoice ? row.invoice.number : row.contact.code);
  return [...groups.values()].sort((a, b) => {
    const [x, y] = [textOf(a), textOf(b)];
    return x.length - y.length || Number(x > y) - Number(x < y) || (byInvoice ? a.invoice.id - b.invoice.id : 0);
  });
}

/** The types of invoice that have another party. */
export const tradeTypes = [InvoiceType.Sales, InvoiceType.Bill, InvoiceType.SalesReturn, InvoiceType.PurchaseReturn];
