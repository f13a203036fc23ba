import {
  afterNextRender,
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { isCutShort, toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import { KeepsCodesDirective } from '@app/products/barcode/keeps-codes.directive';
import { ProductService } from '@core/api/product.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { enterField } from '@kit/editors/type-on';
import { notifyWarning } from '@kit/layers/notify';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { isSameSerial } from '../lines/same-serial';

export interface SerialLine {
  product: Product | null;
  serialNumbers: string[];
}

/** Where the session keeps the serial numbers of a product that are in stock, once somebody has asked for them. */
export const stockKey = (product: Product | null) => `serial-numbers-${product?.id}`;

/** Those of a product's serial numbers in stock that none of the lines has. */
export function freeSerials(inStock: string[], product: Product | null, lines: readonly SerialLine[]): string[] {
  const own = lines.filter((line) => line.product?.id === product?.id);
  const taken = new Set(own.flatMap(({ serialNumbers }) => serialNumbers.map((one) => one.toLowerCase())));
  return inStock.filter((serial) => !taken.has(serial.toLowerCase()));
}

/**
 * A popup with the serial numbers of one line: typed for goods that come in, picked for goods that leave, or only
 * shown.
 */
@Component({
  selector: 'app-serial-number-popup-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CheckBoxComponent,
    KeepsCodesDirective,
    LocalDigitsPipe,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container height="auto" [width]="450" (close)="leave()">
      <ng-template #template>
        <app-app-header
          [title]="viewMode ? 'Serial-Number' : useMode ? 'Select-Serial-Number' : 'Enter-Serial-Number'"
          [applyTitle]="false"
          [loading]="loading"
          [showOK]="!viewMode"
          (okClick)="ok()"
          (backClick)="leave()"
        />
        <p>{{ invoiceItem.product?.displayName | localDigits }}</p>
        @if (!viewMode) {
          <div class="entry">
            <lg-text-box
              ltr
              live
              appKeepsCodes
              data-codes
              [title]="useMode ? 'Search' : 'Serial-Number'"
              [placeholder]="useMode ? 'Search' : ''"
              [showClearButton]="useMode"
              [maxLength]="200"
              [(value)]="serial"
              (keydown.enter)="$event.preventDefault(); useMode ? takeTyped() : add()"
              (paste)="paste($event)"
            />
            @if (!useMode) {
              <lg-button look="outlined" tone="success" icon="plus" text="Add" (click)="add()" />
            }
          </div>
        }
        <ul #list tabindex="-1">
          @for (entry of filtered; track entry) {
            <li>
              @if (choosing) {
                <lg-check-box [label]="entry.serial | localDigits" [(value)]="entry.selected" />
              } @else {
                <bdi dir="ltr">{{ entry.serial | localDigits }}</bdi>
                <lg-button
                  icon="trash"
                  hint="Delete"
                  tone="danger"
                  [disabled]="viewMode"
                  (click)="remove(entry.serial)"
                />
              }
            </li>
          } @empty {
            <li class="none">{{ (loading ? '' : 'Nothing-To-Display') | translate }}</li>
          }
        </ul>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    p {
      margin: 0;
      padding: var(--lg-gap) var(--lg-pad) 0;
      font-weight: 600;
    }
    .entry {
      display: flex;
      gap: var(--lg-gap);
      padding: var(--lg-gap) var(--lg-pad);
    }
    lg-text-box {
      flex: 1;
      min-width: 0;
    }
    ul {
      flex: auto;
      height: 300px;
      margin: 0;
      padding: 0 var(--lg-pad) var(--lg-gap);
      overflow-y: scroll;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: var(--lg-control);
      border-bottom: 1px solid var(--lg-line);
      overflow-wrap: anywhere;
    }
    .none {
      border: 0;
      color: var(--lg-ink-2);
    }
  `,
})
export class SerialNumberPopupFragmentComponent implements OnInit {
  @Input({ required: true }) invoiceItem!: SerialLine;
  /** Whether the numbers are picked among those of the product in stock. */
  @Input({ transform: booleanAttribute }) useMode = false;
  @Input({ transform: booleanAttribute }) viewMode = false;
  /** The record's other lines: their serial numbers are not offered again. */
  @Input() otherLines: readonly SerialLine[] = [];
  /** How many pieces the line has, if it says so. */
  @Input() pieces = Infinity;
  /** A number that was scanned before the popup opened. */
  @Input() scanned = '';
  @Input() businessUser!: BusinessUser;
  @Input() financialYear!: FinancialYear;
  @Output() readonly closeClick = new EventEmitter<void>();
  /** Tells that the line has its new serial numbers. */
  @Output() readonly okClick = new EventEmitter<void>();

  @ViewChild(TextBoxComponent) private readonly box?: TextBoxComponent;
  @ViewChild(TextBoxComponent, { read: ElementRef }) private readonly boxElement?: ElementRef<HTMLElement>;
  @ViewChild('list') private readonly list?: ElementRef<HTMLElement>;
  protected serial = '';
  protected loading = false;
  /** The numbers that were pasted, or ended with Enter while the list was on its way. */
  private scans: string[] = [];
  private allSerials: { serial: string; selected: boolean }[] = [];
  private readonly cache = inject(SessionService).getCache();
  private readonly productService = inject(ProductService);
  private readonly injector = inject(Injector);
  private readonly tracker = new UnsavedChangesTracker();

  ngOnInit(): void {
    const selected = this.viewMode || !this.hasTooMany;
    this.allSerials = this.invoiceItem.serialNumbers.map((serial) => ({ serial, selected }));
    this.tracker.resetSnapshot({ toJSON: () => [this.chosen, this.picking || this.serial] });
    if (!this.picking) {
      if (this.scanned) this.add(this.scanned);
      return;
    }
    if (this.scanned) this.scans.push(this.scanned);
    // A scanned number may close the popup at once, which must have opened before.
    if (this.cache[this.cacheKey]) return queueMicrotask(() => this.offer());
    const { id } = this.invoiceItem.product!;
    const request = this.productService.getAvailableSerialNumbers(this.businessUser.business, this.financialYear, {
      productId: id,
    });
    runRequest(
      request,
      (on) => (this.loading = on),
      (serials) => {
        this.cache[this.cacheKey] = serials;
        this.offer();
      },
    );
  }

  protected get picking(): boolean {
    return this.useMode && !this.viewMode;
  }

  /** Whether there are numbers to choose from: those in stock, or the line's own of which it has too many. */
  protected get choosing(): boolean {
    return this.picking || (!this.viewMode && this.hasTooMany);
  }

  protected get filtered() {
    const isFound = (serial: string) => !this.picking || serial.toLowerCase().includes(this.serial.toLowerCase());
    return this.allSerials.filter(({ serial, selected }) => (this.choosing ? isFound(serial) : selected));
  }

  /** Takes the first column of what was copied in a spreadsheet. The box would join the cells, for it has one line. */
  protected paste(event: ClipboardEvent): void {
    const text = toLatinDigits(event.clipboardData?.getData('text') ?? '').trim();
    const cells = text.split(/[\r\n]+/).map((row) => row.split('\t')[0].trim());
    const cut = cells.find(isCutShort);
    if (!cut && !/[\t\r\n]/.test(text)) return;
    event.preventDefault();
    if (cut) notifyWarning(translator().translate('Numbers-Cut-Short', cut), 10_000);
    const whole = cells.filter((cell) => cell && !isCutShort(cell));
    if (!whole.length) return;
    this.take(...whole);
  }

  /** Takes numbers that were not typed into the box. */
  take(...serials: string[]): void {
    if (!this.useMode) return this.add(...serials);
    this.scans.push(...serials);
    if (!this.loading) this.takeScans();
  }

  protected add(...serials: string[]): void {
    for (const serial of (serials.length ? serials : [this.serial]).map((one) => one.trim())) {
      const known = this.find(serial);
      if (known) known.selected = true;
      else if (serial) this.allSerials.push({ serial, selected: true });
    }
    this.box?.clear();
    this.box?.focus();
    afterNextRender(() => this.list?.nativeElement.lastElementChild?.scrollIntoView({ block: 'nearest' }), {
      injector: this.injector,
    });
  }

  protected remove(serial: string): void {
    this.allSerials = this.allSerials.filter((entry) => entry.serial !== serial);
    this.box?.focus(); // The next scan goes there.
  }

  /** Takes the typed number on Enter, with which a scanner ends it. */
  protected takeTyped(): void {
    if (!this.serial) return;
    // Scans may come before the list that has their numbers.
    if (this.loading) {
      this.scans.push(this.serial);
      this.box?.clear();
    } else if (this.typed || !this.filtered.length) this.ok();
  }

  /** Takes the numbers that were scanned ahead or pasted. Those that are not in stock stay in the box, where they are told. */
  private takeScans(): void {
    const scans = this.scans.splice(0);
    for (const entry of this.allSerials) entry.selected ||= scans.some((scan) => isSameSerial(scan, entry.serial));
    this.serial = scans.filter((scan) => !this.find(scan)).join(', ');
    if (this.serial) this.takeTyped();
    else this.ok();
  }

  protected ok(): void {
    // The number that stands in the box was meant too.
    if (!this.picking) this.add();
    else if (this.typed) this.typed.selected = true;
    else if (this.serial && !this.filtered.length) return this.refuseTyped();
    if (this.hasTooMany && !this.chosen.length) return this.closeClick.emit();
    // The numbers of a stored line are not in stock, yet another line may have them when this one lets them go.
    const available: string[] | undefined = this.picking ? this.cache[this.cacheKey] : undefined;
    if (available) this.cache[this.cacheKey] = [...new Set([...available, ...this.invoiceItem.serialNumbers])];
    this.invoiceItem.serialNumbers = this.chosen;
    this.okClick.emit();
  }

  private refuseTyped(): void {
    notifyWarning(translator().translate('Serial-Number-Not-In-Stock', this.serial));
    // The next scan takes its place.
    afterNextRender(() => enterField(this.boxElement!.nativeElement.querySelector('input')!), {
      injector: this.injector,
    });
  }

  protected leave(): void {
    this.tracker.requestLeave(() => this.closeClick.emit());
  }

  private get typed() {
    return this.find(this.serial);
  }

  /** Whether the line has lost pieces, as when only some go back: those that are meant are named anew. */
  private get hasTooMany(): boolean {
    return this.invoiceItem.serialNumbers.length > this.pieces;
  }

  private get chosen(): string[] {
    return this.allSerials.filter(({ selected }) => selected).map(({ serial }) => serial);
  }

  private get cacheKey(): string {
    return stockKey(this.invoiceItem.product);
  }

  private find(serial: string) {
    return this.allSerials.find((entry) => isSameSerial(entry.serial, serial));
  }

  private offer(): void {
    const { invoiceItem, otherLines } = this;
    const free = freeSerials(this.cache[this.cacheKey], invoiceItem.product, [invoiceItem, ...otherLines]);
    this.allSerials = [...this.allSerials, ...free.map((serial) => ({ serial, selected: false }))];
    if (this.scans.length) this.takeScans();
  }
}
