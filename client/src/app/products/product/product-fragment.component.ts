import { Component, inject, Input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { CategorizedEditor } from '@app/masterdata/category/categorized-editor';
import { CategorySelectComponent } from '@app/masterdata/category/category-select.component';
import { CategoryType, ProductType } from '@common/enums';
import { type NumberFormat, translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ProductService } from '@core/api/product.service';
import { SettingService } from '@core/api/setting.service';
import { environment } from '@core/environment';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, LocalNumberPipe } from '@core/localization/pipes';
import { Product } from '@core/models/product';
import type { ProductSetting } from '@core/models/settings';
import type { ClosableWindow } from '@core/session.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { EditorButton } from '@kit/editors/box.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { PopoverComponent } from '@kit/layers/popover.component';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import { DuplicateValueWarningComponent } from '@shared/duplicate-value-warning.component';
import type { EntityEditorConfig } from '@shared/entity-editor/entity-editor';
import { EntityEditorComponent } from '@shared/entity-editor/entity-editor.component';
import { PictureBoxComponent } from '@shared/pictures/picture-box.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { buildProduct, buildService } from '@shared/tours/tours';
import { finalize, take } from 'rxjs';
import { BarcodeService } from '../barcode/barcode.service';
import { productPicture } from './product-picture';
import { ProductPricesComponent } from './product-prices.component';

/** The editor of a product or a service. */
@Component({
  selector: 'app-product-fragment',
  imports: [
    AutocompleteComponent,
    ButtonComponent,
    CategorySelectComponent,
    CheckBoxComponent,
    CodeTextBoxComponent,
    DuplicateValueWarningComponent,
    EntityEditorComponent,
    FieldsComponent,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    LocalNumberPipe,
    NumberBoxComponent,
    PictureBoxComponent,
    PopoverComponent,
    ProductPricesComponent,
    SelectBoxComponent,
    TabDirective,
    TabPanelComponent,
    TextAreaComponent,
    TextBoxComponent,
  ],
  templateUrl: './product-fragment.component.html',
  styleUrl: '../../shared/entity-editor/entity-form.scss',
})
export class ProductFragmentComponent extends CategorizedEditor<Product> implements OnInit {
  /** For a new record; a stored one says itself what it is. */
  @Input() isService = false;
  @Input() set product(product: Product | null) {
    this.open(product);
  }

  private readonly api = inject(ProductService);
  readonly config: EntityEditorConfig<Product> = {
    title: 'Product-Info',
    api: this.api,
    objectType: 'Product',
    noteKey: ({ code }) => `product-${code}`,
    savePermission: Permission.Product_Save,
    saved: 'Product-Saved',
    create: () => this.create(),
  };
  protected tab = 0;
  protected catType = CategoryType.Product;
  protected showOtherUnit = false;
  protected explainsFactor = false;
  protected priceListVisible = false;
  /** Those in use in the business. */
  protected units: string[] = [];
  protected defaultPriceList: ProductSetting['priceList'] = [];
  protected money!: NumberFormat;
  protected readonly taxTypes = Array.from({ length: 12 }, (_, n) => ({
    id: n + 1,
    text: `Product-Tax-Type-${n + 1}`,
  }));
  protected readonly scanButtons: EditorButton[] = environment.phoneShell
    ? [{ icon: 'barcode', hint: 'Barcode', click: () => this.scanBarcode() }]
    : [];
  protected readonly describeButtons: EditorButton[] = [
    {
      icon: 'refresh',
      hint: 'Edit',
      skipTab: true,
      click: () => (this.record.salesInfo = this.record.purchaseInfo = this.record.name),
    },
  ];
  private readonly settingService = inject(SettingService);
  private readonly barcodeService = inject(BarcodeService);
  private readonly http = inject(HttpService);

  override ngOnInit(): void {
    this.isService = this.record?.isService ?? this.isService;
    const openTab = (tab: number) => (this.tab = tab);
    if (this.isService) {
      this.catType = CategoryType.Service;
      Object.assign(this.config, { title: 'Service-Info', tour: buildService(openTab), another: 'Service' });
    } else Object.assign(this.config, { tour: buildProduct(openTab), another: 'Product' });
    super.ngOnInit();
    for (const button of [...this.scanButtons, ...this.describeButtons]) button.disabled = !this.maySave;

    const { business } = this.businessUser;
    const error = () => {};
    this.money = Utils.getGridCurrencyFormat(business);
    this.api.getUnits(business, this.financialYear).subscribe({ next: (units) => (this.units = units), error });
    this.settingService
      .getProductSetting(business)
      .subscribe({ next: ({ priceList }) => (this.defaultPriceList = priceList), error });
  }

  protected override open(product: Product | null): void {
    super.open(product);
    if (product) this.showOtherUnit = !!product.subUnit;
  }

  protected imageUrl(): string {
    return productPicture(this.record, this.businessUser.business);
  }

  protected nameChanged(name: string): void {
    this.record.name = name;
    this.record.salesInfo ||= name;
    this.record.purchaseInfo ||= name;
  }

  protected copy(): void {
    this.tracker.requestNew(this.messageBox).subscribe(() => {
      const { name, imageKey } = this.record;
      const isStored = !!imageKey && !imageKey.startsWith('data:');
      const copy = new Product({
        ...this.record,
        id: 0,
        code: '',
        barcode: '',
        name: `${name} - ${translator().translate('Copy')}`,
        imageKey: isStored ? '' : imageKey,
      });
      this.automaticCode = true;
      this.open(copy);
      if (isStored) this.copyPicture(imageKey, copy);
    });
  }

  /** Each record has a picture of its own, which goes with it. */
  private copyPicture(imageKey: string, copy: Product): void {
    const reader = new FileReader();
    reader.onload = () => this.preset(() => (copy.imageKey ||= reader.result as string));
    this.http
      .download(`bdata/${this.businessUser.business.key}/product/${imageKey}`)
      .subscribe({ next: (file) => reader.readAsDataURL(file), error: () => {} });
  }

  private scanBarcode(): void {
    // While the camera is open, the phone's back button ends the scan and leaves the editor alone.
    const camera: ClosableWindow = { close: () => (scan.unsubscribe(), true) };
    if (this.mobile) this.sessionService.registerWindow(camera);
    const scan = this.barcodeService
      .listen()
      .pipe(
        take(1),
        takeUntilDestroyed(this.destroyRef),
        finalize(() => this.sessionService.unRegisterWindow(camera)),
      )
      .subscribe((code) => (this.record.barcode = code));
  }

  private create(): Product {
    const { taxRate } = this.businessUser.business;
    return new Product({
      productType: this.isService ? ProductType.Service : ProductType.Product,
      mainUnit: translator().translate('Pieces'),
      salesTaxable: taxRate > 0,
      purchaseTaxable: taxRate > 0,
      salesTax: taxRate,
      purchaseTax: taxRate,
    });
  }
}
