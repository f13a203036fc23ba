import { type Body, type Path, schemaOf } from '../../common/calls/described';
import type { Schema } from '../../common/calls/schema';
import { type MadeText, madeText } from '../../common/localization/message';
import { isPaperSize } from '../../common/print/paper';
import { type Right, type YearContext, yearQuery } from '../http/calls';
import type { FileAnswer } from '../http/file-answer';
import { refuse } from '../http/refusal';
import { stillThere } from '../records/deleted';
import { findTemplate, printByTemplate } from './designed/stored';
import { type Item, mostPages } from './flow';
import { formHead, signatures } from './form-blocks';
import { moved, type Page } from './marks';
import { measuresOf, pagesOf } from './pages';
import { painter } from './painter';
import { given, type Maybe, padded, type Piece, stack, text } from './pieces';
import { Printing, type PrintScope } from './printing';
import type { Fact, Table } from './table';
import { ownColumns, TableLayout } from './table-layout';
import { fitColumns } from './table-widths';

/** The records for which the business has print settings. */
export type SettingsKind =
  | 'document'
  | 'receipt'
  | 'payment'
  | 'invoice'
  | 'draftInvoice'
  | 'warehouseReceiptIn'
  | 'warehouseReceiptOut'
  | 'stockTaking';

/** The lines of a form; "#" is named among its columns where it is wanted. `size` is that of its type, in points. */
export type FormTable<Row = any> = Omit<Table<Row>, 'title'> & { size?: number };
export const formTable = <Row>(description: FormTable<Row>): FormTable => description;

/** Parts that may be arranged otherwise on low paper, which is half a sheet. */
type Parts<Part> = Maybe<Part>[] | ((isLow: boolean) => Maybe<Part>[]);

/** One record on sheets of paper. */
export interface Form {
  /** The kind whose title, paper, margins, signatures and footer, as the business has set them, are used. */
  settings?: SettingsKind;
  /** The title, unless the business has set another. */
  title: Message;
  /** The number and dates, which stand at the end of the head. */
  facts: Maybe<Fact>[];
  body: Parts<Piece | FormTable>;
  /** Totals and the like, which stay with the last row and the signatures. */
  closing?: Parts<Piece>;
  /**
   * The captions of the signature boxes where the business has written none. With `settings`, those say whether there
   * are any boxes.
   */
  signatures?: Message[];
}

/** One record on a roll: a page as high as its content. */
export interface Slip {
  settings?: SettingsKind;
  title: Message;
  /** Makes the content, given the title that holds. */
  slip: (title: Message) => Piece;
}

/** The options that the request names; they hold over what the business has set. */
export interface FormOptions {
  paperSize?: string | null;
  showDateTime?: boolean | null;
}

function settingsOf({ setting }: Printing, kind?: SettingsKind) {
  const all: Record<string, any> = setting;
  const name = kind?.replace(/(In|Out)$/, '') ?? '';
  const capital = name && name[0].toUpperCase() + name.slice(1);
  if (!kind) return { signed: true };
  return {
    title: all[`${kind}Title`] as MadeText,
    paperSize: all[`${name}PaperSize`] as string | undefined,
    dated: all[`show${capital}DateTime`] as boolean | undefined,
    signed: all[`show${capital}Signatures`] as boolean,
    captions: given((all[`${name}Signatures`] as string[]).map((one) => madeText(one.trim()))),
    margins: all[`${name}Margins`] as string,
    footer: all[`${name}Footer`] as string,
  };
}

