import { Component } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopupComponent } from '@kit/layers/popup.component';

@Component({
  imports: [ButtonComponent, PopupComponent],
  template: `
    <section>
      <h2>Popup</h2>
      <div class="row">
        <lg-button look="outlined" text="With a title" (click)="small = true" />
        <lg-button look="outlined" text="Without a title" (click)="large = true" />
      </div>
    </section>
    @if (small) {
      <lg-popup title="Download" width="400px" maxWidth="90%" (close)="small = false">
        <p>As high as its content, moved by its title.</p>
        <lg-button look="outlined" text="Another one above" (click)="large = true" />
      </lg-popup>
    }
    @if (large) {
      <lg-popup width="90%" height="80%" [maxWidth]="700" closeOnOutsideClick (close)="large = false">
        <h2>Own heading</h2>
        <p>Its content has its own way back. A click outside closes this one.</p>
        <lg-button look="outlined" text="Back" (click)="large = false" />
      </lg-popup>
    }
  `,
})
export default class PopupPage {
  protected small = false;
  protected large = false;
}
