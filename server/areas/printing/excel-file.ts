import { moneyTitle } from '../../../common/localization/currency-name';
import type { ExcelFile } from '../../../common/print/excel-file';
import { fromWireDate, toWireDate } from '../../../common/wire-date';
import { businessQuery } from '../../http/calls';
import { readUpload } from '../../http/upload';
import { translatorOf } from '../../print/printing';
import { type CellValue, readSheet, writeRows } from '../../print/sheet';
import { cellOf, sheetAnswer } from '../../print/table-files';
import type { Value } from '../../print/values';

function valueOf(cell: unknown, format: string | null | undefined): Value {
  if (typeof cell === 'object' || cell === '') return '';
  if (typeof cell === 'boolean') return { flag: cell };
  const number = Number(cell);
  // Without a format, numbers are written as numbers.
  if ((format || (format === undefined && typeof cell === 'number')) && Number.isFinite(number)) {
    // The amounts may be in another currency than the books, so their decimals are kept.
    return format === 'C' && Number.isInteger(number) ? { amount: number } : { number };
  }
  return typeof cell === 'string' && cell.endsWith('T00:00:00') && fromWireDate(cell) ? { date: cell } : String(cell);
}

/** A spreadsheet of the rows that a screen holds; without rows it is a sample to fill in. */
businessQuery('export/createExcelFile', null, async (context, { titles, rows, formats, currency }) => {
  const t = translatorOf(context);
  const named = titles.map((title, place) =>
    formats?.[place] === 'C' ? moneyTitle(t, title, currency ?? t.currency) : title,
  );
  const cells = rows.map((row) => row.map((cell, place) => cellOf(t, valueOf(cell, formats?.[place]))));
  return sheetAnswer(await writeRows(named, cells, context.language === 'fa'));
});

/** The days of a spreadsheet have no zone, and are read as those of Greenwich. */
const plain = (cell: CellValue | null) =>
  cell instanceof Date
    ? toWireDate(new Date(cell.getUTCFullYear(), cell.getUTCMonth(), cell.getUTCDate()))
    : (cell as ExcelFile['rows'][number][number]);

businessQuery(
  'export/readExcelFile',
  null,
  null,
  async (context): Promise<ExcelFile> => {
    const { content } = await readUpload(context);
    const { rows, hidden, hiddenColumns, leftOut } = await readSheet(content);
    const unseen = new Set(hidden);
    const [head, ...filled] = rows
      .map((row, place) => ({ cells: row.map(plain), number: place + 1 }))
      .filter(({ cells }) => cells.some((cell) => cell !== null));
    const titles = head?.cells ?? [];
    return {
      columns: titles.map((title) => String(title ?? '')),
      colCount: titles.length,
      rowCount: filled.length,
      rows: filled.map(({ cells }) => cells),
      rowNumbers: filled.map(({ number }) => number),
      hiddenRows: filled.filter(({ number }) => unseen.has(number)).length || undefined,
      hiddenColumns,
      otherSheets: leftOut || undefined,
    };
  },
  { upload: 10 * 1024 * 1024 },
);
