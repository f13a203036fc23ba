/*
 * Lays out the buttons in their looks, tones and states, with small handlers that make their
 * effect visible. The split buttons all feed one counter, the group is bound to a period, and a
 * last button inserts a text into the area beside it. State is held in plain fields that the
 * template reads and writes.
 */
import { Component } from '@angular/core';
import { madeText } from '@common/localization/message';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';
import { ButtonGroupComponent } from '@kit/buttons/button-group.component';
import { SplitButtonComponent } from '@kit/buttons/split-button.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';

@Component({
  imports: [ButtonComponent, ButtonGroupComponent, SplitButtonComponent, TextAreaComponent],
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
    <section>
      <h2>Split button</h2>
      <div class="row">
        @for (look of looks; track look) {
          <lg-split-button icon="plus" text="Add" tone="success" [look]="look" [items]="more" (buttonClick)="add(1)" />
        }
        <output>{{ count }}</output>
      </div>
    </section>
    <section>
      <h2>Group</h2>
      <lg-button-group label="Date" [items]="periods" [(value)]="period" />
    </section>
    <section>
      <h2>A button that writes into a text</h2>
      <lg-text-area #area label="Note" live [(value)]="note" />
      <div class="row">
        <lg-button look="outlined" [text]="field" (click)="area.insert(field)" />
        <samp>{{ note }}</samp>
      </div>
    </section>
  `,
})
export default class ButtonsPage {
  /**
   * Four looks, each shown with seven tones and one disabled button, make 32 buttons. `as const`
   * keeps the literal types, so the template's loops pass on a look and not just any string.
   */
  protected readonly looks = ['filled', 'outlined', 'text', 'tint'] as const;
  protected readonly tones: ButtonTone[] = ['normal', 'default', 'success', 'danger', 'orange', 'purple', 'blue'];
  /**
   * Turned over by each click on the eye button and handed back as `pressed`, so the button itself
   * keeps no state here.
   */
  protected down = false;
  protected count = 0;
  protected readonly more = [5, 10, 20].map((count) => ({
    text: madeText(`+${count}`),
    // Each action closes over its own `count`, and the arrow keeps `this` on the page. Choosing
    // +10 after one click on the main part gives 1 + 10 = 11.
    action: () => this.add(count),
  }));
  /**
   * Text and value are the same word, so the starting `period` below must be spelled like one of
   * these to match an item.
   */
  protected readonly periods = (['Today', 'Month', 'Year'] as const).map((text) => ({ text, value: text }));
  protected period = 'Month';
  /**
   * Serves as both the caption of the button and the text it inserts, so the two cannot differ.
   */
  protected readonly field = madeText('{نام}');
  protected note = '';

  /**
   * Shared by the main part of the split buttons, which adds 1, and by their menu items.
   */
  protected add(count: number) {
    this.count += count;
  }
}
