import type { TemplateRef } from '@angular/core';
import { keepGroups } from '@common/localization/grouped-figures';
import { type MadeText, madeText } from '@common/localization/message';
import { type NumberFormat, translator } from '@common/localization/translator';
import { fromWireDate } from '@common/wire-date';
import { UnreadDay } from '../editors/unread-day';
import type { Column } from '../types';

/** The values for a cell's template. They read the row anew at each look, for rows are edited in place. */
export interface CellContent<R = any> {
  readonly data: R;
  readonly value: any;
  readonly text: string;
  readonly rowIndex: number;
  readonly column: Column<R>;
}

/** A column as the grid draws it: how its cells are read, written and put into words. */
export class GridColumn<R = any> {
  template: TemplateRef<unknown> | null = null;
  editTemplate: TemplateRef<unknown> | null = null;
  headTemplate: TemplateRef<unknown> | null = null;
  filterTemplate: TemplateRef<unknown> | null = null;
  /** The distance from the start or end edge, for columns that stay there while the others scroll. */
  start?: string;
  end?: string;
  private readonly names = new Map<unknown, string>();
  private path?: string;
  private reader = reader(undefined);

  constructor(
    readonly id: string,
    readonly options: Column<R>,
    /** The kind of column: the grid adds those that aren't "data" itself. */
    readonly kind: 'data' | 'select' | 'number' = 'data',
    /** The head over this column and others: a message key. */
    readonly band: Message = '',
  ) {}

  get type(): NonNullable<Column['dataType']> {
    const { dataType, format } = this.options;
    return dataType ?? (format && typeof format !== 'function' ? 'number' : 'string');
  }

  /** The value in the column's field. Pages may give a column another field while it shows. */
  readonly read = (row: R): any => {
    const { dataField } = this.options;
    if (dataField !== this.path) this.reader = reader((this.path = dataField));
    return this.reader(row);
  };

  get caption() {
    return translator().translate(this.options.caption);
  }

  /** The caption with that of the band, for places where no head shows the band. */
  get fullCaption(): MadeText {
    return this.band ? madeText(`${translator().translate(this.band)}: ${this.caption}`) : this.caption;
  }

  /** The class for the place of the texts: figures and dates are flush right in both languages. */
  get alignClass() {
    const { alignment } = this.options;
    if (alignment) return alignment;
    if (this.type === 'boolean') return 'center';
    return this.holdsFigures ? 'lg-num' : 'start';
  }

  /** Whether the column holds figures or dates, which are never cut. */
  get holdsFigures() {
    return this.kind === 'number' || ((this.type === 'number' || this.type === 'date') && !this.options.lookup);
  }

  /** Whether the column holds names or other texts, which may end in "…". */
  get holdsText() {
    const { lookup, dataField, whole } = this.options;
    return this.kind === 'data' && this.type === 'string' && !lookup && !!dataField && !whole;
  }

  /** The value that the cell shows, before it is put into words. */
  shown(row: R): unknown {
    return this.options.calculateDisplayValue ? this.options.calculateDisplayValue(row) : this.read(row);
  }

  text(row: R): string {
    const value = this.shown(row);
    const text = this.inWords(value);
    const shown = this.options.customizeText?.({ value, text, data: row }) ?? text;
    return this.holdsFigures ? shown : keepGroups(shown);
  }

  inWords(value: unknown, format = this.options.format): string {
    if (value === null || value === undefined || value === '') return '';
    if (this.options.lookup) return this.nameOf(value);
    if (typeof format === 'function') return format(value);
    if (typeof value === 'number') return numberText(value, format);
    if (value instanceof UnreadDay) return translator().convertDigits(value.text);
    const date = value instanceof Date ? value : this.type === 'date' ? fromWireDate(String(value)) : null;
    if (date) return translator().formatDate(date, typeof format === 'string' ? format : null);
    if (typeof value === 'boolean') return translator().translate(value ? 'Yes' : 'No');
    return translator().convertDigits(String(value));
  }

  private nameOf(value: unknown): string {
    const { dataSource, valueExpr, displayExpr } = this.options.lookup!;
    if (!this.names.size) for (const entry of dataSource) this.names.set(entry[valueExpr], entry[displayExpr]);
    return translator().translate(this.names.get(value));
  }
}

export function numberText(value: number, format?: NumberFormat): string {
  if (!format) return translator().formatNumber(value, '#.########');
  return typeof format === 'string'
    ? translator().formatNumber(value, format)
    : translator().formatCurrency(value, format);
}

/** Reads a field by its path, "category.name" as well as "name". */
export function reader(path: string | undefined): (row: any) => any {
  if (!path) return () => undefined;
  const names = path.split('.');
  if (names.length === 1) return (row) => row?.[path];
  return (row) => names.reduce((value, name) => value?.[name], row);
}

/** Writes a field by its path, through the setter that the row may have for it. */
export function write(row: any, path: string, value: unknown): void {
  const names = path.split('.');
  const last = names.pop()!;
  const owner = names.reduce((record, name) => record?.[name], row);
  if (owner) owner[last] = value;
}

/** The text that tells a column from the others: its name, else its field and caption. */
export function columnId({ name, dataField = '', caption = '' }: Column): string {
  return name ?? (dataField && caption ? `${dataField} ${caption}` : dataField || caption);
}

/** Finds a column as pages name it: by name or field, else by caption. */
export function findColumn(columns: GridColumn[], name: string): GridColumn | undefined {
  return (
    columns.find(({ id, options }) => id === name || options.name === name) ??
    columns.find(({ options }) => options.dataField === name) ??
    columns.find(({ options }) => options.caption === name)
  );
}
