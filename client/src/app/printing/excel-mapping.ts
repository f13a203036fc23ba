import { translator } from '@common/localization/translator';
import type { ExcelFile } from '@common/print/excel-file';

export interface ExcelMappingField {
  /** The member of a row's record that the column fills. */
  field: string;
  title: string;
  required: boolean;
  /** The place of the column; -1 for none. */
  columnIndex: number;
}

/** Says which column of a spreadsheet fills which field of an editor. */
export class ExcelMapping {
  readonly items: ExcelMappingField[] = [];
  file: ExcelFile | null = null;

  addField(field: string, titleKey: string, required = false): void {
    this.items.push({ field, title: translator().translate(titleKey), required, columnIndex: -1 });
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

  getRow(index: number): Record<string, any> {
    const row = this.file?.rows[index];
    return Object.fromEntries(this.items.map(({ field, columnIndex }) => [field, row?.[columnIndex] ?? null]));
  }

  clear(): void {
    this.file = null;
    for (const item of this.items) item.columnIndex = -1;
  }
}
