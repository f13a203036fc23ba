import type { PrintTemplate } from '@common/print/template';

/** The part of the designer that the history needs. */
interface Canvas {
  reportFile: PrintTemplate;
  createReportFile(): PrintTemplate;
  load(template: PrintTemplate): void;
  dirty(): void;
}

const mostEntries = 50;

/** The steps that can be undone, each a copy of the whole form. */
export class HistoryHandler {
  private history: PrintTemplate[] = [];
  private historyCursor = -1;

  constructor(private readonly canvas: Canvas) {}

  get canUndo(): boolean {
    return this.historyCursor > 0;
  }

  get canRedo(): boolean {
    return this.historyCursor < this.history.length - 1;
  }

  add(): void {
    this.history = [...this.history.slice(0, this.historyCursor + 1), this.canvas.createReportFile()].slice(
      -mostEntries,
    );
    this.historyCursor = this.history.length - 1;
    this.canvas.dirty();
  }

  undo(): void {
    if (this.canUndo) this.go(-1);
  }

  redo(): void {
    if (this.canRedo) this.go(1);
  }

  clear(): void {
    this.historyCursor = -1;
    this.add();
  }

  private go(step: number): void {
    // Saving is no step: the form keeps the id and the name that it has now.
    const { id, name } = this.canvas.reportFile;
    this.canvas.load({ ...this.history[(this.historyCursor += step)], id, name });
    this.canvas.dirty();
  }
}
