import { fill, type Json } from '@core/models/model';

/** Knows which of its first records a business has. */
export class WizardData {
  contact = false;
  shareHolder = false;
  product = false;
  bank = false;
  openingBalance = false;

  constructor(json?: Json) {
    fill(this, json);
  }

  /** Whether each task is done, in the order of the guide's steps. */
  get tasks(): boolean[] {
    return [this.contact, this.shareHolder, this.product, this.bank, this.openingBalance];
  }

  get anyCompleted(): boolean {
    return this.tasks.some(Boolean);
  }

  get allCompleted(): boolean {
    return this.tasks.every(Boolean);
  }

  /** The step to show: the welcome while nothing is done, then the first task that is left, then the end. */
  get currentStep(): number {
    return this.anyCompleted ? [...this.tasks, false].findIndex((done) => !done) + 1 : 0;
  }
}
