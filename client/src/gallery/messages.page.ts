/*
 * Opens message boxes of several types and the three kinds of notice. Each entry in `boxes` yields
 * a button, and clicking it shows that box with callbacks that write the chosen answer to the
 * page.
 */
import { Component, inject } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { MessageBoxService, type MessageBoxOptions } from '@kit/layers/message-box.service';
import { notifyError, notifySuccess, notifyWarning } from '@kit/layers/notify';

/**
 * The boxes have no id, so they are tracked by index. The doubled backslash in the long notice
 * survives the template literal as `\n`, which Angular then reads as a line break.
 */
@Component({
  imports: [ButtonComponent],
  template: `
    <section>
      <h2>Message boxes</h2>
      <div class="row">
        @for (box of boxes; track $index) {
          <lg-button look="outlined" [text]="$any('Type ' + (box.type ?? 0))" (click)="ask(box)" />
        }
        <output>{{ answer }}</output>
      </div>
    </section>
    <section>
      <h2>Notices</h2>
      <div class="row">
        <lg-button look="outlined" [text]="$any('Success')" (click)="success('Invoice-Saved')" />
        <lg-button look="outlined" text="Warning" (click)="warning('First-Select-Row')" />
        <lg-button look="outlined" text="Error" (click)="error('Connection-Error')" />
        <lg-button
          look="outlined"
          [text]="$any('Long')"
          (click)="error($any('Row 1: no account.\\nRow 2: no account.'), 60000)"
        />
      </div>
    </section>
  `,
})
export default class MessagesPage {
  private readonly messageBox = inject(MessageBoxService);
  /**
   * Templates reach class members and not imports, so the notice functions are held as fields.
   */
  protected readonly success = notifySuccess;
  protected readonly warning = notifyWarning;
  protected readonly error = notifyError;
  protected answer = '';
  /**
   * The first entry leaves `type` out, and its button falls back to the label "Type 0".
   */
  protected readonly boxes: MessageBoxOptions[] = [
    { text: 'Invoice-Saved' },
    { type: 1, text: 'Delete-Are-You-Sure', showCloseButton: true },
    { type: 2, title: 'Delete', text: 'Delete-Are-You-Sure-Multiple', textParams: [3] },
    {
      type: 3,
      title: 'Warning',
      html: 'Some <b>markup</b><script>alert(1)</script> and a <a href="#">link</a>',
      width: 400,
    },
  ];

  /**
   * `tell('Yes')` doesn't set the answer but returns a function that does so when the box calls
   * it. The callbacks follow the spread, so they win over any in the entry, and the entry itself
   * stays unchanged. Until a callback runs, the previous answer remains on the page.
   */
  protected ask(box: MessageBoxOptions) {
    const tell = (answer: string) => () => (this.answer = answer);
    this.messageBox.show({ ...box, onOK: tell('OK'), onCancel: tell('Cancel'), onYes: tell('Yes'), onNo: tell('No') });
  }
}
