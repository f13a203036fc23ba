/*
 * Serves the tax report in three ways: as packed lines for a page, as a printed or exported table,
 * and as a zip of workbooks for one season. All of them start from `taxLines`, which reads the
 * trade lines of a period together with the contacts' taxpayer data. The page gets that buffer as
 * it is, while the other two pass it through `rowsOf`, which chooses and nets the rows, and lay
 * them out with `columnsOf`. Rows and columns must be made for the same aggregation, since the
 * columns read fields that belong to it.
 */
import { zipSync } from 'fflate';
import { taxpayer } from '../../../../common/calls/reports';
import { ContactType } from '../../../../common/enums';
import { calendars } from '../../../../common/localization/calendar';
import { madeText } from '../../../../common/localization/message';
import { Permission } from '../../../../common/permission';
import { provinceName } from '../../../../common/provinces';
import { netFigures, type TaxChoice, taxRows, tradeTypes } from '../../../../common/reports/invoice-lines';
import { shownInForm } from '../../../../common/reports/taxpayer-form';
import { type PackedRows, unpackRows } from '../../../../common/reports/packed-rows';
import { toDay } from '../../../../common/wire-date';
import { yearQuery } from '../../../http/calls';
import { FileAnswer, PackedAnswer } from '../../../http/file-answer';
import { contact } from '../../../kinds/contact';
import { project } from '../../../kinds/project';
import { addDays } from '../../../ledger/periods';
import { defineTable, gridRows, periodOf } from '../../../print/define-table';
import { nothing } from '../../../print/painter';
import { type Columns, type Fact, table } from '../../../print/table';
import { tableSheet } from '../../../print/table-files';
import type { CardReader, Period } from '../cards/card';
import { scopeOf } from '../report';
import { packedLines, readLines } from './invoice-lines';

/**
 * Serves both as the fields asked of the contacts and as the keys of `Taxpayer`, so a name added
 * here reaches both. `state` has to stay, because `taxLines` looks up its place.
 */
const identifiers = [
  ...(['company', 'nationalCode', 'registrationNumber', 'economicCode'] as const),
  ...(['postalCode', 'phone', 'address', 'country', 'state', 'city'] as const),
];

type Taxpayer = Record<'code' | 'displayName' | (typeof identifiers)[number], string> & { id: number };

const taxLines = (reader: CardReader, period: Period) =>
  packedLines(reader, tradeTypes, period, 0, (ids) => {
    const packed = contact.packedBriefs(reader, ids, ['code', 'displayName', ...identifiers]);
    const contacts = JSON.parse(String(packed)) as PackedRows;
    // Packed rows are arrays in the order of `fields`, so one lookup serves them all. Translating
    // the state here gives page, print and workbook the same name.
    const state = contacts.fields.indexOf('state');
    for (const row of contacts.rows) row[state] = provinceName(row[state] as string);
    return Buffer.from(JSON.stringify(contacts));
  });

/**
 * The net figures are spread after the row and so win over fields of the same name. A contact with
 * a company name counts as a legal person, one with an empty name as a natural person.
 */
function rowsOf(lines: Buffer, choice: TaxChoice) {
  return taxRows(readLines<Taxpayer>(lines), choice).map((row) => ({
    ...row,
    ...netFigures(row),
    contact: { ...row.contact, contactType: row.contact.company ? ContactType.LegalPerson : ContactType.NaturalPerson },
  }));
}

