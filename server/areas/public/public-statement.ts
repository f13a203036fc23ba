/*
 * Lets a contact read the statement of his account through a link, look into other accounts where
 * the link allows it, and take tables away as PDF or sheet. Every request starts in openStatement,
 * which turns the key into the books of a year and the person in them. Ledger lines go through
 * retell before they are told, on the page as in the files. Payment concerns the newest year,
 * whichever one is being read, and its link is stored before the statement that names it is put
 * together.
 */
import { ContactCardTab } from '../../../common/reports/contact-card';
import { type OpenContext, openQuery, openRead, type YearContext } from '../../http/calls';
import { publicAddress } from '../../http/own-address';
import { contact } from '../../kinds/contact';
import { takesPayments } from '../../kinds/settings';
import { owedBy } from '../../ledger/owed';
import { filteredBy } from '../../print/define-table';
import { tablePdf, tableSheet } from '../../print/table-files';
import { readYears } from '../../store/business';
import { addLinkFrom, keyFrom, type PublicLink } from '../../store/public-links';
import { linesOfRecord, wholeYear } from '../reports/cards/card';
import { contactCard, otherAccountsOf, toldOfCheck, unpaidSums } from '../reports/cards/contact-card';
import { ContactCardTables } from '../reports/cards/contact-card-print';
import { owedInvoices } from '../reports/cards/owed-invoices';
import { booksOf, invalidKey, letterhead, openLink, shown, stillThere } from './outsider';
import { retell } from './retold-lines';

/** The link's key opens the newest year, which is the open one; with "~" and a number behind it, that year. */
function openStatement(context: OpenContext, key: string) {
  // "abc~3" gives the link key "abc" and year 3, and plain "abc" leaves the number undefined.
  // Links made from this one must use linkKey, not the whole key, or each year would lead to other
  // ones.
  const [linkKey, number] = key.split('~');
  const { link, books: newest } = openLink(context, linkKey, 'contactCard');
  const { member } = newest;
  // The books of a chosen year take over the member of the newest ones, so that both ways go on
  // with the same member.
  const books = number === undefined ? newest : { ...booksOf(newest, link.businessKey, Number(number)), member };
  // The person is looked up in the chosen year's books, and newest is answered beside them for
  // what has to be asked of the present, such as the amount to pay.
  return { link, linkKey, newest, books, person: stillThere(contact.rows(books, [link.contactId])) };
}

/** The document's id is told too: without one, a ledger takes a line for a carried balance. */
const ofDocument = (line: { document: { id: number; number: number; dateTime: string; description: string } }) =>
  shown(line.document, 'id', 'number', 'dateTime', 'description');
/**
 * The type is derived from the card's product rows, but the products of invoice lines are passed
 * here too, so both need these fields.
 */
const ofProduct = (product: ReturnType<typeof contactCard>['products'][number]['product']) => ({
  ...shown(product, 'id', 'code', 'name', 'mainUnit'),
  category: shown(product.category, 'path'),
});
/**
 * Used by the statement and by the lines of other accounts, so both tell the same figures. As a
 * constant tuple it keeps the literal field names that a plain string array would lose.
 */
const figures = ['type', 'amount', 'currency', 'currencyAmount'] as const;

/**
 * The tables get retell as a function to apply to their lines. Without it a printed statement
 * could tell lines otherwise than the page does.
 */
const tablesOf = (books: YearContext, contactId: number) =>
  new ContactCardTables(books, contactId, wholeYear(books), (lines) => retell(books, contactId, lines));

/**
 * The entry of stillOpen without a currency replaces the card's balance, with its sign turned: 120
 * there becomes a balance of -120. Without such an entry the card's own balance stands. Other
 * accounts stay an empty list unless the caller allows them.
 */
function forItsContact(books: YearContext, contactId: number, showOtherAccounts = false) {
  const card = contactCard(books, contactId);
  const atRates = card.stillOpen.find(({ currency }) => !currency);
  return {
    // The lines go by the rates of their days, but the contact owes what he does at those of today.
    balance: atRates ? -atRates.amount : card.balance,
    stillOpen: card.stillOpen,
    // What is left of a closed year's invoices has gone on to the contact's balance.
    ...unpaidSums(books, books.year.closed ? [] : owedInvoices(books, contactId)),
    transactions: retell(books, contactId, card.transactions).map((line) => ({
      ...shown(line, 'id', ...figures, 'balance', 'balanceType', 'invoiceType', 'receiptType'),
      document: ofDocument(line),
      invoice: shown(line.invoice, 'number', 'reference'),
      items: line.items.map((item) => ({
        ...shown(item, 'quantity', 'unit', 'mainQuantity', 'unitPrice', 'totalAmount', 'currency', 'homeAmount'),
        product: ofProduct(item.product),
      })),
      warehouseReceipts: [],
    })),
    products: card.products.map((row) => ({
      ...shown(row, 'buyCount', 'sellCount', 'buyPrice', 'sellPrice'),
      product: ofProduct(row.product),
      transactions: row.transactions.map(({ invoice, invoiceType }) => ({
        invoice: shown(invoice, 'number', 'reference'),
        invoiceType,
      })),
    })),
    otherAccounts: showOtherAccounts ? card.otherAccounts : [],
    checks: card.checks.map((check) => shown(check, 'id', ...toldOfCheck)),
    draftInvoices: card.draftInvoices.map(({ invoice, invoiceType }) => ({
      invoiceType,
      invoice: {
        ...shown(invoice, 'id', 'number', 'reference', 'dateTime', 'contactTitle', 'totalAmount', 'currency'),
        project: shown(invoice.project, 'title'),
      },
    })),
  };
}

