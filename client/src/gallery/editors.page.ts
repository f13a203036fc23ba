/*
 * Puts the editors for text, numbers and choices side by side, in their ordinary, required,
 * read-only and disabled states. Boxes with two-way binding write to the page's fields, and the
 * outputs print most of these fields, so a change can be followed. Boxes with a fixed value show a
 * state and report nothing back. The text boxes stand in a form with a validation group, whose
 * submit handler counts.
 */
import { Component } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

/**
 * Two-way and one-way bindings are mixed on purpose of state: the note area receives `name` one
 * way, so it follows the text box, while typing in the note leaves `name` alone.
 */
@Component({
  imports: [
    ButtonComponent,
    CheckBoxComponent,
    NumberBoxComponent,
    RadioGroupComponent,
    SwitchComponent,
    TextAreaComponent,
    TextBoxComponent,
    ValidationGroupDirective,
  ],
  template: `
    <section>
      <h2>Text</h2>
      <form class="fields" lgValidationGroup (submit)="saved = saved + 1">
        <lg-text-box label="Name" required [(value)]="name" [maxLength]="20" showClearButton />
        <lg-text-box label="Search" placeholder="Search" icon="search" [value]="''" />
        <lg-text-box label="Description" required [value]="''" />
        <lg-text-box label="Number" readOnly [value]="'1249'" />
        <lg-text-box label="Warehouse" disabled [value]="'انبار کرج'" />
        <lg-text-box label="Mobile" mode="tel" mobile ltr [value]="'09121234567'" />
        <lg-text-box label="Password" mode="password" [value]="'secret'" [buttons]="[eye]" />
        <lg-text-box label="Card-Number" ltr mask="0000-0000-0000-0000" [(value)]="card" />
        <lg-text-area label="Note" [value]="name" />
        <lg-button class="save" submit text="Save" tone="success" look="filled" />
      </form>
      <output>{{ name }} · {{ card }} · {{ saved }}</output>
    </section>
    <section>
      <h2>Number</h2>
      <div class="fields">
        <lg-number-box label="Amount" required [format]="{ currency: 'IRR' }" [(value)]="amount" showClearButton />
        <lg-number-box label="Amount" [format]="{ currency: 'USD' }" [(value)]="dollars" />
        <lg-number-box label="Tax" format="0#.## %" [min]="0" [max]="1" [(value)]="share" />
        <lg-number-box label="Label-Width" format="0# mm" [value]="200" />
        <lg-number-box label="Number" readOnly [value]="1249" format="#" />
        <lg-number-box label="Number" disabled [value]="1249" format="#" />
      </div>
      <output>{{ amount }} · {{ dollars }} · {{ share }}</output>
    </section>
    <section>
      <h2>Choices</h2>
      <div class="fields">
        <lg-check-box label="Active" [(value)]="active" />
        <lg-check-box label="Active" readOnly [value]="true" />
        <lg-check-box label="Active" disabled [value]="true" />
        <lg-switch label="Active" [(value)]="active" />
        <lg-switch title="Active" onText="Yes" offText="No" [(value)]="active" />
        <lg-switch label="Active" readOnly [value]="true" />
        <lg-switch label="Active" disabled [value]="true" />
        <lg-radio-group label="Type" [items]="types" valueExpr="id" displayExpr="text" [(value)]="type" />
      </div>
    </section>
  `,
  styles: `
    .fields {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(150px, 1fr));
      gap: 6px 12px;
      align-items: start;
    }
    .save {
      grid-column: 1 / -1;
      justify-self: start;
    }
  `,
})
export default class EditorsPage {
  /**
   * Goes up by one for each submit event that reaches the form's handler, so the output tells
   * whether the save button got through.
   */
  protected saved = 0;
  /**
   * Eleven characters, which leaves room for nine more under the box's `maxLength` of 20.
   */
  protected name = 'فاکتور 1404';
  /**
   * Ten digits for a mask with sixteen places, so the box starts out partly filled.
   */
  protected card = '6037991234';
  /**
   * Null is part of the type of these three, as a number box can be without a value; the output
   * then prints nothing in that place.
   */
  protected amount: number | null = 4850000;
  protected dollars: number | null = 570.5;
  /**
   * Held as a fraction of one: 0.025 is 2.5 %, and the limits 0 and 1 of the box are 0 and 100 %.
   */
  protected share: number | null = 0.025;
  /**
   * Bound both ways to the check box and to two switches, so turning one turns the other two.
   */
  protected active = true;
  /**
   * Matched against `id` by way of `valueExpr`, so 1 selects the first of the types below; the
   * page holds the id, not the item.
   */
  protected type = 1;
  protected readonly types = [
    { id: 1, text: 'نقدی' },
    { id: 2, text: 'اعتباری' },
  ];
  /**
   * `as const` keeps `icon` and `hint` as literal types, where a plain object would widen them to
   * string.
   */
  protected readonly eye = { icon: 'eye', hint: 'View', click: () => {} } as const;
}
