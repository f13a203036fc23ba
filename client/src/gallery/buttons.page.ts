import { Component } from '@angular/core';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';

@Component({
  imports: [ButtonComponent],
  template: `
    <section>
      <h2>Looks and tones</h2>
      @for (look of looks; track look) {
        <div class="row">
          @for (tone of tones; track tone) {
            <lg-button [look]="look" [tone]="tone" icon="save" text="Save" />
          }
          <lg-button [look]="look" tone="success" text="Save" disabled />
        </div>
      }
    </section>
    <section>
      <h2>Icons only</h2>
      <div class="row">
        <lg-button icon="doc-new" tone="orange" hint="New" shortcut="F4" look="tint" />
        <lg-button icon="edit" tone="default" hint="Edit" shortcut="F2" />
        <lg-button icon="trash" tone="danger" hint="Delete" />
        <lg-button icon="exportxlsx" tone="success" hint="Excel-Export" />
        <lg-button icon="archive" tone="purple" hint="Archive" [badge]="3" />
        <lg-button icon="print" hint="Print" disabled />
        <lg-button icon="eye" hint="View" [pressed]="down" (click)="down = !down" />
      </div>
    </section>
  `,
})
export default class ButtonsPage {
  protected readonly looks = ['filled', 'outlined', 'text', 'tint'] as const;
  protected readonly tones: ButtonTone[] = ['normal', 'default', 'success', 'danger', 'orange', 'purple', 'blue'];
  protected down = false;
}
