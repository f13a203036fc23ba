import { ChangeDetectorRef, Component, inject, Input } from '@angular/core';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { InvoiceService } from '@core/api/invoice.service';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellHintComponent } from './cell-hint.component';
import type { InvoiceItemRow } from './invoice-item-row';

/** The last sale of a product; a price below zero stands for "never sold". */
type LastSale = { unitPrice: number; currency: string };

/** A hint in the editor of a line's price. It tells for what the product sells, what it costs, and its last prices. */
@Component({
  selector: 'app-invoice-item-unit-price-hint-fragment',
  imports: [ButtonComponent, CellHintComponent, LocalCurrencyPipe, TranslatePipe],
  template: `
    @if (prices.length) {
      @let home = businessUser.business.currency;
      @let currency = item.invoice?.currency;
      <app-cell-hint>
        @for (price of prices; track price.title) {
          <span>{{ price.title | translate }}</span>
          <b>{{ price.amount | localCurrency: { currency: home } }} {{ currency === home ? '' : home }} {{ ofUnit }}</b>
        }
        @if (saleKey; as key) {
          @if (lastSales[key]; as sale) {
            <span>{{ 'Last-Sales-Price-To-Contact' | translate }}</span>
            @if (sale.unitPrice < 0) {
              <b>{{ 'Never-Sold' | translate }}</b>
            } @else {
              <b>
                {{ sale.unitPrice | localCurrency: sale }} {{ currency === sale.currency ? '' : sale.currency }}
                {{ ofUnit }}
              </b>
            }
          } @else {
            <lg-button
              text="Last-Sales-Price-To-Contact"
              hint="Last-Sales-Price-To-Contact"
              shortcut="Alt+↑"
              tone="blue"
              skipTab
              (click)="calcLastSalesPriceToContact(key)"
            />
          }
        }
      </app-cell-hint>
    }
  `,
  styles: ':host { display: contents; }',
})
export class InvoiceItemUnitPriceHintFragmentComponent {
  /** The line, which knows its invoice and the type. */
  @Input({ required: true }) item!: InvoiceItemRow;
  @Input({ required: true }) businessUser!: BusinessUser;

  protected readonly lastSales: Record<string, LastSale | undefined> = (inject(SessionService).getCache()[
    'lastSalesPriceToContact'
  ] ??= {});
  private readonly invoiceService = inject(InvoiceService);
  /** The hint is drawn by itself, for a grid draws its rows only when told to. */
  private readonly view = inject(ChangeDetectorRef);

  /** The prices of one main unit, in the business's currency. */
  protected get prices(): { title: Message; amount: number }[] {
    const { product, type } = this.item;
    const sold = invoiceKinds[type].withCustomer;
    if (!product || (!sold && type !== InvoiceType.Bill)) return [];
    const { salesPrice, purchaseCost, lastSalesPrice, lastPurchaseCost } = product;
    const costs = this.businessUser.hasPermission(Permission.PurchaseInvoice_View);
    // Whether the last price is worth telling; 0 stands for a product that has not been traded yet.
    const isNews = (last: number, own: number) => last !== 0 && last !== own;
    const known: { title: MessageKey; amount: number; shown: boolean }[] = [
      { title: 'Sales-Price', amount: salesPrice, shown: sold },
      { title: 'Purchase-Cost', amount: purchaseCost, shown: costs },
      { title: 'Last-Sales-Price', amount: lastSalesPrice, shown: sold && isNews(lastSalesPrice, salesPrice) },
      {
        title: 'Last-Purchase-Cost',
        amount: lastPurchaseCost,
        shown: !sold && costs && isNews(lastPurchaseCost, purchaseCost),
      },
    ];
    return known.filter(({ shown }) => shown);
  }

  /** The name of the main unit, where the line's own price is for the sub unit. */
  protected get ofUnit(): string {
    const { product, unit } = this.item;
    return product && unit !== product.mainUnit ? `/ ${translator().convertDigits(product.mainUnit)}` : '';
  }

  /** A key of the customer and the product; empty without a customer. */
  protected get saleKey(): string {
    const { product, type, invoice } = this.item;
    return invoiceKinds[type].withCustomer && invoice?.contact ? `${invoice.contact.id}-${product?.id}` : '';
  }

  protected calcLastSalesPriceToContact(key: string): void {
    const { business } = this.businessUser;
    const { product, invoice } = this.item;
    const asked = { productId: product!.id, contactId: invoice!.contact!.id };
    this.invoiceService.getLastSalesPriceToContact(business, asked).subscribe((sale) => {
      this.lastSales[key] = sale ?? { unitPrice: -1, currency: business.currency };
      this.view.markForCheck();
    });
  }
}
