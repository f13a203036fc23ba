/*
 * Offers a border's width and line style in two select boxes and hands each choice on to the
 * parent. A choice is first written into the component's own input and then emitted, so `width`
 * and `lineStyle` can be bound both ways. What the choice is applied to is left to the parent.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { type BorderStyle, borderStyles } from '@common/print/template';
import { FieldComponent } from '@kit/editors/field.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';

/**
 * Message keys, which the sample template translates. A style added to `borderStyles` needs an
 * entry here too, or its name is undefined.
 */
const names = { solid: 'Solid', dashed: 'Dashed', dotted: 'Dotted' };

/** The fields for the width and the style of one side of a border, or of all. */
@Component({
  selector: 'app-rg-border-setting',
  imports: [FieldComponent, LocalizeSelectBoxDirective, SelectBoxComponent, TranslatePipe],
  template: `
    <lg-field [label]="label">
      <div class="pickers" [class.ver]="direction === 'ver'">
        <lg-select-box
          title="Width"
          [items]="items"
          [disabled]="disabled"
          [value]="width"
          (valueChange)="widthChange.emit((width = $event))"
        />
        <lg-select-box
          title="Type"
          appLocalizeSelectBox
          valueExpr="style"
          displayExpr="name"
          [items]="styles"
          [itemTemplate]="sample"
          [disabled]="disabled"
          [value]="lineStyle"
          (valueChange)="lineStyleChange.emit((lineStyle = $event))"
        />
      </div>
    </lg-field>
    <ng-template #sample let-item>
      <div class="sample" [style.border-bottom-style]="item.style">{{ item.name | translate }}</div>
    </ng-template>
  `,
  styles: `
    .pickers {
      display: grid;
      grid-template-columns: 70px minmax(0, 1fr);
      gap: 4px;
    }
    .ver {
      grid-template-columns: minmax(0, 1fr);
    }
    .sample {
      flex: auto;
      border-bottom: 3px solid var(--lg-ink);
    }
  `,
})
export class BorderSettingComponent {
  @Input() label: Message = '';
  @Input() width = 1;
  @Input() lineStyle: BorderStyle = 'solid';
  /**
   * With "hor" the width gets 70 pixels and the style the rest of the row; with "ver" the boxes
   * stand one below the other.
   */
  @Input() direction: 'hor' | 'ver' = 'hor';
  @Input() disabled = false;
  @Input() items = [0, 1, 2, 3, 4, 5];
  @Output() readonly widthChange = new EventEmitter<number>();
  @Output() readonly lineStyleChange = new EventEmitter<BorderStyle>();
  /**
   * Turns "dashed" into { style: 'dashed', name: 'Dashed' }: `valueExpr` takes the first as the
   * value, and the sample draws the second above a line of that style.
   */
  protected readonly styles = borderStyles.map((style) => ({ style, name: names[style] }));
}
