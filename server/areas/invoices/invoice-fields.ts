/*
 * Works out the values that a designed template can show for an invoice: those of the whole, those
 * of each row and those of its payments. The registration at the end loads the invoice, asks for
 * the print right of its type and then builds the groups. Plain values are computed at once,
 * whereas functions and the payment getter put their work off until they are called. Fields of the
 * contact and the product are merged into the invoice's own.
 */
import { percentFor } from '../../../common/invoice-arithmetic';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyName } from '../../../common/localization/currency-name';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { amountInWords } from '../../../common/localization/words';
import { round, sum } from '../../../common/money';
import { PrintFormType } from '../../../common/print/form-type';
import { inSubUnit } from '../../../common/quantities';
import type { YearContext } from '../../http/calls';
import { authorOf, defineTemplateSource, type GroupFields } from '../../print/designed/fields';
import { referenceValue } from '../../print/values';
import { translatorOf } from '../../print/printing';
import { historyOf } from '../../store/action-log';
import { contactFields } from '../masterdata/contact-fields';
import { productFields } from '../products/product-fields';
import { receiptsOfInvoice } from '../treasury/receipt';
import { paymentFields } from '../treasury/treasury-fields';
import { type Invoice, invoice, type InvoiceLine, paidOf } from './invoice';

/** The fields of an invoice in a designed form, with those of its contact. */
export function invoiceFields(context: YearContext, row: Invoice) {
  const { id, currency } = row;
  const t = translatorOf(context);
  const precision = currencyPrecision(currency);
  // Parts are added at the currency's precision, and a negative part is taken off: a total of
  // 3,300 and a tax of -55 give 3,245 before tax.
  const money = (...parts: number[]) => ({ amount: sum(parts, precision), currency });
  // I_Quantity adds the rows' quantities whatever their units, so 6 pieces and 2.5 of a service
  // show 8.5. I_Other counts deductions as negative, so it can fall below zero.
  const own: GroupFields<'invoice'> = {
    I_Number: { code: row.number },
    I_Reference: referenceValue(row.reference),
    I_DateTime: { date: row.dateTime },
    I_DueDate: { date: row.dueDate },
    I_ContactTitle: row.contactTitle,
    I_Project: row.project?.title,
    I_Salesman: row.salesman?.name,
    I_SalesmanNote: row.salesman?.note,
    I_Currency: currencyName(t, currency),
    I_Note: row.note,
    I_Amount: money(row.amount),
    I_DiscountPercent: { number: round(percentFor(row.discount, row.amount, precision), 2) },
    I_Discount: money(row.discount),
    I_Tax: money(row.tax),
    I_Freight: money(row.freight),
    I_TotalAmount: money(row.totalAmount),
    I_PaidAmount: money(paidOf(row), row.paidSince),
    I_Remaining: money(row.toPay),
    // As a function, the wording is worked out when the field is called for and not for each
    // print.
    I_TotalAmountString: () => amountInWords(t, row.totalAmount, currency),
    I_Quantity: { number: row.items.reduce((all, { quantity }) => all + quantity, 0) },
    I_User: () => authorOf(context, invoice.name, id),
    I_Other: money(...row.others.map(({ amount, add }) => (add ? amount : -amount))),
    I_TotalAmountBeforeTax: money(row.totalAmount, -row.tax),
    I_InvoiceDate: { date: row.dateTime },
    // An invoice's date has no time of day: this is when it was written.
    I_InvoiceTime: () => ({ date: historyOf(context.db, id).at(-1)?.dateTime, format: 'shortTime' }),
    I_InvoiceTaxId: { code: row.taxId },
    I_Id: { code: id },
    I_InvoiceTaxDate: { date: row.taxDate },
  };
  // The contact's fields come last, so one with the same name would replace the invoice's own.
  return { ...own, ...contactFields(context, row.contact, row) };
}

function lineFields(context: YearContext, { currency, invoiceType }: Invoice, line: InvoiceLine) {
  const product = line.product!;
  // '10%' gives 10, while a discount typed as an amount gives undefined. Ten percent of 14 rounds
  // to 1 in a currency without decimals, and 1 of 14 alone would read as 7.14 percent; the typed
  // figure is therefore passed along as the likely one.
  const typedDiscount = line.discountFormula.endsWith('%') ? parseFloat(line.discountFormula) : undefined;
  const usualTax = invoiceKinds[invoiceType].withCustomer ? product.salesTax : product.purchaseTax;
  const precision = currencyPrecision(currency);
  // Small amounts are rounded so much that another percent would come out of them.
  const percent = (part: number, whole: number, likely?: number) => ({
    number: round(percentFor(part, whole, precision, likely), 2),
  });
  const money = (amount: number) => ({ amount, currency });
  // Tax is measured against the amount after discount: 600 less 50 leaves 550, of which a tax of
  // 55 is 10 percent. The discounted unit price divides the same 550 by the quantity, and a
  // quantity of zero keeps the plain price instead of dividing by it.
  const net = line.amount - line.discount;
  const own: GroupFields<'invoiceItems'> = {
    II_Product: product.name,
    // Without a description the product's name stands there, unless the line names it already.
    II_Description: (shows) => line.description || (['II_Product', 'P_Name'].some(shows) ? '' : product.name),
    II_Quantity: { number: line.quantity },
    II_QuantityMain: { number: line.mainQuantity },
    II_QuantitySub: { number: inSubUnit(product, line.mainQuantity, line) },
    II_Unit: line.unit,
    II_UnitPrice: money(line.unitPrice),
    // Bars show the figure as it is.
    II_UnitPriceDiscount: money(line.quantity ? round(net / line.quantity, precision) : line.unitPrice),
    II_Amount: money(line.amount),
    II_Discount: money(line.discount),
    II_DiscountPercent: percent(line.discount, line.amount, typedDiscount),
    II_Tax: money(line.tax),
    II_TaxPercent: percent(line.tax, net, usualTax),
    II_TotalAmount: money(line.totalAmount),
    II_TotalAmountBeforeTax: money(net),
    II_SerialNumber: line.serialNumbers.join(', '),
  };
  return { ...own, ...productFields(context, product) };
}

// Which right is needed depends on the type, so the invoice has to be read before the right can be
// checked; both come before any field is built.
defineTemplateSource(PrintFormType.Invoice, invoice.name, (context, id, need) => {
  const row = invoice.get(context, id);
  need(invoiceKinds[row.invoiceType].rights.print);
  return {
    fields: invoiceFields(context, row),
    lines: {
      'Invoice-Detail': row.items.map((line) => lineFields(context, row, line)),
      // Read only for a template that lists them: it takes as long as the invoice itself.
      get 'Payment-Detail'() {
        // One receipt may hold several payments, so their rows are joined into a single list.
        return receiptsOfInvoice(context, row).flatMap(paymentFields);
      },
    },
  };
});
