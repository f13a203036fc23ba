/*
 * Opens popups in two ways: declared in the template behind a flag, or from code through the
 * `Popups` service. The declared ones disappear when their flag turns false. The one opened from
 * code has no flag; the function that closes it is kept in `close`, for the button inside its own
 * template to call.
 */
import { Component, inject, type TemplateRef } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { type PopupOptions, Popups } from '@kit/layers/popups';

@Component({
  imports: [ButtonComponent, PopupComponent, TextBoxComponent],
  template: `
    <section>
      <h2>Popup</h2>
      <div class="row">
        <lg-button look="outlined" [text]="$any('With a title')" (click)="small = true" />
        <lg-button look="outlined" [text]="$any('Without a title')" (click)="large = true" />
        <lg-button look="outlined" [text]="$any('From code')" (click)="openFromCode(fromCode)" />
        <output>{{ closed }}</output>
      </div>
    </section>
    <ng-template #fromCode let-name>
      <p>Opened for {{ name }}</p>
      <lg-button look="outlined" text="Done" (click)="close()" />
    </ng-template>
    @if (small) {
      <lg-popup title="Download" width="400px" maxWidth="90%" (close)="small = false">
        <p>As high as its content, moved by its title.</p>
        <p><lg-text-box label="Name" [(value)]="name" /></p>
        <lg-button look="outlined" [text]="$any('Another one above')" (click)="large = true" />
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
  /**
   * Kept on the page rather than in the popup, so the typed name is still there when the popup is
   * opened again.
   */
  protected name = '';
  protected small = false;
  /**
   * Separate from `small`, because the small popup has a button that opens the large one above it.
   * Closing the large one leaves the small one open.
   */
  protected large = false;
  protected closed = '';
  /**
   * Does nothing until `openFromCode` replaces it, so the template has a function to call from the
   * start.
   */
  protected close = () => {};
  private readonly popups = inject(Popups);

  protected openFromCode(template: TemplateRef<unknown>) {
    const options: PopupOptions = { title: 'Information', width: 300, data: 'you' };
    // The template reads `close` at the moment of the click, so its Done button uses the function
    // stored here. The last argument runs separately and reports the closing on the page.
    this.close = this.popups.open(template, options, () => (this.closed = 'closed'));
  }
}
