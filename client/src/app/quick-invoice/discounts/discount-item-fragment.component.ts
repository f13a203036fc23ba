/*
 * Holds the form of one discount rule, from the host's input to the request that stores it.
 * Categories take a second step, since the pickers work with Category objects while the rule takes
 * their paths; two setters keep both in line. The tracker gets a snapshot at the start, follows
 * the save and is asked before leaving. The fragment doesn't remove itself: it emits `saved` or
 * `close`, and the host takes it away.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { CategorySelectComponent } from '@app/masterdata/category/category-select.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import { DiscountItemType, discountTitles } from '@common/discount-scope';
import { CategoryType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { DiscountItemService } from '@core/api/discount-item.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { Category } from '@core/models/category';
import type { DiscountItem } from '@core/models/discount-item';
import type { FinancialYear } from '@core/models/financial-year';
import { runRequest } from '@core/run-request';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { FieldComponent } from '@kit/editors/field.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';

/**
 * Object.entries gives the keys as text, so Number turns them back into the enum values that a
 * rule holds. Whole-number keys come in ascending order, however they were written: { 2: 'B', 1:
 * 'A' } gives id 1 before id 2.
 */
const named = (titles: Record<number, string>) =>
  Object.entries(titles).map(([id, title]) => ({ id: Number(id), name: translator().translate(title) }));

/**
 * A function and not a constant, so that the titles are translated when somebody asks for them and
 * not when the module loads. The grid of rules uses it as well, for its type column.
 */
export const discountScopes = () => named(discountTitles);

/** Edits a discount rule in a popup, and saves it. */
@Component({
  selector: 'app-discount-item-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CategorySelectComponent,
    ContactSelectComponent,
    DateBoxComponent,
    FieldComponent,
    NumericEditableGridCellComponent,
    ProductSelectComponent,
    RadioGroupComponent,
    SelectBoxComponent,
    SwitchComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './discount-item-fragment.component.html',
  styles: `
    .fields {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 6px 12px;
      align-items: start;
      padding: var(--lg-pad);
    }
    .fields > :not(.half) {
      grid-column: 1 / -1;
    }
    small {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
  `,
})
export class DiscountItemFragmentComponent implements OnInit {
  /** The rule, which is edited in place. */
  @Input({ required: true }) item!: DiscountItem;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Output() readonly saved = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  protected readonly types = DiscountItemType;
  protected readonly categoryTypes = CategoryType;
  protected readonly scopes = discountScopes();
  protected readonly trees = named({ [CategoryType.Product]: 'Product', [CategoryType.Service]: 'Service' });
  /** The tree from which a product category is picked. The choice is not stored. */
  protected selectedCategoryType = CategoryType.Product;
  /**
   * The pickers' side of the two category paths. At the start at most one of them is filled, as a
   * rule brings a single category.
   */
  protected productCat: Category | null = null;
  protected contactCat: Category | null = null;
  protected loading = false;
  private readonly tracker = new UnsavedChangesTracker();
  private readonly discountItemService = inject(DiscountItemService);

  ngOnInit(): void {
    // What the category of a rule means depends on the type: for ProductCategory it goes to the
    // product picker, for any other type to the contact picker. This has to wait for ngOnInit,
    // because inputs are not yet set in the constructor.
    if (this.item.type === DiscountItemType.ProductCategory) this.productCat = this.item.category;
    else this.contactCat = this.item.category;
    // The state that later changes are measured against, so it has to be taken before the user can
    // edit anything.
    this.tracker.resetSnapshot(this.item);
  }

  /**
   * The same permission decides in the list whether rules can be added.
   */
  protected get readOnly(): boolean {
    return !this.businessUser.hasPermission(Permission.Discount_Items_Save);
  }

  protected setProductCategory(category: Category | null): void {
    this.productCat = category;
    // The path is what the rule takes from the choice; clearing the picker makes it empty text,
    // not null. The path of the contact category is left as it is.
    this.item.productCategoryPath = category?.fullPath ?? '';
  }

  protected setContactCategory(category: Category | null): void {
    this.contactCat = category;
    this.item.contactCategoryPath = category?.fullPath ?? '';
  }

  protected save(): void {
    // A second click while a save is running ends here, before the fields are validated again.
    // Invalid fields end it too, and nothing is sent.
    if (this.loading || !this.group.validate().isValid) return;
    const { business } = this.businessUser;
    // `loading` is switched by runRequest and is the same flag that the guard above reads. On
    // `saved` the host closes the editor and loads the list again.
    runRequest(
      this.tracker.follow(this.discountItemService.save(business, this.financialYear, this.item.toObjectId())),
      (on) => (this.loading = on),
      () => this.saved.emit(),
    );
  }

  protected back(): void {
    // Closing is handed over as a callback, so it is up to the tracker whether and when `close` is
    // emitted.
    this.tracker.requestLeave(() => this.close.emit());
  }
}