function formPages(print: Printing, form: Form, asked: FormOptions): AsyncGenerator<Page, void> {
  const { title, dated, signed, captions, margins, footer, ...stored } = settingsOf(print, form.settings);
  const paperSize = asked.paperSize || (isPaperSize(stored.paperSize) ? stored.paperSize : 'A4-Portrait');
  const [paperWidth, paperHeight] = measuresOf(paperSize);
  const showDateTime = asked.showDateTime || (print.setting.showDateTime && (dated ?? asked.showDateTime !== false));
  const isLow = paperHeight < 150;
  const gap = isLow ? 1.5 : 2.5;
  const boxes = signed ? (captions?.length ? captions : (form.signatures ?? [])) : [];
  const partsOf = <Part>(parts: Parts<Part> = []) => given(typeof parts === 'function' ? parts(isLow) : parts);
  const closing = partsOf(form.closing);
  const withSignatures = boxes.length > 0;
  const head = formHead(title || form.title, form.facts);

  return pagesOf(print, { paperSize, margins, footer, showDateTime, head }, function* (width): Iterable<Item> {
    const parts = partsOf(form.body);
    for (const [place, part] of parts.entries()) {
      const next = parts[place + 1];
      const withNext = !next && (closing.length > 0 || withSignatures);
      if (typeof part === 'function') {
        const block = padded(part, 0, place ? gap : 0, 0)(print, width);
        // A line above a table is its heading.
        yield { ...block, withNext: withNext || (typeof next === 'object' && block.height < 12) };
      } else {
        yield { height: place ? 1.5 : 0, marks: [], withNext: true };
        const { columns, size } = fitColumns(print, part, ownColumns(part, paperWidth), width, part.size ?? 8);
        const look = { size, padding: paperHeight > 250 ? 1.2 : 0.7 };
        yield* new TableLayout(print, part, columns, width, look).items(withNext);
      }
    }
    const last = (piece: Piece) => ({ ...padded(piece, 0, gap, 0)(print, width), withNext: true, parting: true });
    yield* closing.map(last);
    const signed = (height: number) => last(signatures(boxes, height));
    if (withSignatures) yield { ...signed(paperHeight > 250 ? 32 : 24), lower: isLow ? signed(14) : undefined };
  });
}

const roll = { width: 80, margin: 4 };

function slipPage(print: Printing, { settings, title, slip }: Slip): Page {
  const stored = settingsOf(print, settings);
  const content = stack([slip(stored.title || title), stored.footer && text(stored.footer, { align: 'center' })], 1.5);
  const { height, marks } = content(print, roll.width - 2 * roll.margin);
  return {
    width: roll.width,
    height: height + 3 * roll.margin,
    mirrored: print.rtl,
    marks: [moved(roll.margin, roll.margin, marks)],
  };
}

/** Prints forms. Each record starts a page and counts its own pages. */
export async function formPdf(scope: PrintScope, forms: (Form | Slip)[], asked: FormOptions = {}): Promise<FileAnswer> {
  const print = new Printing(scope);
  async function* pages() {
    let count = 0;
    for (const form of forms) {
      for await (const page of 'slip' in form ? [slipPage(print, form)] : formPages(print, form, asked)) {
        refuse(++count > mostPages && 'Too-Much-To-Print');
        yield page;
      }
    }
  }
  return painter.pdf(print.t.translate(forms[0]?.title), pages(), print.setting);
}

/**
 * Declares a call that prints the records of `idList`, by the designed template that `templateId` names if there is
 * one.
 */
export function defineForm<P extends Extract<Path, `print/${string}`>>(
  path: P,
  right: Right,
  formOf: (context: YearContext, id: number, body: Body<P>) => Form | Slip,
): void {
  yearQuery(path, right, schemaOf(path) as Schema<Body<P> & Body<'print/document'>>, (context, body) => {
    refuse(body.idList.length > mostPages && 'Too-Much-To-Print');
    const there = stillThere(context, body, body.idList, path === 'print/document');
    const ids = body.idList.filter((id) => there.has(id));
    if (body.templateId) return printByTemplate(context, findTemplate(context, body.templateId), ids);
    // All records are read before the first is laid out: a save in between can't change the printout.
    const forms = ids.map((id) => formOf(context, id, body));
    return formPdf(context, forms, body);
  });
}
