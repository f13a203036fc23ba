/*
 * Shows the chosen category in a drop-down box and offers the tree in its popup, or in a full page
 * panel on mobile. The component loads the list itself whenever the type changes and lends it to
 * the tree, which is drawn from one shared template in both places. A choice goes from the tree's
 * focus through okClicked() to the box, whose valueChange stores and emits it. The session must
 * hold a business user and a financial year before the type is set, for load() reads both without
 * a check.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnChanges,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { CategoryType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { CategoryService } from '@core/api/category.service';
import { askAgain } from '@core/ask-again';
import type { Category } from '@core/models/category';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { tellEntered } from '@kit/editors/entered';
import { DropDownBoxComponent } from '@kit/select/drop-down-box.component';
import type { ValidationRule } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FullPagePanelComponent } from '@shared/popup/full-page-panel.component';
import { awaitList } from '@shared/select/awaited-lists';
import { requiredSelect } from '@shared/select/required-select';
import type { Subscription } from 'rxjs';
import { CategoryFragmentComponent } from './category-fragment.component';

/** A select for a category of a tree, which outside select mode can be changed meanwhile. */
@Component({
  selector: 'app-category-select',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    CategoryFragmentComponent,
    DropDownBoxComponent,
    FullPagePanelComponent,
    NgTemplateOutlet,
  ],
  template: `
    <ng-template #tree>
      <app-category-fragment
        loaded
        [type]="type"
        [selectMode]="selectMode"
        [height]="mobile ? 'auto' : 250"
        [focusedCategory]="startAt"
        [categories]="categories"
        (categorySelected)="selected($event)"
        (enterPressed)="entered()"
      />
    </ng-template>
    <lg-drop-down-box
      placeholder="Select"
      title="Category"
      showClearButton
      [label]="label"
      [fullPage]="mobile"
      [dropDownWidth]="300"
      [displayExpr]="display"
      [required]="required"
      [rules]="rules"
      [readOnly]="readOnly"
      [disabled]="disabled"
      [value]="category"
      [opened]="popupOpened"
      (openedChange)="openedChange($event)"
      (valueChange)="categoryChange.emit((category = $event))"
    >
      <ng-template>
        <div role="presentation" (keydown.f8)="$event.preventDefault(); $event.stopPropagation(); okClicked()">
          <ng-container [ngTemplateOutlet]="tree" />
          @if (!selectMode) {
            <div class="answers">
              <lg-button text="OK" shortcut="F8" look="filled" tone="success" (click)="okClicked()" />
              <lg-button text="Cancel" look="outlined" (click)="popupOpened = false" />
            </div>
          }
        </div>
      </ng-template>
    </lg-drop-down-box>
    @if (mobile && popupOpened) {
      <app-full-page-panel (close)="popupOpened = false">
        <app-app-header
          title="Select-Category"
          [showOK]="true"
          [applyTitle]="false"
          (okClick)="okClicked()"
          (backClick)="popupOpened = false"
        />
        <div class="page"><ng-container [ngTemplateOutlet]="tree" /></div>
      </app-full-page-panel>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .answers {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--lg-gap);
      margin-top: var(--lg-gap);
    }
    .page {
      padding: var(--lg-gap) var(--lg-pad);
    }
  `,
})
export class CategorySelectComponent implements OnChanges {
  @Input({ required: true }) type!: CategoryType;
  @Input() label: Message = '';
  @Input() category: Category | null = null;
  @Input({ transform: booleanAttribute }) required = false;
  /** Whether the tree is for picking only; on the desktop a click chooses at once. */
  @Input({ transform: booleanAttribute }) selectMode = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  @Output() readonly categoryChange = new EventEmitter<Category | null>();
  /** Tells all categories, when they are there: a new record begins with the first. */
  @Output() readonly loaded = new EventEmitter<Category[]>();

