import { Unzip, UnzipInflate } from 'fflate';
import type { CellValue } from 'read-excel-file/node';
import { Refusal } from '../http/refusal';

export type { CellValue };

const maxUnpacked = 50 * 1024 * 1024;
const maxRows = 20_000;

/** The rows of a workbook's first sheet. A file that isn't one, or unpacks to more than we hold, is refused. */
export async function readRows(file: Buffer): Promise<(CellValue | null)[][]> {
  if (!unpacksWithin(file, maxUnpacked)) throw new Refusal('File-Is-Too-Large');
  // Loaded when needed, as is the writer: both would delay every start.
  const { readSheet } = await import('read-excel-file/node');
  const rows = await readSheet(file).catch(() => {
    throw new Refusal('Invalid-Data');
  });
  if (rows.length > maxRows) throw new Refusal('File-Is-Too-Large');
  return rows;
}

/** Unpacks in small pieces and only counts: a few kilobytes may stand for gigabytes. */
function unpacksWithin(file: Buffer, limit: number): boolean {
  let size = 0;
  const unzip = new Unzip((entry) => {
    entry.ondata = (error, data) => {
      if (error) throw error;
      size += data.length;
      if (size > limit) throw new RangeError('Too large');
    };
    entry.start();
  });
  unzip.register(UnzipInflate);
  try {
    for (let at = 0; at < file.length; at += 4096) unzip.push(file.subarray(at, at + 4096), at + 4096 >= file.length);
    return true;
  } catch {
    return false; // too large, or damaged
  }
}

/** A workbook with one sheet: a row of titles, then texts. */
export async function writeRows(titles: string[], rows: string[][], rightToLeft: boolean): Promise<Buffer> {
  const { default: writeXlsx } = await import('write-excel-file/node');
  const head = titles.map((value) => ({ value, fontWeight: 'bold' as const, backgroundColor: '#e8edf3' }));
  const body = rows.map((row) => row.map((value) => ({ value, type: String })));
  const columns = titles.map((title) => ({ width: Math.max(14, title.length + 4) }));
  return writeXlsx([head, ...body], { rightToLeft, columns, stickyRowsCount: 1 }).toBuffer();
}
