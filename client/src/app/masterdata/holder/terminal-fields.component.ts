/*
 * Shows three text boxes of at most 20 characters that write straight into the record they are
 * given. The host has no box of its own, so they take their places in the layout around them.
 */
import { Component, Input } from '@angular/core';
import type { Bank } from '@core/models/bank';
import type { Cash } from '@core/models/cash';
import { TextBoxComponent } from '@kit/editors/text-box.component';

/** How the tax office knows the card terminal of a bank account or cash desk. */
@Component({
  selector: 'app-terminal-fields',
  imports: [TextBoxComponent],
  template: `
    <lg-text-box ltr label="Tax-Payment-Switch" [maxLength]="20" [(value)]="record.taxPaymentSwitch" />
    <lg-text-box ltr label="Tax-Terminal-Number" [maxLength]="20" [(value)]="record.taxTerminalNumber" />
    <lg-text-box ltr label="Tax-Acceptance-Number" [maxLength]="20" [(value)]="record.taxAcceptanceNumber" />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class TerminalFieldsComponent {
  /**
   * The caller's own object, changed in place: there is no copy and no output here.
   */
  @Input({ required: true }) record!: Bank | Cash;
}
