import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { LoadingComponent } from './loading.component';

/** Stands in place of a page until its first data is there; where that could not be loaded, it offers another try. */
@Component({
  selector: 'app-first-load',
  imports: [ButtonComponent, LoadingComponent, StateComponent],
  template: `
    @if (failed) {
      <lg-state error text="Load-Failed" role="alert">
        <lg-button look="outlined" icon="refresh" text="Try-Again" (click)="again.emit()" />
      </lg-state>
    } @else {
      <app-loading />
    }
  `,
})
export class FirstLoadComponent {
  @Input({ transform: booleanAttribute }) failed = false;
  @Output() readonly again = new EventEmitter<void>();
}
