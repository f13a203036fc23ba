import { translator } from '@common/localization/translator';
import { type ExcelFile, numberInCell } from '@common/print/excel-file';

export interface ExcelMappingField {
  /** The member of a row's record that the column fills. */
  field: string;
  title: string;
  required: boolean;
  isNumber: boolean;
  /** The place of the column; -1 for none. */
  columnIndex: number;
}

/** Says which column of a spreadsheet fills which field of an editor. */
export class ExcelMapping {
  readonly items: ExcelMappingField[] = [];
  file: ExcelFile | null = null;

  addField(field: string, titleKey: string, required = false, isNumber = false): void {
    this.items.push({ field, title: translator().translate(titleKey), required, isNumber, columnIndex: -1 });
  }

  /** Compares two titles. White space and the form of digits make no difference; case and signs do. */
  areEqual(a: string, b: string): boolean {
    const plain = (text: string) => translator().convertDigits(text.replace(/\s/g, ''), true);
    return plain(a) === plain(b);
  }

  /** Guesses the columns by their titles. A field that no title fits keeps its column. */
  findColumns(): void {
    for (const item of this.items) {
      const found = this.file?.columns.findIndex((title) => this.areEqual(title, item.title)) ?? -1;
      if (found >= 0) item.columnIndex = found;
    }
  }

  isValid(): boolean {
    return this.items.every(({ required, columnIndex }) => !required || columnIndex !== -1);
  }

  /** Reads a row as a record. A number that can't be read is NaN. */
  getRow(index: number): Record<string, any> {
    const read = ({ isNumber, columnIndex }: ExcelMappingField) => {
      const cell = this.file?.rows[index][columnIndex] ?? null;
      return isNumber ? numberInCell(cell) : cell;
    };
    return Object.fromEntries(this.items.map((item) => [item.field, read(item)]));
  }

  /** Names the cells of a row whose numbers can't be read: "12 (Unit price: free)". Empty if all are right. */
  faultsOf(index: number): string {
    const row = this.getRow(index);
    const faults = this.items
      .filter(({ field }) => Number.isNaN(row[field]))
      .map(({ title, columnIndex }) => `${title}: ${String(this.file!.rows[index][columnIndex]).trim().slice(0, 40)}`);
    return faults.length ? `${this.file!.rowNumbers[index]} (${faults.join(', ')})` : '';
  }

  clear(): void {
    this.file = null;
    for (const item of this.items) item.columnIndex = -1;
  }
}
