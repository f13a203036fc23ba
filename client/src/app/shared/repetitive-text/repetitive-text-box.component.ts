/*
 * Joins a text box with a popup in which saved descriptions are picked, added and deleted. The
 * texts come from a store shared through the session, so what one box adds or deletes shows in the
 * others too. Typed and picked texts both pass through `change`, which keeps `value` and tells the
 * host; a pick also writes to the grid's cell, if there is one, and closes the popup. The store is
 * fetched at initialisation, before the template of the popup can read it.
 */
import {
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  numberAttribute,
  type OnDestroy,
  type OnInit,
  Output,
  TemplateRef,
  ViewChild,
} from '@angular/core';
import { SettingService } from '@core/api/setting.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { EditorButton } from '@kit/editors/box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { enterField } from '@kit/editors/type-on';
import { ProgressComponent } from '@kit/layers/progress.component';
import { StateComponent } from '@kit/layers/state.component';
import type { CellInfo } from '@kit/types';
import { type ValidationSettings, ValidatorDirective } from '@kit/validation/validator.directive';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { Fragments } from '../popup/fragments.service';
import { RepetitiveDescriptionStore } from './repetitive-description-store';

/** A text box that offers the business's saved descriptions, on a form or as the editor of a grid's cell. */
@Component({
  selector: 'app-repetitive-text-box',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    LocalDigitsPipe,
    ProgressComponent,
    StateComponent,
    TextBoxComponent,
    ValidatorDirective,
  ],
  template: `
    <lg-text-box
      #box
      title="Description"
      [label]="label"
      [appValidator]="validator"
      [maxLength]="maxLength"
      [readOnly]="readOnly"
      [buttons]="box.readOnly ? [] : openButton"
      [value]="value"
      (valueChange)="change($event); onChange.emit($event)"
    />
    <ng-template #popup>
      <app-app-header title="Repetitive-Description" [applyTitle]="false" (backClick)="close()" />
      @if (store.loading) {
        <lg-progress />
      }
      <lg-text-box
        #entry
        class="new"
        title="Description"
        live
        [maxLength]="200"
        [disabled]="!store.loaded"
        [buttons]="addButton"
        [(value)]="description"
        (keydown.enter)="add()"
      />
      <ul>
        @for (text of store.list; track text) {
          <li>
            <button type="button" class="pick" (click)="pick(text)">{{ text | localDigits }}</button>
            <lg-button icon="trash" tone="danger" hint="Delete" (click)="store.remove(text)" />
          </li>
        }
      </ul>
      @if (store.loaded && !store.list.length) {
        <lg-state text="Nothing-To-Display" />
      }
    </ng-template>
  `,
  styles: `
    .new {
      display: block;
      padding: 12px var(--lg-pad);
    }
    ul {
      margin: 0;
      padding: 0 var(--lg-pad) var(--lg-pad);
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      border-top: 1px solid var(--lg-line);
    }
    .pick {
      flex: 1;
      min-height: var(--lg-option);
      padding: 4px 0;
      overflow-wrap: anywhere;
      text-align: start;
      &:hover {
        color: var(--lg-accent);
      }
    }
  `,
})
export class RepetitiveTextBoxComponent implements OnInit, OnDestroy {
  @Input() value = '';
  @Input() label: Message = '';
  @Input({ transform: numberAttribute }) maxLength = 0;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() validator: ValidationSettings = {};
  @Input({ required: true }) businessUser!: BusinessUser;
  /** The year is taken as all selects take it, but the descriptions are the business's, whatever the year. */
  @Input() financialYear: FinancialYear | null = null;
  /** The cell that the box edits; a picked description is written into it. */
  @Input() gridCellInfo: CellInfo | null = null;
  /**
   * Raised for typed and for picked texts alike, so a two-way binding on `value` follows both.
   */
  @Output() readonly valueChange = new EventEmitter<string>();
  /** Tells that typing has ended with another text; a picked description doesn't raise it. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts know
  @Output() readonly onChange = new EventEmitter<string>();

  /**
   * Static, since the template stands at the top level and is there from the start; it is only
   * rendered once `open` hands it on.
   */
  @ViewChild('popup', { static: true }) private readonly popup!: TemplateRef<unknown>;
  /**
   * Stands inside the popup's template, so it is undefined until the popup has been opened.
   * Without `read` the query would give the text box component instead of its element, in which
   * `add` looks for the input.
   */
  @ViewChild('entry', { read: ElementRef }) private readonly entry!: ElementRef<HTMLElement>;
  /**
   * The template hands this button to the box only while the box isn't read-only; a read-only box
   * therefore offers no way into the popup.
   */
  protected readonly openButton: EditorButton[] = [
    { icon: 'menu', hint: 'Repetitive-Description', shortcut: 'Alt+ArrowDown', click: () => this.open() },
  ];
  protected readonly addButton: EditorButton[] = [
    { icon: 'plus', hint: 'Add', tone: 'success', click: () => this.add() },
  ];
  /**
   * Set in `ngOnInit`, because it needs the `businessUser` input, which has no value yet while the
   * fields are being initialised.
   */
  protected store!: RepetitiveDescriptionStore;
  protected description = '';
  /**
   * Does nothing until `open` replaces it with the function that closes the popup, so
   * `ngOnDestroy` may call it even if the popup was never opened.
   */
  protected close = () => {};
  private readonly fragments = inject(Fragments);
  private readonly sessionService = inject(SessionService);
  private readonly settingService = inject(SettingService);

  ngOnInit(): void {
    this.store = RepetitiveDescriptionStore.of(this.sessionService, this.settingService, this.businessUser.business);
    this.store.load();
  }

  /**
   * The popup is opened through a service, so the box closes it itself when it goes, for example
   * with the grid's cell editor.
   */
  ngOnDestroy(): void {
    this.close();
  }

  /**
   * Sets `value` before it emits. While typing, the template calls this first and raises
   * `onChange` after it, so a host that handles `onChange` has already received the text through
   * `valueChange`.
   */
  protected change(value: string): void {
    this.value = value;
    this.valueChange.emit(value);
  }

  private open(): void {
    // Does nothing if the list is there or on its way; after a failed first load, opening the
    // popup is what tries again.
    this.store.load();
    this.close = this.fragments.openContainer(this.popup, { width: 400 });
  }

  /** Adds what was typed, and lets the next description take its place. */
  protected add(): void {
    // An empty text is ignored by the store, and one that is already listed isn't doubled. The
    // popup stays open, so several descriptions can be added in a row, and the keyboard doesn't
    // wait for the server's answer.
    this.store.add(this.description);
    enterField(this.entry.nativeElement.querySelector('input')!);
  }

  /** Takes a description. The keyboard returns to the box, and goes on from there: in a grid its cell stays open. */
  protected pick(text: string): void {
    this.change(text);
    // On a form there is no cell, and `change` alone has delivered the text.
    this.gridCellInfo?.setValue(text);
    this.close();
  }
}
