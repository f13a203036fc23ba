/*
 * Lets the user edit one row on a full page. Whenever an input changes, the columns are split by
 * `allowEditing`: those without it become plain text, the others become fields for the editors of
 * `editTemplate`. Editors write straight into `row` through their field's `cellInfo`, so a parent
 * that wants leaving to discard the changes must pass a copy. Leaving goes through the tracker,
 * deleting through a question and OK through the validation group; the parent acts on the
 * resulting events.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { Questions } from '@core/questions';
import { Utils } from '@core/utils';
import { FieldComponent } from '@kit/editors/field.component';
import { columnId, GridColumn } from '@kit/grid/grid-column';
import type { CellInfo } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { FullPagePanelComponent } from '../popup/full-page-panel.component';
import { FactComponent } from '../records/fact.component';
import { UnsavedChangesTracker } from '../unsaved-changes/unsaved-changes-tracker';
import type { EditableColumn } from './editable-column';
import { PlaceDirective } from './place.directive';

/** The form of one row on a page of its own: a field for each column, in the page's own editors. */
@Component({
  selector: 'app-row-form',
  imports: [
    AppHeaderComponent,
    FactComponent,
    FieldComponent,
    FullPagePanelComponent,
    NgTemplateOutlet,
    PlaceDirective,
    ValidationGroupDirective,
  ],
  template: `
    <app-full-page-panel (close)="leave()">
      <app-app-header
        [title]="isNew ? 'Add-Row' : 'Edit'"
        showOK
        [showDelete]="canDelete"
        [applyTitle]="false"
        (backClick)="leave()"
        (deleteClick)="delete()"
        (okClick)="confirm()"
      />
      <div class="fields" lgValidationGroup>
        @if (known.length) {
          <div class="known">
            @for (column of known; track column.id) {
              <app-fact [label]="column.options.caption ?? ''" [value]="column.text(row)" />
            }
          </div>
        }
        @for (field of fields; track field.template) {
          <lg-field [label]="field.caption">
            <ng-container
              appPlace
              #place="appPlace"
              [ngTemplateOutlet]="editTemplate"
              [ngTemplateOutletContext]="{ $implicit: field }"
              [ngTemplateOutletInjector]="place.injector"
            />
          </lg-field>
        }
      </div>
    </app-full-page-panel>
  `,
  styles: `
    .fields {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: 16px;
      min-height: 0;
      padding: 16px;
      overflow: auto;
    }
    .known {
      display: flex;
      flex-wrap: wrap;
      gap: 8px 24px;
    }
  `,
})
export class RowFormComponent implements OnChanges {
  @Input({ required: true }) row!: object;
  @Input() isNew = false;
  @Input() canDelete = false;
  @Input({ required: true }) columns: EditableColumn[] = [];
  @Input({ required: true }) editTemplate: TemplateRef<unknown> | null = null;
  /**
   * Emitted after the value has been written, so a listener already finds it in the row.
   */
  @Output() readonly changed = new EventEmitter<void>();
  /** Tells that the row is confirmed and all its fields are right. */
  @Output() readonly confirmed = new EventEmitter<void>();
  /** Tells that the user wants the row gone. */
  @Output() readonly deleted = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  /** The columns that can't be changed here, which stand as text above the fields. */
  protected known: GridColumn[] = [];
  /**
   * `template` is the column's `dataField` and also the key by which the loop tracks the fields,
   * so no two editable columns may share one.
   */
  protected fields: { template: string; caption: Message; cellInfo: CellInfo }[] = [];

  private readonly questions = inject(Questions);
  private readonly tracker = new UnsavedChangesTracker();

  /**
   * Runs for a change of any input, but not for edits inside the same `row` object. A new
   * `columns` array therefore rebuilds the fields and resets the snapshot in the middle of
   * editing.
   */
  ngOnChanges() {
    this.known = this.columns
      .filter(({ allowEditing }) => !allowEditing)
      .map((column) => new GridColumn(columnId(column), column));
    // An editable column without a `dataField` lands in neither list: of `{dataField: 'a',
    // allowEditing: true}`, `{dataField: 'b'}` and `{allowEditing: true}`, the first becomes a
    // field, the second a text, and the third is not shown.
    this.fields = this.columns.flatMap(({ dataField, caption = '', allowEditing }) =>
      dataField && allowEditing
        ? [{ template: dataField, caption, cellInfo: new FieldInfo(this.row, dataField, this.changed, this.tracker) }]
        : [],
    );
    // An object with `toJSON` instead of a finished array, so that serialising it later reads the
    // values of that moment.
    this.tracker.resetSnapshot({ toJSON: () => this.fields.map(({ cellInfo }) => cellInfo.value) });
  }

  protected leave(): void {
    this.tracker.requestLeave(() => this.close.emit());
  }

  /** Asks first, for the command lies beside OK. */
  protected delete(): void {
    this.questions.askDelete(1, () => this.deleted.emit());
  }

  /**
   * When validation fails nothing is emitted and the form stays open.
   */
  protected confirm(): void {
    if (this.group.validate().isValid) this.confirmed.emit();
  }
}

/** A field of the row for its editor; it is read anew each time, for one field may change another. */
class FieldInfo implements CellInfo {
  constructor(
    readonly data: object,
    private readonly path: string,
    private readonly changed: EventEmitter<void>,
    private readonly tracker: UnsavedChangesTracker,
  ) {}

  get key() {
    return this.data;
  }

  get value() {
    return Utils.parseValue(this.data, this.path);
  }
  set value(value: any) {
    this.setValue(value);
  }

  /**
   * An arrow function, so that an editor can hand it on as a callback without losing `this`.
   */
  setValue = (value: unknown) => {
    Utils.setValue(this.data, this.path, value);
    this.changed.emit();
  };

  /**
   * Writes and emits as `setValue` does, but inside a callback of the tracker, which can thus tell
   * this write from an ordinary one.
   */
  preset = (value: unknown) => this.tracker.preset(() => this.setValue(value));
}
