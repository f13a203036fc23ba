import { Component, Input } from '@angular/core';
import { LoadingComponent } from '@shared/loading.component';

/** The ground of a page for outsiders: a white sheet in the window's middle, with none of our frame. */
@Component({
  selector: 'app-center-page-background',
  imports: [LoadingComponent],
  host: { tabindex: '0' }, // it scrolls, also by keys
  template: `
    @if (initializing) {
      <app-loading />
    }
    <ng-content />
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      display: flex;
      flex-direction: column;
      overflow-y: auto;
      outline: none;
      padding-inline: max(0px, (100vw - 1100px) / 2);
      background: var(--lg-page);
    }
    app-loading {
      margin: auto;
    }
  `,
})
export class CenterPageBackgroundComponent {
  @Input() initializing = false;
}