  /**
   * Present once the view has been created, which focus() and okClicked() rely on.
   */
  @ViewChild(DropDownBoxComponent) private readonly box!: DropDownBoxComponent<Category>;
  @ViewChild(CategoryFragmentComponent) private readonly tree?: CategoryFragmentComponent;
  /**
   * The same tree as its DOM element, which openedChange() needs to find the node that takes the
   * focus.
   */
  @ViewChild(CategoryFragmentComponent, { read: ElementRef }) private readonly treeElement?: ElementRef<HTMLElement>;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /** The categories are held here, since the tree exists only while it is shown. */
  protected categories: Category[] = [];
  protected rules: ValidationRule[] = [];
  protected popupOpened = false;
  private loading?: Subscription;
  private readonly categoryService = inject(CategoryService);
  private readonly session = inject(SessionService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  /** The tree knows the path as it is now: the category may have been renamed there, or one above it. */
  protected readonly display = (category: Category | null) =>
    translator().convertDigits((this.nodeOf(category) ?? category)?.fullPath ?? '');

  ngOnChanges({ type }: SimpleChanges): void {
    // Built anew at a change of any input, since required may be the one that changed. The list is
    // asked for again just for another type.
    this.rules = requiredSelect(this.required, 'Category');
    if (type) this.load();
  }

  focus(): void {
    this.box.focus();
  }

  /** The node of the chosen category. */
  protected get startAt(): Category | null {
    // The tree is given an object of its own list, because the category from outside may be a
    // different object with the same id. Null until the list has come.
    return this.nodeOf(this.category);
  }

  protected openedChange(opened: boolean): void {
    this.popupOpened = opened;
    if (!opened) return;
    // An empty list may mean that loading has not finished or brought nothing. In both cases
    // load() drops a running request and asks again.
    if (!this.categories.length) this.load();
    // The tree is not drawn yet when the box reports its opening, so the focus has to wait for the
    // next render. This runs outside an injection context, hence the explicit injector. The
    // element with tabindex 0 is the one sought, and if there is none nothing happens.
    const enter = () => this.treeElement?.nativeElement.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
    if (!this.mobile) afterNextRender(enter, { injector: this.injector });
  }

  protected selected(category: Category | null): void {
    // In select mode on the desktop the click itself is the answer. Otherwise the tree just moves
    // its focus, and OK, F8 or Enter confirms.
    if (category && this.selectMode && !this.mobile) this.okClicked();
    // A deleted category cannot stay chosen.
    if (!category && this.category && !this.categories.some(({ id }) => id === this.category!.id)) {
      this.categoryChange.emit((this.category = null));
    }
  }

  protected entered(): void {
    // The choice is made first, so that whoever is told of the Enter key finds the new category
    // already in place.
    this.okClicked();
    tellEntered(this.host);
  }

  protected okClicked(): void {
    // Does nothing while the popup is closed. If no node has the focus, the present choice is
    // picked again, so OK never clears it. The new value is not stored here but in the box's
    // valueChange.
    if (this.popupOpened) this.box.pick(this.tree?.focusedCategory ?? this.category);
  }

  private nodeOf(category: Category | null): Category | null {
    // Compares ids, not objects, since each loading makes new ones. For null the id sought is
    // undefined, which finds nothing.
    return this.categories.find(({ id }) => id === category?.id) ?? null;
  }

  private load(): void {
    const { business } = this.session.getCurrentBusinessUser().value!;
    // Ends the former request, so that a late answer for the previous type cannot replace the list
    // of the present one.
    this.loading?.unsubscribe();
    this.loading = this.categoryService
      .list(business, this.session.getCurrentFinancialYear().value!, this.type)
      .pipe(askAgain())
      .subscribe((categories) => {
        this.categories = categories;
        this.loaded.emit(categories);
      });
    // Announces the awaited list just where a host listens to loaded. Tied to the subscription,
    // the waiting ends with it, whether the list came, the request failed or another load()
    // replaced it. If the answer came at once, it ends immediately.
    if (this.loaded.observed) this.loading.add(awaitList({ name: this.label || 'Category', element: this.host }));
  }
}
