import { ChangeDetectorRef, Component, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { CategorizedEditor } from '@app/masterdata/category/categorized-editor';
import { CategorySelectComponent } from '@app/masterdata/category/category-select.component';
import { barcodesIn } from '@common/barcodes';
import { CategoryType, ProductType } from '@common/enums';
import { toLatinDigits } from '@common/localization/digits';
import { type NumberFormat, translator } from '@common/localization/translator';
import { newProduct } from '@common/new-product';
import { Permission } from '@common/permission';
import { factorMeant, factorTyped } from '@common/quantities';
import { productRecord } from '@common/records/product';
import { closedPrices } from '@common/rights';
import { ProductService } from '@core/api/product.service';
import { SettingService } from '@core/api/setting.service';
import { isReachable } from '@core/closable-window';
import { environment } from '@core/environment';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { Product } from '@core/models/product';
import type { ProductSetting } from '@core/models/settings';
import { PageUrl } from '@core/page-url';
import { readAsUrl } from '@core/read-file';
import { beforeSaves } from '@core/saving';
import { byKeys } from '@core/scanned-keys';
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
import { DuplicateValueWarningComponent } from '@shared/duplicate-value-warning.component';
import type { EntityConfig } from '@shared/records/entity-editor';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { EntityHeadComponent } from '@shared/records/entity-head.component';
import { TextBoxesComponent } from '@shared/records/text-boxes.component';
import { buildProduct, buildService } from '@shared/tours/tours';
import { finalize, switchMap, take } from 'rxjs';
import { BarcodeService } from '../barcode/barcode.service';
import { KeepsCodesDirective } from '../barcode/keeps-codes.directive';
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
    DuplicateValueWarningComponent,
    EntityHeadComponent,
    FieldsComponent,
    KeepsCodesDirective,
    LocalDigitsPipe,
    LocalNumberPipe,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    PopoverComponent,
    ProductPricesComponent,
    RecordFrameComponent,
    SelectBoxComponent,
    TabDirective,
    TabPanelComponent,
    TextAreaComponent,
    TextBoxComponent,
    TextBoxesComponent,
    TranslatePipe,
  ],
  templateUrl: './product-fragment.component.html',
  styleUrl: '../../shared/records/entity-form.scss',
})
export class ProductFragmentComponent extends CategorizedEditor<Product> implements OnInit {
  /** Whether a new record is a service; a stored one says itself what it is. */
  @Input() isService = !!inject(ActivatedRoute).snapshot.routeConfig?.path?.startsWith(PageUrl.Service);

