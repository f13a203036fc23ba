/*
 * Shows popovers, an action sheet and tooltips, opened both by flags in the page and by directives
 * on a button. With a flag, the template creates the layer while the flag is true, and the layer's
 * `close` event sets it back. The directive buttons need no such state, and two of them share the
 * one `content` template.
 */
import { Component } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { PopoverComponent } from '@kit/layers/popover.component';
import { PopoverDirective } from '@kit/layers/popover.directive';
import { TooltipDirective } from '@kit/layers/tooltip.directive';

/**
 * The targets `#by-code` and `#sheet` are selectors for button ids in this same template, so an id
 * and its target must be renamed together.
 */
@Component({
  imports: [ActionSheetComponent, ButtonComponent, PopoverComponent, PopoverDirective, TooltipDirective],
  template: `
    <section>
      <h2>Popover</h2>
      <div class="row">
        <lg-button id="by-code" look="outlined" [text]="$any('By code')" (click)="open = true" />
        <lg-button look="outlined" [text]="$any('On click')" [lgPopover]="content" />
        <lg-button
          look="outlined"
          [text]="$any('On hover')"
          [lgPopover]="content"
          popoverOn="hover"
          popoverSide="above"
        />
      </div>
      @if (open) {
        <lg-popover target="#by-code" [width]="250" (close)="open = false">
          <p>Beside "#by-code"</p>
          <lg-button look="outlined" text="OK" (click)="open = false" />
        </lg-popover>
      }
      <ng-template #content>Used space: <a href="#">12 MB</a></ng-template>
    </section>
    <section>
      <h2>Action sheet</h2>
      <div class="row">
        <lg-button id="sheet" look="outlined" text="Print" (click)="sheet = true" />
        <output>{{ chosen }}</output>
      </div>
      @if (sheet) {
        <lg-action-sheet target="#sheet" [items]="commands" (close)="sheet = false" />
      }
    </section>
    <section>
      <h2>Tooltip</h2>
      <div class="row">
        <button class="lg-button outlined normal" lgTooltip="A short hint">Hover</button>
        <span class="lg-cut">This sentence has too little room here and shows whole on hover</span>
      </div>
    </section>
  `,
  styles: `
    .lg-cut {
      width: 150px;
    }
  `,
})
export default class PopoverPage {
  /**
   * Both the `close` event and the OK button must set this to false. If it stayed true, the next
   * click would change nothing and the popover couldn't open again.
   */
  protected open = false;
  protected sheet = false;
  protected chosen = '';
  /**
   * The actions are arrow functions, so they write to this page's `chosen`. The disabled entry
   * carries no action.
   */
  protected readonly commands: MenuItem[] = [
    { text: 'Print', icon: 'print', action: () => (this.chosen = 'print') },
    { text: 'Pdf-Export', icon: 'exportpdf', tone: 'orange', disabled: true },
    { text: 'Delete', icon: 'trash', tone: 'danger', separator: true, action: () => (this.chosen = 'delete') },
  ];
}
