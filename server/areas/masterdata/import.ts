import { ActionType, CategoryType, ProductType } from '../../../common/enums';
import { calendars } from '../../../common/localization/calendar';
import { toLatinDigits } from '../../../common/localization/digits';
import { provinces } from '../../../common/provinces';
import { toWireDate } from '../../../common/wire-date';
import { Permission } from '../../../common/permission';
import { fold } from '../../../common/fold';
import { businessAction, openRead, type BusinessContext, type Language } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { notFound, Refusal } from '../../http/refusal';
import { readUpload } from '../../http/upload';
import { readRows, writeRows, type CellValue } from '../../print/sheet';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import type { RecordKind } from '../../records/record-kind';
import { category } from './category';
import { contact } from './contact';
import { product } from '../products/product';

/** One column of a spreadsheet to import; the sample file and the import both follow the list. */
interface Column {
  field: string;
  label: string;
  example: [fa: string, en: string];
  kind?: 'flag' | 'number' | 'day' | 'type' | 'province';
}

const column = (field: string, label: string, fa = '', en = fa, kind?: Column['kind']): Column => ({
  field,
  label,
  example: [fa, en],
  kind,
});

const contactColumns = [
  column('code', 'Accounting-Code'),
  column('displayName', 'Display-Name', 'سارا احمدی', 'Sara Ahmadi'),
  column('category', 'Category'),
  column('company', 'Company'),
  column('title', 'Title', 'خانم', 'Ms'),
  column('firstName', 'FirstName', 'سارا', 'Sara'),
  column('lastName', 'LastName', 'احمدی', 'Ahmadi'),
  column('isCustomer', 'Customer', 'بله', 'Yes', 'flag'),
  column('isVendor', 'Vendor', 'خیر', 'No', 'flag'),
  column('isEmployee', 'Employee', 'خیر', 'No', 'flag'),
  column('mobile', 'Mobile', '09120000000'),
  column('phone', 'Phone', '02100000000'),
  column('fax', 'Fax'),
  column('email', 'Email', 'sara@example.com'),
  column('website', 'Website'),
  column('nationalCode', 'National-Code'),
  column('economicCode', 'Economic-Code'),
  column('registrationNumber', 'Registration-Number'),
  column('country', 'Country', 'ایران', 'Iran'),
  column('state', 'State', 'تهران', 'تهران', 'province'),
  column('city', 'City'),
  column('address', 'Address'),
  column('postalCode', 'Postal-Code'),
  column('contactCredit', 'Financial-Credit', '', '', 'number'),
  column('birthDate', 'BirthDate', '1370/05/12', '1991-08-03', 'day'),
  column('note', 'Note'),
];

const productColumns = [
  column('code', 'Accounting-Code'),
  column('name', 'Product-Name', 'چای سیاه ۵۰۰ گرمی', 'Black tea 500 g'),
  column('productType', 'Product-Type', 'کالا', 'Product', 'type'),
  column('category', 'Category'),
  column('productCode', 'Product-Code'),
  column('barcode', 'Barcode', '6260000000017'),
  column('mainUnit', 'Main-Unit', 'بسته', 'Pack'),
  column('subUnit', 'Sub-Unit'),
  column('conversionFactor', 'Conversion-Factor', '', '', 'number'),
  column('salesPrice', 'Sales-Price', '1500000', '1500000', 'number'),
  column('purchaseCost', 'Purchase-Cost', '1200000', '1200000', 'number'),
  column('reorderPoint', 'Reorder-Point', '', '', 'number'),
  column('description', 'Note'),
];

