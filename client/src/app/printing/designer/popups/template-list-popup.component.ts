/*
 * Shows the stored forms that the parent passes in and reports what the user wants done with them.
 * It loads, copies and deletes nothing itself: each button emits the id of its form, and the
 * choice of another kind emits that kind. The parent answers by setting `type`, `files` and
 * `loading` anew.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { PrintFormType } from '@common/print/form-type';
import { templateKinds } from '@common/print/template-kinds';
import type { TemplateName } from '@core/api/form-designer.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

/**
 * `Object.entries` gives its keys as plain strings, hence the cast. A kind added to
 * `templateKinds` appears in the list without a change here.
 */
export const formTypes = Object.entries(templateKinds).map(([id, { title }]) => ({
  id: id as PrintFormType,
  text: title,
}));

/** The list of the stored forms of one kind. */
@Component({
  selector: 'app-template-list-popup',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    SelectBoxComponent,
    StateComponent,
    WholeNumbersDirective,
  ],
  template: `
    <app-adaptive-fragment-container [width]="450" height="auto" (close)="close.emit()">
      <ng-template #template>
        <app-app-header title="List" [applyTitle]="false" [loading]="loading" (backClick)="close.emit()" />
        <lg-select-box
          label="Type"
          appLocalizeSelectBox
          valueExpr="id"
          displayExpr="text"
          [items]="formTypes"
          [value]="type"
          (valueChange)="typeChange.emit($event)"
        />
        <div class="files">
          @for (file of files; track file.id) {
            <div class="file">
              <button type="button" class="lg-cut" [disabled]="loading" (click)="open.emit(file.id)">
                <span [lgWholeNumbers]="file.name | localDigits"></span>
              </button>
              <lg-button icon="copy" hint="Copy" [disabled]="loading" (click)="copyClick.emit(file.id)" />
              <lg-button icon="trash" hint="Delete" tone="danger" [disabled]="loading" (click)="delete.emit(file.id)" />
            </div>
          } @empty {
            @if (!loading) {
              <lg-state text="Nothing-To-Display" />
            }
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    lg-select-box {
      display: block;
      padding: var(--lg-gap) var(--lg-pad);
    }
    .files {
      height: 300px;
      flex: auto;
      overflow: auto;
    }
    .file {
      display: flex;
      align-items: center;
      padding: 4px var(--lg-pad);
      border-top: 1px solid var(--lg-line);
    }
    .file:hover {
      background: var(--lg-hover);
    }
    .file > button {
      flex: auto;
      align-self: stretch;
      font-weight: 500;
    }
  `,
})
export class TemplateListPopupComponent {
  /**
   * Bound one way: a choice in the box is only emitted and not stored here, so the parent has to
   * set this to the new kind.
   */
  @Input({ required: true }) type!: PrintFormType;
  /**
   * The rows are tracked by `id`, so no two files may share one. An empty list shows its message
   * only when nothing is loading, so that it isn't taken for the result too early.
   */
  @Input() files: TemplateName[] = [];
  /**
   * Disables opening, copying and deleting in each row, which keeps a second request from being
   * started there while one is running. The box for the kind stays usable.
   */
  @Input() loading = false;
  @Output() readonly typeChange = new EventEmitter<PrintFormType>();
  @Output() readonly open = new EventEmitter<number>();
  @Output() readonly copyClick = new EventEmitter<number>();
  /**
   * Emitted at the first click, without a question; if one is wanted, the parent has to ask it.
   */
  @Output() readonly delete = new EventEmitter<number>();
  /**
   * Comes from the back button as well as from the container. Opening a form doesn't emit it, so
   * after `open` the parent decides whether the list goes.
   */
  @Output() readonly close = new EventEmitter<void>();
  /**
   * A template sees only the members of its class, so the constant needs a field here.
   */
  protected readonly formTypes = formTypes;
}
