/*
 * Switches on the signature boxes of printed documents and stores an invoice template with a
 * layout of its own. The layout is a table of shapes by section key, built by two helpers: one
 * makes a single text or field, the other a whole row of the goods table. A new standard template
 * supplies the sections, whose shapes and heights are then replaced before it is written to the
 * books.
 */
import { PrintFormType } from '../../common/print/form-type';
import {
  type FormSection,
  type FormShape,
  newBorderSetting,
  newShape,
  type TextShape,
} from '../../common/print/template';
import { createNew } from '../../common/print/template-kinds';
import { printSetting } from '../kinds/settings';
import { printTemplate, templateRow } from '../print/designed/stored';
import { nextId } from '../store/book';
import { translators } from '../texts';
import type { Demo } from './demo';

/**
 * Borders of no width, for texts that stand free; framed keeps the standard border.
 */
const bare = { ...newBorderSetting(), leftWidth: 0, topWidth: 0, rightWidth: 0, bottomWidth: 0 };
const framed = { borderSetting: newBorderSetting() };

/** A field where the content is a code, else a fixed text. */
function text(content: string, left: number, top: number, width: number, more: Partial<TextShape> = {}): TextShape {
  // Capitals followed by an underscore mark a code, as in II_Product or B_Name. A fixed text that
  // began that way would be taken for a field.
  const shown = /^[A-Z]+_/.test(content) ? { dataField: content, readonly: true } : { text: content };
  const look = { textRTL: true, textHAlign: 'right', textVAlign: 'middle', borderSetting: bare } as const;
  // The later spreads win, so more can replace the right alignment or the missing border.
  return { ...newShape.text(), left, top, width, ...look, ...shown, ...more };
}

/** From the right: title, field and width. */
const columns = [
  ['ردیف', 'F_RowNumber', 48],
  ['کالا', 'II_Product', 250],
  ['تعداد', 'II_Quantity', 70],
  ['قیمت واحد', 'II_UnitPrice', 100],
  ['تخفیف', 'II_Discount', 80],
  ['مالیات', 'II_Tax', 80],
  ['مبلغ کل', 'II_TotalAmount', 120],
] as const;

/** Neighbours overlap by a pixel, so that they share their border. */
function row(part: 0 | 1, top: number, more: Partial<TextShape>): FormShape[] {
  // The widths add up to 748 and the row is filled leftwards from 747: the first cell starts at
  // 699, the next at 449. The last would start at -1, which is why left is held at 0; its width
  // still comes to 120.
  let right = 747;
  return columns.map((column) => {
    const left = Math.max(0, right - column[2]);
    const cell = text(column[part], left, top, right - left + 1, more);
    right = left;
    return cell;
  });
}

const centered = { textHAlign: 'center', fontBold: true } as const;
/**
 * The keys must equal the section keys of the template, and tops count from the top of their own
 * section. Titles and details use the same columns, so they line up. The detail cells have no top
 * border, as the row above already draws that line.
 */
const shapes: Record<string, FormShape[]> = {
  'Form-Header': [
    text('B_Name', 224, 4, 300, { ...centered, fontSize: 13, height: 32 }),
    text('فاکتور فروش', 224, 38, 300, centered),
    text('شماره', 100, 8, 50),
    text('I_Number', 0, 8, 100),
    text('تاریخ', 100, 36, 50),
    text('I_DateTime', 0, 36, 100),
  ],
  'Invoice-Header': [
    text('مشتری', 678, 8, 70),
    text('C_DisplayName', 300, 8, 378, { fontBold: true }),
    text('نشانی', 678, 34, 70),
    text('C_Address', 200, 34, 478),
    { ...newShape.barcode(), top: 14, width: 166, height: 40, dataField: 'I_Number', borderSetting: bare },
    ...row(0, 68, { ...framed, fontBold: true, backColor: '#eee' }),
  ],
  'Invoice-Detail': row(1, 0, { borderSetting: { ...newBorderSetting(), topWidth: 0 } }),
  'Invoice-Footer': [
    text('I_Note', 260, 8, 488, { height: 48, textVAlign: 'top' }),
    text('I_TotalAmountString', 260, 86, 488),
    text('تخفیف', 120, 8, 80),
    text('I_Discount', 0, 8, 120),
    text('مالیات', 120, 34, 80),
    text('I_Tax', 0, 34, 120),
    text('هزینهٔ حمل', 120, 60, 80),
    text('I_Freight', 0, 60, 120),
    text('مبلغ کل', 119, 86, 81, { ...framed, fontBold: true }),
    text('I_TotalAmount', 0, 86, 120, { ...framed, fontBold: true }),
  ],
  'Form-Footer': [text('B_Address', 200, 16, 548), text('صفحه', 40, 16, 50), text('F_PageNumber', 0, 16, 40)],
};

/** Boxes for signatures on what is signed, and an invoice of the company's own design. */
export function addPrinting({ books }: Demo): void {
  printSetting.set(books, {
    showDocumentSignatures: true,
    showReceiptSignatures: true,
    showPaymentSignatures: true,
    showInvoiceSignatures: true,
    showWarehouseReceiptSignatures: true,
    invoiceFooter: 'خواهشمند است هنگام واریز، شمارهٔ فاکتور را در شرح پرداخت بنویسید.',
  });
  const template = createNew(PrintFormType.Invoice, translators.fa);
  // A section without an entry in shapes is emptied, not left as it was.
  const sections = template.sections.map((section): FormSection => {
    const own = shapes[section.key] ?? [];
    // As high as its lowest shape reaches: a barcode at 14 with a height of 40 needs 54. The
    // leading 0 gives an empty section no height, where Math.max alone would return -Infinity.
    return { ...section, shapes: own, height: Math.max(0, ...own.map(({ top, height }) => top + height)) };
  });
  const record = { ...template, id: nextId(books.db), name: 'فاکتور فروشگاه', sections };
  printTemplate.write(books.db, templateRow(record));
}
