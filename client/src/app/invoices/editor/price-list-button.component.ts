/*
 * Offers a menu of price lists and shows the title of the selected one; without a selection
 * nothing is drawn. The menu is built from the form when the selection differs from the one it was
 * built for, and kept otherwise. Choosing an entry changes the form, shows a warning if there is
 * one, and tells the host. The next check then finds another selection and builds the menu again.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { givenName } from '@common/localization/message';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifyWarning } from '@kit/layers/notify';
import type { InvoiceForm, PriceList } from './invoice-form';

/** Chooses the list from which an invoice takes its prices, where there are any. */
@Component({
  selector: 'app-price-list-button',
  imports: [LocalDigitsPipe, MenuButtonComponent],
  template: `
    @if (form.selectedPriceList; as list) {
      <lg-menu-button
        id="price-list-button"
        icon="prices"
        hint="Price-List"
        [text]="mobile ? '' : (givenName(list.title) | localDigits)"
        [items]="items"
      />
    }
  `,
  styles: ':host { display: contents; }',
})
export class PriceListButtonComponent {
  @Input({ required: true }) form!: InvoiceForm;
  /** Tells that the prices of the lines may have changed. */
  @Output() readonly chosen = new EventEmitter<void>();

  protected readonly givenName = givenName;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  private menu: { selected: PriceList | null; items: MenuItem[] } = { selected: null, items: [] };

  /**
   * The template reads this on each check, so the same array must come back while nothing has
   * changed; a new one each time would look like a changed input to the menu button.
   */
  protected get items(): MenuItem[] {
    const { filteredPriceList, selectedPriceList: selected } = this.form;
    // The check marks are fixed when the entries are built. With A selected and B chosen, the
    // selection B differs from the kept A, so all entries are rebuilt with B checked. A change in
    // the filtered lists alone rebuilds nothing.
    if (selected !== this.menu.selected) {
      const items = filteredPriceList.map((list) => ({
        text: givenName(list.title),
        checked: list === selected,
        action: () => {
          // The host is told even when a warning comes back, since the prices may have changed all
          // the same.
          const warning = this.form.choosePriceList(list);
          if (warning) notifyWarning(warning, 8000);
          this.chosen.emit();
        },
      }));
      this.menu = { selected, items };
    }
    return this.menu.items;
  }
}
