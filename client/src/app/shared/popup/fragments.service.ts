import { ApplicationRef, inject, Injectable, type TemplateRef } from '@angular/core';
import type { Length } from '@kit/layers/length';
import { showComponent } from '@kit/layers/show-component';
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
    const container = showComponent(this.app, AdaptiveFragmentContainerComponent, { template, ...options });
    const close = () => {
      if (container.hostView.destroyed) return;
      container.destroy();
      closed();
    };
    container.instance.close.subscribe(close);
    return close;
  }
}
