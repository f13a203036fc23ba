import { AccountType } from '../../../common/enums';
import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { provinceName } from '../../../common/provinces';
import type { YearContext } from '../../http/calls';
import { accountOf } from '../../kinds/account';
import { contact, realBalance } from '../../kinds/contact';
import { signedAmount } from '../../ledger/faults';
import { formValues } from '../../print/described';
import { defineTemplateSource, type Fields, type GroupFields } from '../../print/designed/fields';
import { translatorOf } from '../../print/printing';
import type { Value } from '../../print/values';
import type { Row } from '../../records/fields';
import { amountOf } from '../../store/units';

/** Without a sign, and with its side. */
function balanceOf(context: YearContext, balance: number): Value {
  const t = translatorOf(context);
  const side = balance ? ` ${t.translate(balance > 0 ? 'Debit-Short' : 'Credit-Short')}` : '';
  return { code: t.formatCurrency(Math.abs(balance)) + side };
}

/** What a document has added to a contact's debt. */
function bookedBy({ db, business }: YearContext, documentId: number, contactId: number): number {
  const { units } = db.get<{ units: number }>(
    `SELECT total(${signedAmount}) AS units FROM journalLine AS line
     WHERE documentId = ? AND +detailId = ? AND +accountId IN (?, ?)`,
    documentId,
    contactId,
    accountOf(db, AccountType.AccountsReceivable),
    accountOf(db, AccountType.AccountsPayable),
  )!;
  return amountOf(units, business.currency);
}

/** The previous balance is the balance without the printed record, whose document is named. */
export function contactFields(
  context: YearContext,
  row: Row<typeof contact.fields> | null | undefined,
  documentId = 0,
): Fields {
  if (!row) return {};
  const phones = row.phoneList.split(',');
  const [first, second, third] = row.bankAccounts as Partial<(typeof row.bankAccounts)[0]>[];
  return {
    ...formValues('C', contact, row),
    C_Category: row.category?.name,
    C_ContactCredit: { amount: row.contactCredit },
    C_TaxType: { message: madeText(`Contact-Tax-Type-${row.taxType}`) },
    C_State: provinceName(row.state),
    C_Phone1: { code: phones[0] },
    C_Phone2: { code: phones[1] },
    C_Phone3: { code: phones[2] },
    C_Balance: () => balanceOf(context, realBalance(context, row.id)),
    C_PreviousBalance: () => balanceOf(context, realBalance(context, row.id) - bookedBy(context, documentId, row.id)),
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
