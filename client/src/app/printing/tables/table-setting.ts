import { isPaperSize } from '@common/print/paper';
import { defaultTableSetting, type InvoiceListParameters } from '@common/print/table-columns';
import type { PrintedColumn, TableSettingRecord } from '@common/print/table-setting';

/** The setting with which one table is printed. The user's choice stays on the device, for each language apart. */
export class TableSetting implements TableSettingRecord {
  columns: PrintedColumn[] = [];
  /** Further values that a screen keeps with the setting. */
  extra: Record<string, any> = {};

  constructor(
    readonly id: string,
    public paperSize: string,
  ) {}

  /** The table's default columns; null for an id that names none. */
  static getSetting(id: string, parameters: InvoiceListParameters | null = null): TableSetting | null {
    const record = defaultTableSetting(id, parameters);
    return (
      record && record.columns.reduce((set, { key, width }) => set.add(key, width), new this(id, record.paperSize))
    );
  }

  /** The setting that the user saved last. Columns that the table has lost since then go, new ones come last. */
  static load(language: string, id: string, parameters: InvoiceListParameters | null = null): TableSetting | null {
    const setting = this.getSetting(id, parameters);
    const saved = setting && parse(localStorage.getItem(setting.getSaveKey(language)));
    if (!saved) return setting;
    const among = (columns: PrintedColumn[]) => (one: PrintedColumn) => columns.some(({ key }) => key === one?.key);
    const kept = (Array.isArray(saved.columns) ? saved.columns : []).filter(among(setting.columns));
    setting.columns = [...kept, ...setting.columns.filter((column) => !among(kept)(column))];
    if (isPaperSize(saved.paperSize)) setting.paperSize = saved.paperSize;
    setting.extra = saved.extra ?? {};
    return setting;
  }

  add(title: string, width: number): this {
    this.columns.push({ key: title, title, width, visible: true });
    return this;
  }

  save(language: string): void {
    localStorage.setItem(this.getSaveKey(language), JSON.stringify(this));
  }

  getSaveKey(language: string): string {
    return `table-setting-${this.id}-${language}`;
  }
}

function parse(text: string | null): Partial<TableSetting> | null {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null; // The stored setting is damaged, so the default serves.
  }
}