function columnsOf(aggregation: number): Columns<ReturnType<typeof rowsOf>[number]> {
  // Aggregation 0 gives [true, true], 1 gives [true, false] and 2 gives [false, false]; a column
  // that does not apply becomes `false`.
  const [ofInvoice, ofLine] = [aggregation < 2, aggregation === 0];
  return {
    'Document-Title': ofInvoice && { code: (row) => row.documentNumber },
    Number: ofInvoice && { code: (row) => row.invoice.number },
    Reference: ofInvoice && { code: (row) => row.invoice.reference },
    Date: ofInvoice && { date: (row) => row.invoice.dateTime },
    Contact: { text: (row) => (ofInvoice ? row.contactName : row.contact.displayName) },
    Code: ofLine && { code: (row) => row.product?.code },
    'Product-Code': ofLine && { code: (row) => row.product?.productCode },
    Name: ofLine && { text: (row) => row.product?.name },
    Return: { flag: (row) => row.isReturn },
    Amount: { amount: (row) => row.netAmount, sum: true },
    Tax: { amount: (row) => row.netTax, sum: true },
    'Total-Amount': { amount: (row) => row.netTotalAmount, sum: true },
    Type: { message: ({ contact }) => (contact.company ? 'Legal-Person' : 'Natural-Person') },
    'Postal-Code': { code: ({ contact }) => contact.postalCode },
    Phone: { code: ({ contact }) => contact.phone },
    Address: { text: ({ contact }) => contact.address },
    'Economic-Code': { code: ({ contact }) => contact.economicCode },
    'National-Code': { code: ({ contact }) => contact.nationalCode },
    'Registration-Number': { code: ({ contact }) => contact.registrationNumber },
    Country: { text: ({ contact }) => contact.country },
    State: { text: ({ contact }) => contact.state },
    City: { text: ({ contact }) => contact.city },
  };
}

const right = Permission.Reports_35;

yearQuery(
  'report/getTaxReport',
  right,
  (context, body) => new PackedAnswer(taxLines(context, scopeOf(context, body)), unpackRows),
);

// The choices are used as indexes: `invoiceType` 0 is sales and 1 purchases, and 0 for the contact
// or tax type gives an empty label. The grid's options are applied after `rowsOf`, so they meet
// the net figures.
defineTable(['print/taxReport', 'export/taxReport'], right, (context, body) =>
  table({
    title: 'Tax-Report',
    about: [
      { message: (['Sales', 'Purchase'] as const)[body.invoiceType] },
      ...periodOf(context, body),
      { message: (['', 'With-National-Code', 'Without-National-Code'] as const)[body.contactType] },
      { message: (['', 'With-Tax', 'Without-Tax'] as const)[body.taxType] },
    ],
    rows: gridRows(rowsOf(taxLines(context, scopeOf(context, body)), body), body.gridOptions),
    columns: columnsOf(body.aggregation),
  }),
);

/** The lines of a season of the solar year: a sheet of sales and one of purchases, each below the taxpayer's data. */
yearQuery('export/ttms', right, async (context, body) => {
  const { detail, projectId } = body;
  // Read for the effect of the call alone, as the result is dropped.
  if (projectId > 0) project.get(context, projectId);
  // Counts seasons from 0 and lets them run over into the next year. For season 4 the period
  // starts at `seasonStart(3)`, month index 9, and ends a day before `seasonStart(4)`, the first
  // day of the next year, so the length of the last month need not be known.
  const seasonStart = (season: number) =>
    toDay(calendars.Persian.date(detail.year + Math.floor(season / 4), (season % 4) * 3, 1));
  const period = { start: seasonStart(detail.season - 1), end: addDays(seasonStart(detail.season), -1), projectId };
  const lines = taxLines(context, period);

  const facts = (Object.keys(taxpayer.properties) as (keyof typeof detail)[]).map((field): Fact => {
    const [title, value] = shownInForm(field, detail[field]);
    return [madeText(title), { code: value }];
  });
  const files: Record<string, Uint8Array> = {};
  // The place of a name is its invoice type: 0 for sales, 1 for purchases. Both passes share the
  // lines read once above.
  for (const [invoiceType, name] of ['sales.xlsx', 'purchases.xlsx'].entries()) {
    const rows = rowsOf(lines, { ...body, invoiceType, aggregation: 0 });
    // A type without rows gets no workbook; if both are empty, the answer is `nothing()`.
    if (rows.length === 0) continue;
    const sheet = await tableSheet(context, table({ title: 'Tax-Report', facts, rows, columns: columnsOf(0) }));
    files[name] = sheet.content as Buffer;
  }
  // Level 0 stores the workbooks uncompressed, since xlsx files are zip archives already.
  return Object.keys(files).length > 0
    ? new FileAnswer(Buffer.from(zipSync(files, { level: 0 })), 'application/zip')
    : nothing();
});