  private readonly api = inject(ProductService);
  protected readonly entity: EntityConfig<Product> = {
    title: 'Product-Info',
    api: this.api,
    type: 'Product',
    listUrl: PageUrl.Products,
    notePrefix: 'product-',
    savePermission: Permission.Product_Save,
    saved: 'Product-Saved',
    create: (previous) => {
      const product = this.create(previous?.isService ?? this.isService);
      // Goods are sought by their barcodes, too.
      return Object.assign(product, { [/^\d{8,}$/.test(toLatinDigits(this.name)) ? 'barcode' : 'name']: this.name });
    },
  };
  protected readonly fields = productRecord;
  protected tab = 0;
  protected readonly categories = CategoryType;
  protected showOtherUnit = false;
  /** A piece may be a small part of a carton, and ten thousand cartons must still have the right number of them. */
  protected readonly factorFormat = '#,##0.##########';
  /** The factor with which its box was entered; 0 while nobody is in it. */
  protected factorBefore = 0;
  protected priceListVisible = false;
  /** The units that are in use in the business. */
  protected units: string[] = [];
  protected priceLists: ProductSetting['priceList'] = [];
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
      hint: 'Name-As-Texts',
      click: () => (this.record.salesInfo = this.record.purchaseInfo = this.record.name),
    },
  ];
  protected readonly barcodesIn = barcodesIn;
  /** A product keeps its barcodes when a further one is scanned. */
  protected readonly withBarcode = (before: string, code: string) =>
    [...new Set([...barcodesIn(before), code])].join(';');
  /** What stands behind the last barcode, also when there is none. */
  protected readonly endOfBarcodes = /;\s*$|^$/;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly settingService = inject(SettingService);
  private readonly barcodeService = inject(BarcodeService);
  private readonly element: Element = inject(ElementRef).nativeElement;

  constructor() {
    super();
    const { element } = this;
    // Texts keep what is scanned into them, a name as well as the barcode itself.
    this.barcodeService
      .listenWhile({
        isOpen: () => isReachable(element),
        takes: (_, isText) => !isText && !!this.record && this.maySave,
      })
      .pipe(takeUntilDestroyed())
      .subscribe(({ code }) => (this.record.barcode = this.withBarcode(this.record.barcode, byKeys(code))));
  }

  override ngOnInit(): void {
    const openTab = (tab: number) => (this.tab = tab);
    this.entity.tour = (this.isService ? buildService : buildProduct)(openTab);
    this.entity.another = this.isService ? 'Service' : 'Product';
    super.ngOnInit();
    for (const button of [...this.scanButtons, ...this.describeButtons]) button.disabled = !this.maySave;

    const { business } = this;
    this.money = Utils.getGridCurrencyFormat(business);
    this.api.getUnits(business, this.financialYear).subscribe((units) => (this.units = units));
    this.settingService.getProductSetting(business).subscribe(({ priceList }) => (this.priceLists = priceList));
  }

  /** A new product begins with the business's tax rate as it is now: others may have changed it since the app was opened. */
  protected override begin(): void {
    super.begin();
    const record: Record<string, any> = this.record;
    const before: Record<string, unknown> = this.beginning();
    const takeOver = () => {
      const untouched = Object.entries(this.beginning()).filter(([name]) => record[name] === before[name]);
      this.preset(() => Object.assign(record, Object.fromEntries(untouched)));
    };
    beforeSaves(this.current.renew()).subscribe(takeOver);
  }

  override get title(): MessageKey {
    return (this.record?.isService ?? this.isService) ? 'Service-Info' : 'Product-Info';
  }

  protected override initUI(): void {
    this.showOtherUnit = !!this.record.subUnit;
  }

  protected isClosed(price: ReturnType<typeof closedPrices>[number]): boolean {
    return !!this.id && closedPrices(this.businessUser).includes(price);
  }

  protected get shownFactor(): number {
    return factorTyped(this.record);
  }

  /** The factor as it will be saved. Goods may have moved by the one that stands there, so only a typed one is read anew. */
  protected get factor(): number {
    const { conversionFactor } = this.record;
    return conversionFactor === this.factorBefore ? conversionFactor : factorMeant(this.record);
  }

  /** Shows what will be saved, so typing again what the box shows changes nothing. */
  protected factorLeft(): void {
    this.preset(() => (this.record.conversionFactor = this.factor));
    this.factorBefore = 0;
  }

  protected imageUrl(): string {
    return productPicture(this.record, this.business);
  }

  /** Empty descriptions take the name, and those that repeat it follow: they are what customers read on an invoice. */
  protected nameChanged(name: string): void {
    const { name: before } = this.record;
    const follow = (info: string) => (!info || info === before ? name : info);
    this.record.name = name;
    this.record.salesInfo = follow(this.record.salesInfo);
    this.record.purchaseInfo = follow(this.record.purchaseInfo);
  }

  protected copy(): void {
    this.tracker.requestNew().subscribe(() => {
      const { name, imageKey } = this.record;
      const isStored = !!imageKey && !imageKey.startsWith('data:');
      const copy = new Product({
        ...this.record,
        id: 0,
        code: '',
        barcode: '',
        imageKey: isStored ? '' : imageKey,
      });
      this.open(copy);
      this.preset(() => this.nameChanged(`${name} - ${translator().translate('Copy')}`));
      if (isStored) this.copyPicture(imageKey, copy);
    });
  }

  /** Copies the picture for a copied record: each has one of its own, which goes with it. A save waits for it. */
  private copyPicture(imageKey: string, copy: Product): void {
    const file = this.http.download(`bdata/${this.business.key}/product/${imageKey}`);
    const take = (picture: string) => this.preset(() => (copy.imageKey ||= picture));
    beforeSaves(file.pipe(switchMap(readAsUrl))).subscribe(take);
  }

  /** Parts the barcodes of two scans, each of which ends with Enter. The record gets the sign only with the next one. */
  protected partBarcodes({ target }: Event): void {
    this.changeDetector.detectChanges(); // The box first shows what the record has just got: a scanner doesn't wait.
    const input = target as HTMLInputElement;
    const end = input.value.length;
    if (input.selectionStart === end && !this.endOfBarcodes.test(input.value)) input.setRangeText(';', end, end, 'end');
  }

  private scanBarcode(): void {
    // While the camera is open, the phone's back button ends the scan and leaves the editor alone.
    const camera: ClosableWindow = { close: () => (scan.unsubscribe(), true) };
    if (this.mobile) this.session.registerWindow(camera);
    const scan = this.barcodeService
      .listen()
      .pipe(
        take(1),
        takeUntilDestroyed(this.destroyRef),
        finalize(() => this.session.unRegisterWindow(camera)),
      )
      .subscribe((code) => (this.record.barcode = code));
  }

  private create(isService: boolean): Product {
    return new Product({
      productType: isService ? ProductType.Service : ProductType.Product,
      ...this.beginning(),
    });
  }

  private beginning() {
    return newProduct(this.business.taxRate, translator().translate('Pieces'));
  }
}