/** The value of a cell as a request would send it; undefined where it is empty, so that the field's default holds. */
function valueOf({ kind }: Column, cell: CellValue | null | undefined): unknown {
  if (cell === null || cell === undefined || cell === '') return undefined;
  const text = toLatinDigits(String(cell)).trim();
  switch (kind) {
    case 'flag':
      return cell === true || ['بله', 'yes', 'true', '1'].map(fold).includes(fold(text));
    case 'number':
      return typeof cell === 'number' ? cell : Number(text.replace(/[,٬]/g, ''));
    case 'type':
      return ['خدمت', 'service', '2'].map(fold).includes(fold(text)) ? ProductType.Service : ProductType.Product;
    case 'province':
      // Contacts keep the province's number; one abroad stays as it is written.
      return String(provinces.find(({ name }) => fold(name) === fold(text))?.id ?? text);
    case 'day':
      return dateOf(cell, text);
    default:
      return text;
  }
}

/** Spreadsheets hold their own dates at midnight UTC; people also write solar dates as text. */
function dateOf(cell: CellValue, text: string): string {
  // A number may stand for a date beyond all calendars: the record's own check then refuses the text.
  if (cell instanceof Date) return cell.toJSON()?.slice(0, 10) ?? text;
  const [year, month, day] = text.split(/[/-]/).map(Number);
  const calendar = year < 1700 ? calendars.Persian : calendars.Gregorian;
  const date = calendar.date(year, month - 1, day);
  if (Number.isNaN(date.getTime())) return text;
  // A calendar takes a day too many for one of the next month, and a date that begins with its day for ancient.
  const read = calendar.read(date);
  return year > 1200 && read.month === month - 1 && read.day === day ? toWireDate(date) : 'no date';
}

interface Imported {
  index: number;
  success: boolean;
  /** Why a row was refused. */
  message?: string;
}

/** Saves each row on its own, with the checks of a record that is typed in. */
async function importRows(
  context: BusinessContext,
  kind: RecordKind,
  columns: Column[],
  typeOf: (body: any) => CategoryType,
) {
  const { content } = await readUpload(context);
  const [, ...rows] = await readRows(content);
  const categories = category.all(context, null, [{ selector: 'id' }]);
  return rows.flatMap((row, index): Imported[] => {
    if (row.every((cell) => cell === null || cell === '')) return [];
    const body = Object.fromEntries(columns.map((column, place) => [column.field, valueOf(column, row[place])]));
    const ofKind = categories.filter(({ type }) => type === typeOf(body));
    const named = body['category'] as string | undefined;
    const found = named
      ? ofKind.find(({ name, path }) => [name, path].some((one) => fold(one) === fold(named)))
      : ofKind[0];
    try {
      if (!found) throw new Refusal('Category-Not-Found');
      kind.save(context, { ...body, category: found });
      return [{ index, success: true }];
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return [{ index, success: false, message: textOf(context.language, error.text) }];
    }
  });
}

const upload = { ...inClosedYear, upload: 10 * 1024 * 1024 };

businessAction(
  'import/contacts',
  Permission.Contact_Excel_Import,
  null,
  async (context) => {
    const result = await importRows(context, contact, contactColumns, () => CategoryType.Contact);
    context.log(ActionType.ImportContact, 0, String(result.filter(({ success }) => success).length));
    return result;
  },
  upload,
);
businessAction(
  'import/products',
  Permission.Product_Excel_Import,
  null,
  async (context) => {
    const typeOf = ({ productType = ProductType.Product }) => productType as number as CategoryType;
    const result = await importRows(context, product, productColumns, typeOf);
    context.log(ActionType.ImportProduct, 0, String(result.filter(({ success }) => success).length));
    return result;
  },
  upload,
);

const samples: Record<string, Column[]> = { contacts: contactColumns, products: productColumns };
const spreadsheet = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

openRead('bdata/template/:language/:name', null, async ({ params }) => {
  const name = params['name'].replace(/-excel$/, '');
  const columns = Object.hasOwn(samples, name) ? samples[name] : null;
  if (!columns) throw notFound('Page-Not-Found');
  const language: Language = params['language'] === 'en' ? 'en' : 'fa';
  const titles = columns.map(({ label }) => textOf(language, label));
  const example = columns.map((column) => column.example[language === 'fa' ? 0 : 1]);
  return new FileAnswer(await writeRows(titles, [example], language === 'fa'), spreadsheet, `${name}.xlsx`);
});
