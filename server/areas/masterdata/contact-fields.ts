import { currencyName } from '../../../common/localization/currency-name';
import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { provinceName } from '../../../common/provinces';
import type { YearContext } from '../../http/calls';
import { contact } from '../../kinds/contact';
import { toldAfter, toldBalance } from '../../ledger/owed';
import { formValues } from '../../print/described';
import { defineTemplateSource, type Fields, type GroupFields } from '../../print/designed/fields';
import { translatorOf } from '../../print/printing';
import type { Value } from '../../print/values';
import type { Row } from '../../records/fields';

/** The record on whose paper a contact stands. */
interface Printed {
  id: number;
  document?: { id: number } | null;
  currency?: string;
}

/** An amount of the contact's account. It names its currency where the paper's own amounts are in another. */
function accountAmount(context: YearContext, amount: number, printed?: Printed): string {
  const t = translatorOf(context);
  const { currency } = context.business;
  const isOther = (printed?.currency || currency) !== currency;
  return t.formatCurrency(amount, { currency }) + (isOther ? ` ${currencyName(t, currency)}` : '');
}

/** Without a sign, and with its side. */
function balanceOf(context: YearContext, balance: number | null, printed?: Printed): Value {
  if (balance === null) return '';
  const side = balance ? ` ${translatorOf(context).translate(balance > 0 ? 'Debit-Short' : 'Credit-Short')}` : '';
  return { code: accountAmount(context, Math.abs(balance), printed) + side };
}

/**
 * What a contact owed before a record was booked. The receipts and payments of an invoice don't count either, for its paper
 * says beside the balance what is paid. A record without a document, such as a draft, stands after all others.
 */
function owedBefore(context: YearContext, contactId: number, printed?: Printed): number | null {
  if (!printed?.document) return toldBalance(context, contactId);
  const sql = 'SELECT documentId AS id FROM receipt WHERE invoiceId = ? AND documentId IS NOT NULL';
  const own = [printed.document, ...context.db.all<{ id: number }>(sql, printed.id)].map(({ id }) => id);
  return toldAfter(context, contactId, printed.document.id, own);
}

/** The fields of a contact, alone or on the paper of another record. */
export function contactFields(
  context: YearContext,
  row: Row<typeof contact.fields> | null | undefined,
  printed?: Printed,
): Fields {
  if (!row) return {};
  const phones = row.phoneList.split(',');
  const [first, second, third] = row.bankAccounts as Partial<(typeof row.bankAccounts)[0]>[];
  return {
    ...formValues('C', contact, row),
    C_Category: row.category?.name,
    C_ContactCredit: { code: accountAmount(context, row.contactCredit, printed) },
    C_TaxType: { message: madeText(`Contact-Tax-Type-${row.taxType}`) },
    C_State: provinceName(row.state),
    C_Phone1: { code: phones[0] },
    C_Phone2: { code: phones[1] },
    C_Phone3: { code: phones[2] },
    C_Balance: () => balanceOf(context, toldBalance(context, row.id), printed),
    C_PreviousBalance: () => balanceOf(context, owedBefore(context, row.id, printed), printed),
    C_ContactImage: { picture: row.imageKey },
    C_Bank1: first?.bank,
    C_AccountNumber1: { code: first?.accountNumber },
    C_CardNumber1: { code: first?.cardNumber },
    C_IBAN1: { code: first?.iban },
    C_Bank2: second?.bank,
    C_AccountNumber2: { code: second?.accountNumber },
    C_CardNumber2: { code: second?.cardNumber },
    C_IBAN2: { code: second?.iban },
    C_Bank3: third?.bank,
    C_AccountNumber3: { code: third?.accountNumber },
    C_CardNumber3: { code: third?.cardNumber },
    C_IBAN3: { code: third?.iban },
  } satisfies GroupFields<'contact'>;
}

defineTemplateSource(PrintFormType.Contact, contact.name, (context, id, need) => {
  need(Permission.Contact_Print);
  return { fields: contactFields(context, contact.get(context, id)) };
});
