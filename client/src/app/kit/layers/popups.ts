import { ApplicationRef, createComponent, inject, Injectable, type TemplateRef } from '@angular/core';
import type { Length } from './length';
import { PopupComponent } from './popup.component';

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
    const popup = createComponent(PopupComponent, { environmentInjector: this.app.injector });
    popup.setInput('template', template);
    for (const [name, value] of Object.entries(options)) popup.setInput(name, value);
    this.app.attachView(popup.hostView);
    const close = () => {
      if (popup.hostView.destroyed) return;
      popup.destroy();
      closed();
    };
    popup.instance.close.subscribe(close);
    return close;
  }
}
