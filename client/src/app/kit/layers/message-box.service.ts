import { Injectable, type ViewContainerRef } from '@angular/core';
import { notifyError } from './notify';

export interface MessageBoxOptions {
  /** Message keys or texts, shown as text. */
  title?: Message;
  text?: Message;
  textParams?: unknown[];
  /** Shown after the text, without scripts, forms and styles. */
  html?: string;
  /** 0: OK; 1: OK, Cancel; 2: Yes, No; 3: Yes, No, Cancel. */
  type?: 0 | 1 | 2 | 3;
  width?: number | string;
  height?: number | string;
  showCloseButton?: boolean;
  onOK?: () => void;
  onCancel?: () => void;
  onYes?: () => void;
  onNo?: () => void;
  /** After the box has gone, whichever way. */
  onClose?: () => void;
}

/** Asks the user something, or tells something that must be acknowledged. */
@Injectable({ providedIn: 'root' })
export class MessageBoxService {
  private container!: ViewContainerRef;

  /** The root component gives its place, before the first `show`. */
  setRootViewContainerRef(container: ViewContainerRef): void {
    this.container = container;
  }

  /** Opens a box above all others. */
  show(options: MessageBoxOptions): void {
    this.load().then(
      ({ MessageBoxComponent }) => {
        const box = this.container.createComponent(MessageBoxComponent);
        box.setInput('options', options);
        box.instance.closed.subscribe(() => {
          box.destroy();
          options.onClose?.();
        });
      },
      () => notifyError('Connection-Error'),
    );
  }

  /** The box comes with its first call; pages that must be able to ask when the line is down fetch it before. */
  load() {
    return import('./message-box.component');
  }
}