/** The link by which the contact of a statement pays what he owes now. */
const paymentOf = (link: PublicLink, newest: YearContext): PublicLink => ({
  ...shown(link, 'businessKey', 'yearNumber', 'contactId', 'language'),
  kind: 'payment',
  owed: Math.max(owedBy(newest, link.contactId), 0),
});

/**
 * Stores the link whose key readStatement tells. Both build it from the same linkKey and with
 * paymentOf, and a change must reach both, or the page would name a key that was never stored.
 * What is owed is held at 0 or more, so a contact with a credit of 50 gets a link for 0.
 */
function addPaymentLink(context: OpenContext): void {
  const { link, linkKey, newest } = openStatement(context, context.params['key']);
  addLinkFrom(context.accounts, linkKey, paymentOf(link, newest));
}

/**
 * The card and the person belong to the year in the key, but the payment link is built from the
 * newest books. It is empty where these don't take payments in the business's currency. Each year
 * gets a key of its own with "~" and its number, which openStatement takes apart again.
 */
function readStatement(context: OpenContext) {
  const { link, linkKey, newest, books, person } = openStatement(context, context.params['key']);
  const { business, db, request } = books;
  return {
    business: letterhead(business),
    contact: {
      ...shown(person, 'code', 'displayName', 'company', 'title', 'firstName', 'lastName'),
      ...shown(person, 'country', 'state', 'city', 'address', 'postalCode'),
      ...shown(person, 'phone', 'phoneList', 'mobile', 'fax', 'email', 'website'),
      ...shown(person, 'nationalCode', 'economicCode', 'registrationNumber'),
      bankAccounts: person.bankAccounts.map((one) => shown(one, 'bank', 'accountNumber', 'cardNumber', 'iban')),
    },
    card: forItsContact(books, person.id, link.showOtherAccounts),
    language: books.language,
    years: readYears(db, business.key).map(({ number, name, closed }) => ({
      key: `${linkKey}~${number}`,
      name,
      closed,
    })),
    paymentLink: takesPayments(newest, business.currency)
      ? publicAddress(request, `public/payment/${keyFrom(linkKey, paymentOf(link, newest))}`)
      : '',
  };
}
// The link has to be stored first, as the answer already holds its address.
openRead('public/contact/:key', null, readStatement, { before: addPaymentLink });

openRead('public/contactTransactions/:key/:accountId', null, (context) => {
  const { link, books, person } = openStatement(context, context.params['key']);
  // The account is searched among this person's other accounts only, so the number in the path
  // can't open the lines of any other. The path gives text, hence the conversion.
  const account = otherAccountsOf(books, person.id).find(({ id }) => id === Number(context.params['accountId']));
  // A link that doesn't show other accounts and an account that isn't found get the same answer,
  // so the reader doesn't learn which it was.
  if (!link.showOtherAccounts || !account) throw invalidKey();
  return retell(books, person.id, linesOfRecord(books, person.id, account.id)).map((line) => ({
    ...shown(line, 'id', ...figures, 'description', 'name', 'parentName', 'level', 'detail'),
    document: ofDocument(line),
  }));
});

/** Anybody with a link may ask for this, and drawing pages is work, so it is limited. */
const sparingly = { perMinute: 30 };

openQuery(
  'public/contactPrint',
  null,
  (context, body) => {
    const { link, books, person } = openStatement(context, body.key);
    // Relies on the order of the enum: tabs from Other upwards need a link that shows other
    // accounts. A new tab with such lines must be numbered there, or each link could print it.
    if (body.type >= ContactCardTab.Other && !link.showOtherAccounts) throw invalidKey();
    // A missing currency filter is passed on as an empty text, here as for the sheet below.
    const table = tablesOf(books, person.id).statement(body.type, body.loadOptions, body.filterByCurrency ?? '');
    return tablePdf(books, filteredBy(table, body), body.tableSetting);
  },
  sparingly,
);

openQuery(
  'public/contactCheckPrint',
  null,
  (context, body) => {
    const { books, person } = openStatement(context, body.key);
    // Cheques need no look at showOtherAccounts, since forItsContact tells them to every reader of
    // the statement as well.
    return tablePdf(books, filteredBy(tablesOf(books, person.id).checks(body.loadOptions), body), body.tableSetting);
  },
  sparingly,
);

openQuery(
  'public/contactExcel',
  null,
  (context, body) => {
    const { books, person } = openStatement(context, body.key);
    // Takes the transactions alone, with no choice of tab, so there is no tab to check against the
    // link. The filter of the request is applied to the table before the sheet is made of it.
    const table = tablesOf(books, person.id).transactions(body.loadOptions, body.filterByCurrency ?? '');
    return tableSheet(books, filteredBy(table, body));
  },
  sparingly,
);
