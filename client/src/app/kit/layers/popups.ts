import { ApplicationRef, inject, Injectable, type TemplateRef } from '@angular/core';
import type { Length } from './length';
import { PopupComponent } from './popup.component';
import { showComponent } from './show-component';

export interface PopupOptions {
  title?: Message;
  width?: Length;
  height?: Length;
  maxWidth?: Length;
  maxHeight?: Length;
  showCloseButton?: boolean;
  closeOnOutsideClick?: boolean;
  /** The value that the template gets as its implicit one. */
  data?: unknown;
}

/** Opens popups from code, where no template has a place for one. */
@Injectable({ providedIn: 'root' })
export class Popups {
  private readonly app = inject(ApplicationRef);

  /** Opens a popup. The answer closes it; `closed` is called whichever way it has gone. */
  open(template: TemplateRef<unknown>, options: PopupOptions, closed = () => {}): () => void {
    const popup = showComponent(this.app, PopupComponent, { template, ...options });
    const close = () => {
      if (popup.hostView.destroyed) return;
      popup.destroy();
      closed();
    };
    popup.instance.close.subscribe(close);
    return close;
  }
}
