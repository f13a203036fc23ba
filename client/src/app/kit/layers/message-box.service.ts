import { Injectable, type ViewContainerRef } from '@angular/core';
import { notifyError } from './notify';

export interface MessageBoxOptions {
  /** The title and the text are message keys or texts, and are shown as text. */
  title?: Message;
  text?: Message;
  textParams?: unknown[];
  /** The names of what the text speaks of. The first few stand below it. */
  names?: string[];
  /** Markup that is shown after the text, without scripts, forms and styles. */
  html?: string;
  /** The buttons. 0: OK; 1: OK, Cancel; 2: Yes, No; 3: Yes, No, Cancel. */
  type?: 0 | 1 | 2 | 3;
  width?: number | string;
  height?: number | string;
  showCloseButton?: boolean;
  onOK?: () => void;
  onCancel?: () => void;
  onYes?: () => void;
  onNo?: () => void;
  /** Is called last, whichever way the box has gone, and when it can't be fetched. */
  onClose?: () => void;
}

/** Asks the user something, or tells something that must be acknowledged. */
@Injectable({ providedIn: 'root' })
export class MessageBoxService {
  private container!: ViewContainerRef;

  /** Takes the root component's place for the boxes, before the first `show`. */
  setRootViewContainerRef(container: ViewContainerRef): void {
    this.container = container;
  }

  /** Opens a box above all others. */
  show(options: MessageBoxOptions): void {
    this.load().then(
      ({ MessageBoxComponent }) => {
        const box = this.container.createComponent(MessageBoxComponent);
        box.setInput('options', options);
        box.instance.closed.subscribe((answer) => {
          // What follows from the answer finds the form in reach, such as a save that locks it.
          box.destroy();
          if (answer) options[`on${answer}`]?.();
          options.onClose?.();
        });
      },
      () => {
        notifyError('Connection-Error');
        options.onClose?.();
      },
    );
  }

  /**
   * Fetches the box, which else comes with the first `show`: pages that must be able to ask when the line is down call
   * this before.
   */
  load() {
    return import('./message-box.component');
  }
}
