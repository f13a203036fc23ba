import { fill, type Json } from '@core/models/model';

/** Which of its first records a business has. */
export class WizardData {
  contact = false;
  shareHolder = false;
  product = false;
  bank = false;
  openingBalance = false;

  constructor(json?: Json) {
    fill(this, json);
  }

  /** In the order of the guide's steps. */
  get tasks(): boolean[] {
    return [this.contact, this.shareHolder, this.product, this.bank, this.openingBalance];
  }

  get anyCompleted(): boolean {
    return this.tasks.some(Boolean);
  }

  get allCompleted(): boolean {
    return this.tasks.every(Boolean);
  }

  /** The welcome while nothing is done, then the first task that is left, then the end. */
  get currentStep(): number {
    return this.anyCompleted ? [...this.tasks, false].findIndex((done) => !done) + 1 : 0;
  }
}
