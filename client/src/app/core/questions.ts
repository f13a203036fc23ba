import { inject, Injectable } from '@angular/core';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors, notifyWarning } from '@kit/layers/notify';

/** The questions that lists and editors ask in the same words. */
@Injectable({ providedIn: 'root' })
export class Questions {
  private readonly messageBox = inject(MessageBoxService);

  /**
   * Asks whether to delete the records of these names, or so many lines that have none, and calls back when the user
   * agrees.
   */
  askDelete(
    what: string[] | number,
    onAgreed: () => void,
    title: 'Delete' | 'Warning' = 'Delete',
    ofOne: MessageKey = 'Delete-Are-You-Sure',
  ): void {
    const [names, count] = typeof what === 'number' ? [[], what] : [what, what.length];
    const text = count > 1 ? 'Delete-Are-You-Sure-Multiple' : ofOne;
    const onYes = () => {
      clearErrors(); // What was refused before speaks of other records.
      onAgreed();
    };
    this.messageBox.show({ title, text, textParams: [count], names, type: 2, onYes });
  }

  /** The selected rows, if there are any; else the user is told to select one. */
  needSelection<T>(rows: T[]): T[] | null {
    if (rows.length) return rows;
    notifyWarning('First-Select-Row', 2000);
    return null;
  }
}
