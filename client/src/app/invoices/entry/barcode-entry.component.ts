import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import { stockText } from '@app/products/product/stock-text';
import { isReachable } from '@core/closable-window';
import { environment } from '@core/environment';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Product } from '@core/models/product';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { finalize, type Subscription, take } from 'rxjs';
import { QuantityCellComponent } from '../lines/quantity-cell.component';
import type { BarcodeLookup, Scan } from './barcode-lookup';

/**
 * Takes scans as long as it exists: from a scanner that types into its box, in the phone's shell from the camera. The
 * host puts each product on a line and hands that line's product and quantity back, on which "+", "-" and Delete act.
 */
@Component({
  selector: 'app-barcode-entry',
  imports: [
    ButtonComponent,
    IconComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    NgTemplateOutlet,
    PopupComponent,
    ProgressComponent,
    QuantityCellComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    @if (embedded) {
      <ng-container [ngTemplateOutlet]="panel" />
    } @else {
      <lg-popup title="Barcode" closeOnOutsideClick [width]="300" (close)="close.emit()">
        <ng-container [ngTemplateOutlet]="panel" />
      </lg-popup>
    }
    <ng-template #panel>
      <div #place class="panel" role="presentation" (click)="refocus($event.target)">
        <lg-icon name="barcode" />
        @if (!camera && !(embedded && mobile)) {
          <lg-text-box ltr data-codes title="Barcode" (keydown)="keyDown($event)" (focusout)="lostFocus($event)" />
        }
        <div class="progress">
          @if (waiting) {
            <lg-progress />
          }
        </div>
        @if (product && !waiting) {
          <b role="status">{{ product.displayName | localDigits }}</b>
          <dl>
            <dt>{{ 'Sales-Price' | translate }}</dt>
            <dd>{{ product.salesPrice | localCurrency: { currency: business.currency } }}</dd>
            @if (product.shouldTrackQuantity) {
              <dt>{{ 'Inventory' | translate }}</dt>
              <dd>
                <bdi dir="ltr">{{ stockText(stock ?? product.quantity) }}</bdi> {{ product.mainUnit | localDigits }}
              </dd>
            }
          </dl>
          <app-quantity-cell
            steps
            [min]="embedded ? 0 : 0.01"
            [value]="quantity"
            (valueChange)="quantityChange.emit($event)"
            (keydown.enter)="refocus(null)"
          />
        }
        @if (camera && !waiting) {
          <lg-button
            look="filled"
            tone="success"
            icon="camera"
            [text]="embedded ? 'Camera' : 'Next'"
            (click)="startCamera()"
          />
        }
      </div>
    </ng-template>
  `,
  styles: `
    .panel {
      display: flex;
      flex-direction: column;
      gap: var(--lg-gap);
    }
    .panel > lg-icon {
      --lg-icon: 56px;
      align-self: center;
      color: var(--lg-ink-2);
    }
    .progress {
      position: relative;
      height: 2px;
    }
    dl {
      display: grid;
      grid-template-columns: 1fr auto;
      gap: 4px;
      margin: 0;
    }
    dt {
      color: var(--lg-ink-2);
    }
    dd {
      margin: 0;
      text-align: end;
    }
  `,
})
export class BarcodeEntryComponent implements OnInit, OnDestroy {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) lookup!: BarcodeLookup;
  /**
   * Puts a product on a line. It is a function and no output, for a scan counts also when its answer comes after the
   * entry has closed.
   */
  @Input({ required: true }) scanned!: (scan: Scan) => void;
  /** Whether "+" and "-" belong to the codes, and are no commands. */
  @Input() hasSpecialCharacters = false;
  /**
   * Whether the entry is part of a page, not a popup: then it leaves the focus and the camera to the user, and doesn't
   * close by itself.
   */
  @Input({ transform: booleanAttribute }) embedded = false;
  /** The product of the line that the last scan has reached. */
  @Input() product: Product | null = null;
  @Input() quantity = 0;
  /** What is in stock where the host counts; without it the stock of all warehouses shows. */
  @Input() stock: number | null = null;
  @Output() readonly quantityChange = new EventEmitter<number>();
  /** Tells that a scan has found nothing; the user has been told. */
  @Output() readonly missed = new EventEmitter<void>();
  /** Tells that this line must go. */
  @Output() readonly remove = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  @ViewChild(TextBoxComponent) private readonly box?: TextBoxComponent;
  @ViewChild('place') private readonly panel!: ElementRef<HTMLElement>;
  protected readonly stockText = stockText;
  protected readonly camera = environment.phoneShell;
  /** The number of scans that wait for their product. */
  protected waiting = 0;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly barcodeService = inject(BarcodeService);
  private readonly destroyRef = inject(DestroyRef);
  private listening?: Subscription;

  ngOnInit(): void {
    if (this.embedded) return;
    if (this.camera) return this.startCamera();
    // A scan is heard in the box for the quantity too, which it ends, unless a question lies over the popup.
    this.listening = this.barcodeService
      .listenWhile({ isOpen: () => isReachable(this.panel.nativeElement) })
      .subscribe(({ code }) => {
        this.box!.focus();
        this.barcodeScanned(code);
      });
  }

  ngOnDestroy(): void {
    this.listening?.unsubscribe();
  }

  focus(): void {
    this.box?.focus();
  }

  protected startCamera(): void {
    this.listening?.unsubscribe();
    // The back button closes a popup together with its camera; on a page it ends only the scan.
    const scan = this.embedded ? this.barcodeService.scanOnce() : this.barcodeService.listen().pipe(take(1));
    this.listening = scan.subscribe((text) => this.barcodeScanned(text));
  }

  protected keyDown(event: KeyboardEvent): void {
    const { key } = event;
    const step = this.hasSpecialCharacters ? 0 : ({ '+': 1, '-': -1 }[key] ?? 0);
    // Some scanners end a code with Ctrl and a letter, which the browser would take for one of its commands.
    if (!event.ctrlKey && !step && key !== 'Enter' && key !== 'Delete') return;
    // They act on the line only while no code is being typed, which somebody may correct.
    if ((step || key === 'Delete') && this.box!.text) return;
    event.preventDefault();
    event.stopPropagation();
    if (key === 'Enter') {
      const { text } = this.box!;
      this.box!.clear();
      this.barcodeScanned(text);
    } else if (this.product && key === 'Delete') this.remove.emit();
    // The quantity is counted here too: the next key may come before the host's answer is drawn.
    else if (this.product && step && this.quantity + step > 0) this.quantityChange.emit((this.quantity += step));
  }

  /** Focuses the box again for the next scan, unless somebody is typing the quantity. */
  protected refocus(place: EventTarget | null): void {
    if (!(place instanceof HTMLInputElement)) this.box?.focus();
  }

  protected lostFocus({ relatedTarget }: FocusEvent): void {
    if (this.embedded) return;
    if (!(relatedTarget instanceof HTMLInputElement || relatedTarget instanceof HTMLButtonElement)) {
      setTimeout(() => this.destroyRef.destroyed || this.box?.focus());
    }
  }

  private barcodeScanned(text: string): void {
    const code = text.trim();
    if (!code) return;
    this.waiting++;
    this.lookup
      .find(code)
      .pipe(finalize(() => this.waiting--))
      .subscribe({
        next: this.scanned,
        error: () => {
          this.missed.emit();
          if (this.mobile) this.close.emit();
        },
      });
  }
}
