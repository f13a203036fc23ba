import { Unzip, UnzipInflate } from 'fflate';
import { spawn } from 'node:child_process';
import type { Blob } from 'node:buffer';
import { createRequire } from 'node:module';
import type Stream from 'node:stream';
import type { CellValue } from 'read-excel-file/node';
import type { Feature, SheetData } from 'write-excel-file/node';
import { Refusal } from '../http/refusal';
import { inTurn } from '../store/in-turn';
import { reader } from './sheet-reader';

export type { CellValue };

type Rows = (CellValue | null)[][];

export interface ReadSheet {
  rows: Rows;
  /** The numbers of the rows that nobody sees, counted from 1. */
  hidden: number[];
  /** The places of the columns that nobody sees, counted from 0. */
  hiddenColumns: number[];
  /** The cells that are merged across columns: their row, counted from 1, and the places of their columns, from 0. */
  wide: { row: number; column: number; lastColumn: number }[];
  /** How many other sheets of the workbook have something in them. */
  leftOut: number;
}

const maxUnpacked = 50 * 1024 * 1024;
const maxHeapMegabytes = 256;
const maxSeconds = 30;

/** Sheets are read one after the other: many at once would add their heaps up. */
const readInTurn = inTurn();

/** The marks by which a text says its direction. Copied from other programs, they stand unseen around codes and numbers. */
const directionMarks = /[\u200e\u200f\u202a-\u202e\u2066-\u2069\ufeff]/g;
const withoutMarks = (cell: CellValue | null) =>
  typeof cell === 'string' && !/\p{L}/u.test(cell) ? cell.replace(directionMarks, '') : cell;

/** The sheet that was open when a workbook was saved. A file that isn't one, or is more than we hold, is refused. */
export async function readSheet(file: Buffer): Promise<ReadSheet> {
  if (!unpacksWithin(file, maxUnpacked)) throw new Refusal('File-Is-Too-Large');
  const sheet = await readInTurn(() => readApart(file));
  return { ...sheet, rows: sheet.rows.map((row) => row.map(withoutMarks)) };
}

function readApart(file: Buffer): Promise<ReadSheet> {
  const library = createRequire(import.meta.url).resolve('read-excel-file/node');
  const child = spawn(process.execPath, [`--max-old-space-size=${maxHeapMegabytes}`, '--eval', reader, library], {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    // Some programs write a day as a text without a zone, and a sheet's own days stand at midnight UTC.
    env: { ...process.env, TZ: 'UTC' },
    serialization: 'advanced',
    timeout: maxSeconds * 1000,
    killSignal: 'SIGKILL',
  });
  return new Promise((resolve, reject) => {
    child.on('message', (answer: ReadSheet | MessageKey) =>
      typeof answer === 'string' ? reject(new Refusal(answer)) : resolve(answer),
    );
    // The event comes after the last message, however the process has ended.
    child.on('disconnect', () => setImmediate(() => reject(new Refusal('File-Is-Too-Large'))));
    child.on('error', reject);
    child.send(file);
  });
}

/**
 * Whether the unpacked file stays below the limit. It is unpacked in small pieces and only counted, for a few kilobytes
 * may stand for gigabytes.
 */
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
    return false; // The file is too large, or damaged.
  }
}

/** A cell's text, or its value with the pattern by which it is shown. A text may be moved in by some steps. */
export type SheetCell = string | { value: number | Date | string; format?: string; indent?: number };

/** The format of text: digits that somebody types stay a text, with the zeros before them. */
export const textFormat = '@';

/** The most letters that a spreadsheet's cell holds. */
const longestText = 32_767;

/** Texts are written as such, also those that begin like a formula. */
function written(cell: SheetCell, start: 'left' | 'right') {
  const { value, format, indent } = typeof cell === 'string' ? { value: cell } : cell;
  if (typeof value !== 'string') return { value, format, type: value instanceof Date ? Date : Number };
  if (!value) return format ? { value: null, format, type: String } : null;
  // XML has no form for control characters. Word processors end lines with some of them.
  const text = value
    .replace(/\r\n?|[\v\f]/g, '\n')
    .replace(/[^\P{Cc}\t\n]/gu, '')
    .slice(0, longestText);
  return { value: text, format, type: String, ...(indent && { indent, align: start }) };
}

/** A sheet with a row of titles, then the rows. The rows in `above` stand before the titles. */
export interface Sheet {
  name?: string;
  titles: string[];
  rows: SheetCell[][];
  above?: SheetCell[][];
  /** Whether somebody will type below the last row: then the columns keep their formats there. */
  toFill?: boolean;
}

/** Gives the columns the formats of their last cells, for the writer formats cells alone. */
const formatColumns: Feature<Buffer | Stream | Blob> = {
  files: {
    transform: {
      'xl/worksheets/sheet{id}.xml': {
        transform: (xml) => {
          const styles = new Map<number, string>();
          for (const [, letters, style] of xml
            .slice(xml.lastIndexOf('<row'))
            .matchAll(/<c r="([A-Z]+)\d+" s="(\d+)"/g)) {
            styles.set(
              [...letters].reduce((place, letter) => place * 26 + letter.charCodeAt(0) - 64, 0),
              style,
            );
          }
          return xml.replace(/<col min="(\d+)"/g, (column, place) =>
            styles.has(Number(place)) ? `${column} style="${styles.get(Number(place))}"` : column,
          );
        },
      },
    },
  },
};

export const writeRows = (titles: string[], rows: SheetCell[][], rightToLeft: boolean) =>
  writeSheets([{ titles, rows }], rightToLeft);

export async function writeSheets(sheets: Sheet[], rightToLeft: boolean): Promise<Buffer> {
  // The writer is loaded when it is needed: it would delay every start.
  const { default: writeXlsx } = await import('write-excel-file/node');
  // A sheet's name has at most 31 letters, none of these signs, and stands once in its workbook.
  const names = sheets.map(({ name = '' }) =>
    name
      .replace(/[[\]\\/:*?'\p{Cc}]/gu, ' ')
      .trim()
      .slice(0, 26),
  );
  const nameOf = (place: number) =>
    names.indexOf(names[place]) < place ? `${names[place]} ${place + 1}` : names[place];
  return writeXlsx(
    sheets.map((sheet, place) => ({ ...laidOut(sheet, rightToLeft), rightToLeft, sheet: nameOf(place) || undefined })),
    { features: sheets.some(({ toFill }) => toFill) ? [formatColumns] : [] },
  ).toBuffer();
}

function laidOut({ titles, rows, above = [] }: Sheet, rightToLeft: boolean) {
  const write = (cell: SheetCell) => written(cell, rightToLeft ? 'right' : 'left');
  const head = titles.map((title) => ({ ...write(title), fontWeight: 'bold' as const, backgroundColor: '#e8edf3' }));
  const top = above.length ? [...above, []] : [];
  // The column is made wide enough for its amounts: in a narrow one they show as "####".
  const lengthOf = (cell: SheetCell = '') => {
    const { value, indent = 0 } = typeof cell === 'string' ? { value: cell } : cell;
    if (typeof value === 'string') return Math.min(value.length + indent * 2, 50);
    return value instanceof Date ? 10 : String(value).length * 1.5;
  };
  const columns = titles.map((title, place) => ({
    width: rows.reduce((most, row) => Math.max(most, lengthOf(row[place]) + 2), Math.max(14, title.length + 4)),
  }));
  const cells = (part: SheetCell[][]) => part.map((row) => row.map(write));
  const data = [...cells(top), head, ...cells(rows)] as SheetData;
  return { data, columns, stickyRowsCount: top.length + 1 };
}
