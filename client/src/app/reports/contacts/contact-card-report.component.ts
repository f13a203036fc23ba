/*
 * Runs the report page of one contact and hands the frame a set of callbacks. The contact select
 * sets `contact` and `recordId` together and asks for an update, while `prepare` goes the other
 * way and loads the contact for a given `recordId`. The callbacks of `describe` read the fields at
 * the moment they are called, so they follow the current contact, period and tab. The fragment
 * shows the card, shares `tab` with this page, and tells `print`, `excel` and `tableId` which
 * table and currency are on screen.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ContactCardTab } from '@common/reports/contact-card';
import { ContactService } from '@core/api/contact.service';
import type { Contact } from '@core/models/contact';
import { ContactCard } from '@core/models/contact-card';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { of, tap } from 'rxjs';
import { CardPage } from '../cards/card-page';
import type { ReportGridComponent } from '../frame/report-grid.component';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { ContactCardFragmentComponent } from './contact-card-fragment.component';

/** The statement of one contact. Prints and exports have the open tab. */
@Component({
  selector: 'app-contact-card-report',
  imports: [ButtonComponent, ContactCardFragmentComponent, ContactSelectComponent, ReportComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-contact-select
          #select
          label="Contact"
          style="--width: 340px"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [disabled]="loading"
          [value]="contact"
          (valueChange)="contact = $event; recordId = $event?.id ?? 0; updateReport()"
        />
      </ng-template>
      <ng-template #more>
        <div class="commands">
          @for (command of commands; track command.text) {
            <lg-button
              [icon]="command.icon"
              [text]="command.text"
              [disabled]="!command.allowed"
              (click)="go(command.address)"
            />
          }
        </div>
      </ng-template>
      <ng-template #body>
        <app-contact-card-fragment
          [business]="business"
          [financialYear]="financialYear"
          [contact]="contact"
          [project]="project"
          [card]="allData ?? emptyCard"
          [startDate]="start"
          [endDate]="end"
          [(tab)]="tab"
        />
      </ng-template>
    </app-report>
  `,
  styles: `
    .commands {
      --lg-button-text: start;
      display: flex;
      flex-direction: column;
      min-width: 150px;
    }
  `,
})
export class ContactCardReportComponent extends CardPage<ContactCard> {
  /**
   * Null while none is chosen or the chosen one is still loading; `recordId` is then 0 or the id
   * being loaded.
   */
  protected contact: Contact | null = null;
  /**
   * One instance for the life of the page: the template falls back to it while `allData` is null,
   * and a new card at each check would count as a changed input.
   */
  protected readonly emptyCard = new ContactCard();
  /**
   * An address must end just where the id belongs, as `go` appends it: contact 12 gives
   * `?contact=12`. The rights are read once, when the page is created, and a command with two
   * rights needs both.
   */
  protected readonly commands = [
    { text: 'Edit', icon: 'edit', address: `${PageUrl.Contact}/`, allowed: this.holds(Permission.Contact_Save) },
    {
      text: 'Receive',
      icon: 'arrowdown',
      address: `${PageUrl.Receive}?contact=`,
      allowed: this.holds(Permission.Receipt_Save, Permission.Receipt_Contact),
    },
    {
      text: 'Pay',
      icon: 'arrowup',
      address: `${PageUrl.Pay}?contact=`,
      allowed: this.holds(Permission.Payment_Save, Permission.Payment_Contact),
    },
  ] as const;

  /**
   * Stands in the `body` template, so it is undefined until that has been rendered, despite the
   * `!`.
   */
  @ViewChild(ContactCardFragmentComponent) private readonly fragment!: ContactCardFragmentComponent;
  private readonly contactService = inject(ContactService);
  private readonly router = inject(Router);

  protected describe(): ReportConfig<object, ContactCard> {
    // A function, so that period and contact are those of the call. It throws without a contact,
    // so `read`, `print` and `excel` need one to be set.
    const asked = () => ({ ...this.period, contactId: this.contact!.id });
    const checks = () => this.tab === ContactCardTab.Checks;
    return {
      title: 'Contact-Card',
      filters: ['dates', 'own', 'project'],
      balances: true,
      own: ['recordId', 'tab'],
      // The contact is cleared before the request, so `key` gives null in the meantime and the
      // former contact is not taken for the new id. An id of 0 gives null with no request.
      prepare: () => {
        this.contact = null;
        return this.recordId
          ? this.contactService
              .get(this.business, this.financialYear, this.recordId)
              .pipe(tap((contact) => (this.contact = contact)))
          : of(null);
      },
      // Holds what the answer of `read` depends on, such as [12, start, end, 0] for contact 12 and
      // project 0. The tab is left out because one card serves all the tabs.
      key: () => this.contact && [this.contact.id, this.start, this.end, this.projectId],
      read: () => {
        // The old card goes at once, so that nothing of the last contact stands under the name of the next.
        this.allData = null;
        return this.cards.getContactCard(...this.books, asked());
      },
      // The archive goes by id but the note by code: a contact with id 12 and code 7 has the note
      // key `contact-7`.
      record: () =>
        this.contact && { archiveType: 'Contact', id: this.contact.id, noteKey: `contact-${this.contact.code}` },
      file: (ending) =>
        (ending === 'pdf' && checks() ? `${translator().translate('Received-Checks')} - ` : '') +
        this.contact!.displayName,
      // Needs a tab that has a printed form; `printsPaper` is false while the fragment has none.
      tableId: () => this.fragment.printed!.tableId,
      // Received checks have a print call of their own, which takes neither a tab nor a currency.
      print: (tableSetting, loadOptions) =>
        checks()
          ? this.printService.contactCardCheck(...this.books, { ...asked(), tableSetting, loadOptions })
          : this.printService.contactCard(...this.books, {
              ...asked(),
              tab: this.fragment.printed!.tab,
              currency: this.fragment.filterByCurrency,
              tableSetting,
              loadOptions,
            }),
      // Sends the open tab itself and not the fragment's `printed`, so it doesn't depend on the
      // tab having a printed form.
      excel: (loadOptions) =>
        this.exportService.contactCard(...this.books, {
          ...asked(),
          tab: this.tab,
          currency: this.fragment.filterByCurrency,
          loadOptions,
        }),
    };
  }

  /** Whether the open tab can be printed: drafts can't, nor the other accounts before one is chosen. */
  override get printsPaper(): boolean {
    // Until the fragment exists there is no tab to ask, and the answer of the base class stands
    // alone.
    return super.printsPaper && (!this.fragment || !!this.fragment.printed);
  }

  override get innerGrid(): ReportGridComponent | undefined {
    return this.fragment?.grid;
  }

  protected go(address: string): void {
    void this.router.navigateByUrl(this.address(address) + this.contact!.id);
  }

  /**
   * Demands all the given rights, not just one of them.
   */
  private holds(...rights: Permission[]): boolean {
    return rights.every((right) => this.businessUser.hasPermission(right));
  }
}
