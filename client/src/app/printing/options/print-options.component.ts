/*
 * Draws the print options from the popup handed in and writes the choices straight into its
 * fields, so it keeps no state of its own. Paper, flags and select appear only if the popup
 * describes them. Once a template is chosen, with a `reportFileId` other than 0, these controls
 * are disabled. OK needs a paper option or a chosen template, so a popup without paper can't print
 * until a template is picked. OK leads to `print()`, which closes the popup, stores the choices
 * and sends the request, while back and close only call `backClick()`.
 */
import { Component, Input } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { apartFromForm } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { TemplateSelectComponent } from '../template-select.component';
import type { PrintPopup } from './print-popup';

/** The view of every `PrintPopup`. */
@Component({
  selector: 'app-print-options',
  providers: [apartFromForm],
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CheckBoxComponent,
    LocalizeSelectBoxDirective,
    SelectBoxComponent,
    TemplateSelectComponent,
    TranslatePipe,
  ],
  template: `
    @if (popup.visible) {
      <app-adaptive-fragment-container [width]="400" height="auto" (close)="popup.backClick()">
        <ng-template #template>
          @let designed = popup.template.reportFileId !== 0;
          <app-app-header
            title="Print-Settings"
            showOK
            [applyTitle]="false"
            [loading]="popup.loading"
            [disableOK]="!popup.options.paper && !designed"
            (okClick)="popup.print()"
            (backClick)="popup.backClick()"
          />
          <div class="options">
            @if (popup.offersTemplates) {
              <app-template-select [choice]="popup.template" />
            }
            @if (!popup.options.paper && popup.template.reportFiles.length === 1) {
              <p>{{ 'Print-Needs-Form' | translate }}</p>
            }
            @if (popup.options.paper) {
              <lg-select-box
                label="Paper-Kind"
                appLocalizeSelectBox
                [items]="popup.paperSizes"
                [disabled]="designed"
                [(value)]="popup.paperSize"
              />
            }
            @for (flag of popup.flagNames; track flag) {
              @let label = popup.options.flags![flag].label;
              <lg-check-box [disabled]="designed" [label]="label" [(value)]="popup.flags[flag]" />
            }
            @if (popup.options.select; as select) {
              <lg-select-box
                appLocalizeSelectBox
                [label]="select.label"
                [items]="select.items"
                [disabled]="designed"
                [value]="select.items[popup.selected]"
                (valueChange)="popup.selected = select.items.indexOf($event)"
              />
            }
          </div>
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
  styles: `
    .options {
      display: grid;
      gap: var(--lg-gap);
      padding: var(--lg-pad);
    }
    p {
      margin: 0;
      color: var(--lg-ink-2);
    }
  `,
})
export class PrintOptionsComponent {
  /**
   * The host passes itself in, and `any` lets one view serve popups with different flag names. The
   * host's `options` are set in its `ngOnChanges`, so they must be there before `visible` lets the
   * template read them. The select shows items but keeps a place: picking the third sets
   * `selected` to 2.
   */
  @Input({ required: true }) popup!: PrintPopup<any>;
}
