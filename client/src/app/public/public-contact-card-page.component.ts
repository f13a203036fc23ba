/*
 * Shows a contact's account to an outsider who came by a key, and lets them change the year,
 * print, export or pay. The constructor hands `PublicPage` the request and what to do with its
 * answer; the template stays empty until `data` is there. `key` is the year on show and goes into
 * the requests for transactions, prints and sheets. `newest` is set once with it and stays when
 * the year changes, because a payment goes by what is owed now. The card fragment holds the open
 * tab and the filters, and printing and exporting read them from there.
 */
import { Component, ViewChild, inject } from '@angular/core';
import { TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { ContactCardTab } from '@common/reports/contact-card';
import type { PublicContactData } from '@core/api/public.service';
import { deliver } from '@core/deliver';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { ContactCardFragmentComponent } from '@app/reports/contacts/contact-card-fragment.component';
import { CenterPageBackgroundComponent } from './center-page-background.component';
import { PublicFooterComponent } from './public-footer.component';
import { PublicHeaderComponent } from './public-header.component';
import { PublicPage } from './public-page';

/** A contact's own account with the business, year by year. */
@Component({
  selector: 'app-public-contact-card-page',
  imports: [
    ButtonComponent,
    CenterPageBackgroundComponent,
    ContactCardFragmentComponent,
    LocalizeSelectBoxDirective,
    PublicFooterComponent,
    PublicHeaderComponent,
    SelectBoxComponent,
    TranslatePipe,
  ],
  template: `
    <app-center-page-background style="--sheet: 1400px" [page]="this">
      @if (data) {
        <app-public-header [business]="data.business" [title]="'Contact-Card' | translate" />
        <main>
          <div class="tools">
            <lg-select-box
              title="Financial-Year-Information"
              appLocalizeSelectBox
              valueExpr="key"
              displayExpr="name"
              [items]="data.years"
              [value]="key"
              (valueChange)="onYearChanged($event)"
            />
            @if (data.paymentLink) {
              <lg-button
                text="Online-Payment"
                tone="success"
                look="filled"
                [disabled]="loading"
                (click)="onlinePayment()"
              />
            }
            <div>
              <lg-button
                icon="exportpdf"
                hint="Pdf-Export"
                tone="orange"
                [disabled]="loading || !card.printed"
                (click)="print(true)"
              />
              <lg-button icon="exportxlsx" hint="Excel-Export" tone="success" [disabled]="loading" (click)="excel()" />
              <lg-button
                icon="print"
                hint="Print"
                tone="default"
                [disabled]="loading || !card.printed"
                (click)="print(false)"
              />
            </div>
          </div>
          <app-contact-card-fragment
            #card
            isPublic
            [business]="data.business"
            [contact]="data.contact"
            [card]="data.card"
            [readPublicAccount]="readAccount"
          />
        </main>
        <app-public-footer [business]="data.business" />
      }
    </app-center-page-background>
  `,
  styleUrl: './public.scss',
  styles: `
    main {
      display: flex;
      flex-direction: column;
    }
    .tools {
      display: flex;
      flex-wrap: wrap;
      gap: var(--lg-gap);
      justify-content: end;
      padding: 8px var(--lg-pad);
    }
    lg-select-box {
      flex: 0 1 300px;
      margin-inline-end: auto;
    }
    app-contact-card-fragment {
      flex: 1 0 600px;
      min-height: 0;
    }
    :host-context(.app-mobile) .tools {
      lg-select-box {
        flex-basis: 100%;
      }
      > lg-button {
        margin-inline-end: auto;
      }
    }
  `,
})
export class PublicContactCardPageComponent extends PublicPage<PublicContactData> {
  @ViewChild(ContactCardFragmentComponent) private readonly cardFragment!: ContactCardFragmentComponent;
  private readonly printSettingService = inject(PrintSettingService);
  /** The key of the open year, which tells what the contact owes now, whatever year is shown. */
  private newest = '';
  /**
   * An arrow function, because it is passed to the fragment as an input and called from there. It
   * reads `key` at each call, so the transactions are those of the year chosen by then.
   */
  protected readonly readAccount = (accountId: number) =>
    this.publicService.contactTransactions({ key: this.key, accountId });

  constructor() {
    super();
    this.follow(
      (key) => this.publicService.contact(key),
      (data) => {
        this.speak(data);
        // Takes the first year that isn't closed: with one closed and one open year, the open
        // one's key. If all are closed, the key the page was opened with stays for both.
        this.key = this.newest = data.years.find(({ closed }) => !closed)?.key ?? this.key;
      },
    );
  }

  /**
   * Replaces only the card. The business, the contact, the list of years and the payment link stay
   * as they were first loaded.
   */
  protected onYearChanged(key: string): void {
    const before = this.key;
    // Is set before the answer comes, so the select box shows the choice at once and the answer
    // can be compared with it.
    this.key = key;
    this.loading = true;
    this.byKey(this.publicService.contact(key)).subscribe({
      next: ({ card }) => {
        this.loading = false;
        // An answer that has been overtaken is dropped: if year B is chosen and then year C, B's
        // card finds C's key here and isn't shown.
        if (key === this.key) this.data!.card = card;
      },
      // After a failure the old year comes back: what is printed must be the year that is shown.
      error: () => ([this.loading, this.key] = [false, before]),
    });
  }

  /**
   * Serves both buttons, which are disabled until the fragment has set `printed`; that is why it
   * can be read without a check.
   */
  protected print(pdf: boolean): void {
    const { filterByCurrency } = this.cardFragment;
    const { tableId, tab } = this.cardFragment.printed!;
    // Taken at the click, like the tab and the table: the print settings come later, and the
    // visitor may have changed the tab by then.
    const loadOptions = this.cardFragment.getLoadOptions();
    const checks = tab === ContactCardTab.Checks;
    // On the tab of checks the translated 'Received-Checks' and a dash go before the contact's
    // name; on the others the file has the name alone.
    const name = `${checks ? `${translator().translate('Received-Checks')} - ` : ''}${this.data!.contact.displayName}.pdf`;
    // The settings belong to the table that is printed, so the request can't be put together until
    // they have come.
    this.printSettingService.show(tableId, null, pdf).subscribe((tableSetting) => {
      const asked = { key: this.key, tableSetting, loadOptions };
      // Checks have a request of their own, which takes neither a tab nor the choice of currency.
      // The other tabs share one and are told apart by `type`.
      const request = checks
        ? this.publicService.contactCheckPrint(asked)
        : this.publicService.contactPrint({ ...asked, type: tab, filterByCurrency });
      // The same request serves both buttons; only the target differs, so a PDF and a print are
      // asked for with the same options.
      deliver(request, { target: pdf ? 'pdf' : 'print', name, loading: this.busy });
    });
  }

  protected excel(): void {
    // Here `tab` is the fragment's own and has to be called to get the open tab, unlike the plain
    // value within `printed`.
    const { tab, filterByCurrency } = this.cardFragment;
    // The sheet has the first tab, whichever is open.
    const loadOptions = tab() === ContactCardTab.Transactions ? this.cardFragment.getLoadOptions() : null;
    // With null as `loadOptions` the sheet isn't narrowed by the filters of another tab; the year
    // on show still counts.
    deliver(this.publicService.contactExcel({ key: this.key, loadOptions, filterByCurrency }), {
      name: `${this.data!.contact.displayName}.xlsx`,
      loading: this.busy,
    });
  }

  /**
   * Asks for the newest year again, whatever year is on show, and takes both the balance and the
   * link from that answer.
   */
  protected onlinePayment(): void {
    // The page may have been open since before an earlier payment.
    this.toPayment(this.publicService.contact(this.newest), ({ paymentLink, card: { balance, balanceType } }) => {
      // Only a debit balance is a debt of the contact. A debit of 250 gives 250 whatever its sign,
      // and any other type gives 0.
      const owed = balanceType === TransactionType.Debit ? Math.abs(balance) : 0;
      // A debt of 250 adds '?a=250' to the link. With nothing owed the link is opened without an
      // amount.
      location.assign(owed ? `${paymentLink}?a=${owed}` : paymentLink);
    });
  }
}
