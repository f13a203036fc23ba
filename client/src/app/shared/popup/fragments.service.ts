import { ApplicationRef, createComponent, inject, Injectable, type TemplateRef } from '@angular/core';
import type { Length } from '@kit/layers/length';
import { AdaptiveFragmentContainerComponent } from './adaptive-fragment-container.component';

export interface FragmentOptions {
  width?: Length;
  height?: Length;
  data?: unknown;
}

/** Opens a template in an adaptive container from code, where no template has a place for one. */
@Injectable({ providedIn: 'root' })
export class Fragments {
  private readonly app = inject(ApplicationRef);

  /** Opens a container. The answer closes it; `closed` is called whichever way it has gone. */
  openContainer(template: TemplateRef<unknown>, options: FragmentOptions = {}, closed = () => {}): () => void {
    const container = createComponent(AdaptiveFragmentContainerComponent, { environmentInjector: this.app.injector });
    for (const [name, value] of Object.entries({ template, ...options })) container.setInput(name, value);
    this.app.attachView(container.hostView);
    const close = () => {
      if (container.hostView.destroyed) return;
      container.destroy();
      closed();
    };
    container.instance.close.subscribe(close);
    return close;
  }
}
