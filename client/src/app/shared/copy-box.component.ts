import { Component, type ElementRef, Input, ViewChild } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { BoxComponent, type EditorButton } from '@kit/editors/box.component';
import { FieldComponent } from '@kit/editors/field.component';
import { notifyError, notifySuccess } from '@kit/layers/notify';

let count = 0;

/** A box with a link or key to be copied. The text stands exactly as it is, in Latin digits too. */
@Component({
  selector: 'app-copy-box',
  host: { '[attr.title]': 'null' },
  imports: [BoxComponent, FieldComponent, TranslatePipe],
  template: `
    <lg-field [label]="label" [for]="id">
      <lg-box readOnly [buttons]="text ? buttons : []">
        <input
          #input
          readonly
          dir="ltr"
          [id]="id"
          [value]="text"
          [attr.aria-label]="label ? null : (title | translate)"
          (click)="copy()"
        />
      </lg-box>
    </lg-field>
  `,
})
export class CopyBoxComponent {
  @Input({ required: true }) text = '';
  @Input() label: Message = '';
  /** The name of the box for screen readers when no label stands above it. */
  @Input() title: Message = '';

  protected readonly id = `app-copy-box-${++count}`;
  protected readonly buttons: EditorButton[] = [{ icon: 'copy', hint: 'Copy', click: () => this.copy() }];
  @ViewChild('input') private readonly input!: ElementRef<HTMLInputElement>;

  copy(): void {
    if (!this.text) return;
    this.input.nativeElement.focus();
    this.input.nativeElement.select();
    // Unlike the clipboard's own interface, this command works on addresses without https too.
    if (document.execCommand('copy')) notifySuccess('Copy-Successful', 2000);
    else notifyError('Copy-Failed', 2000);
  }
}
