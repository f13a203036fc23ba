/*
 * Shows tax records in a grid with one tab per tax status and runs commands on the selected rows.
 * A command goes through obey, which checks the selection and then opens a popup, asks a question
 * or calls the service at once. Its request ends in change, which follows it and then closes the
 * popup and refreshes the grid. The business and financial year of the list travel as one pair to
 * the columns, the commands, the prints and the exports.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { invoicePages } from '@app/invoices/invoice-pages';
import { FormPopupComponent } from '@app/invoices/popups/form-popup.component';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { InvoiceType, TaxInvoiceStatus } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { highestTaxSerial, taxIdLength, TaxInvoicePattern, TaxInvoiceType, taxStatusTexts } from '@common/tax-invoice';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { TaxCollectService } from '@core/api/tax-collect.service';
import { deliver } from '@core/deliver';
import type { HttpRequest } from '@core/http-request';
import { TranslatePipe } from '@core/localization/pipes';
import { type TaxInvoice, TaxInvoiceAdditionalData } from '@core/models/tax-invoice';
import { PageUrl } from '@core/page-url';
import { Questions } from '@core/questions';
import { recordName } from '@core/record-name';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { IconComponent } from '@kit/icons/icon.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { PopupComponent } from '@kit/layers/popup.component';
import { TabsComponent } from '@kit/layers/tabs.component';
import type { ValidationRule } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CallOutcome } from '@shared/object-list/call-outcome';
import { entityList } from '@shared/object-list/entity-list';
import { tooMany } from '@shared/object-list/list-commands';
import type { ListTab } from '@shared/object-list/object-list-config';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { StatusMarkComponent } from '@shared/status-mark.component';
import { taxColumns } from './tax-columns';
import { type TaxCommand, taxCommands } from './tax-commands';

/** The page on which sales and sales returns are prepared for the tax office, sent there and followed. */
@Component({
  selector: 'app-tax-collect-list',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    CardLinkComponent,
    CellTemplateDirective,
    FormPopupComponent,
    GridComponent,
    GridSettingsDirective,
    IconComponent,
    MenuButtonComponent,
    NumberBoxComponent,
    PopupComponent,
    RecordLinkComponent,
    StatusMarkComponent,
    TabsComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  templateUrl: './tax-collect-list.component.html',
  styleUrl: './tax-collect-list.component.scss',
})
export class TaxCollectListComponent {
  @ViewChild(GridComponent) private readonly grid!: GridComponent<TaxInvoice>;
  protected readonly service = inject(TaxCollectService);
  protected readonly views = inject(ItemsViewService);
  /**
   * The commands name their tabs by status number, with 0 for all records, so a tab's place has to
   * equal its status. Object.entries gives integer keys in ascending order, which keeps this true
   * while the statuses run from 1 without a gap. Its keys are strings, hence the plus sign before
   * the filter value.
   */
  protected readonly tabs: ListTab[] = [
    { text: 'All' },
    ...Object.entries(taxStatusTexts).map(([status, text]): ListTab => ({ text, filter: ['status', '=', +status] })),
  ];
  protected readonly list = entityList<TaxInvoice>(this.service, {
    title: 'Tax-Collect',
    tabs: this.tabs,
    sort: [{ selector: 'id', desc: true }],
  });
  /**
   * The const assertion makes this a tuple; a plain array could not be spread into functions that
   * take exactly a business and a year.
   */
  protected readonly books = [this.list.business, this.list.financialYear] as const;
  protected readonly columns = taxColumns(...this.books);
  /** Whether the member may change the records; others only see what becomes of the invoices. */
  protected readonly mayChange = this.list.businessUser.hasPermission(Permission.SaleInvoice_Change_Status);
  /**
   * Without the right to change there are no commands at all. Each choice becomes a menu item that
   * runs the command with its code, so a choice under key 2 calls obey(command, 2); a command
   * without choices gets an empty item list.
   */
  protected readonly commands = (this.mayChange ? taxCommands(this.service, ...this.books) : []).map((command) => ({
    ...command,
    items: Object.entries(command.choices ?? {}).map(([code, text]): MenuItem => ({
      text: madeText(text),
      action: () => this.obey(command, +code),
    })),
  }));
  protected tab = 0;
  /**
   * A first year needs one message key. In other years two messages are translated and joined with
   * a space, so the result is finished text and no longer a key.
   */
  protected readonly emptyText = this.list.financialYear.firstYear
    ? 'Tax-Collect-Is-Empty'
    : madeText(
        ['Tax-Collect-Is-Empty', 'Tax-Collect-Of-Earlier-Years'].map((text) => translator().translate(text)).join(' '),
      );

  /** The popup that is open, with its record and what is typed in it. */
  protected popup: 'reference' | 'serial' | 'errors' | 'additional' | null = null;
  /**
   * Stays undefined until open sets it, so it may be read only while a popup is open. Closing the
   * popup leaves the last record here.
   */
  protected row!: TaxInvoice;
  protected reference = '';
  protected serial = 0;
  protected additionalData = new TaxInvoiceAdditionalData();
  /**
   * Equal bounds mean that a reference must have exactly taxIdLength characters.
   */
  protected readonly referenceRules: ValidationRule[] = [{ type: 'stringLength', min: taxIdLength, max: taxIdLength }];
  protected readonly serialRules: ValidationRule[] = [{ type: 'range', min: 0, max: highestTaxSerial }];
  /**
   * Angular templates see only members of the class, so imported constants reach the template
   * through this object.
   */
  protected readonly known = { PageUrl, InvoiceType, taxIdLength, taxStatusTexts };

  private readonly questions = inject(Questions);
  private readonly messageBox = inject(MessageBoxService);
  private readonly printSettings = inject(PrintSettingService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly busy = (on: boolean) => (this.list.loading = on);
  /**
   * Both arguments are functions because the grid is not there yet when this field is set, and the
   * popup's state must be read at the moment it is asked for.
   */
  private readonly outcome = new CallOutcome(
    () => void this.grid.refresh(),
    () => !!this.popup,
  );

  /**
   * The selection is dropped so that a command on the new tab doesn't take rows that were chosen
   * on the old one.
   */
  protected tabSelected(tab: number): void {
    this.tab = tab;
    this.list.tab = this.tabs[tab];
    this.grid.clearSelection();
    void this.list.dataSource.reload();
  }

  /**
   * The code is the chosen menu entry and stays 0 for commands without choices.
   */
  protected async obey({ most, tabs, question, call, popup }: TaxCommand, code = 0): Promise<void> {
    const rows = this.questions.needSelection(await this.grid.allSelectedRows());
    // Too many rows stop the whole command; it is not carried out for the first ones.
    if (!rows || tooMany(rows.length, most)) return;
    // Popup commands allow one row at most, so the first is the only one. A locked record keeps
    // its serial, and the popup for it stays shut.
    if (popup) return popup === 'serial' && rows[0].locked ? undefined : this.open(popup, rows[0]);
    // A question names the rows that are meant, so those that are with the tax office already can be left out.
    const waiting = question && !tabs.includes(TaxInvoiceStatus.Sent) ? rows.filter(({ locked }) => !locked) : [];
    // With three rows chosen and one locked, Delete names and sends the other two. If all are
    // locked, nothing is left waiting and all chosen rows are meant again. Change-Status lists the
    // Sent tab among its own, so it keeps locked rows.
    const meant = waiting.length ? waiting : rows;
    const ids = meant.map(({ id }) => id);
    // The call is there because a command in taxCommands has either a call or a popup, and those
    // with a popup have returned above.
    const onYes = () => this.change(call!(ids, code));
    const names = meant.map(({ invoice, invoiceType }) => recordName(invoice!, invoiceKinds[invoiceType].title));
    const textParams = [ids.length];
    if (question) this.messageBox.show({ title: 'Warning', text: question, textParams, names, type: 2, onYes });
    else onYes();
  }

  /**
   * The reference starts empty, while the serial starts from the record's own. Object.assign
   * doesn't check the names against the class, so a renamed field has to be renamed here too.
   */
  protected open(popup: NonNullable<typeof this.popup>, row: TaxInvoice): void {
    const additionalData = new TaxInvoiceAdditionalData(row.additionalData ?? undefined);
    Object.assign(this, { popup, row, additionalData, reference: '', serial: row.serial });
  }

  /**
   * The popup must be null before the outcome is told, since the outcome finds out through that
   * field whether one is open.
   */
  protected close(): void {
    this.popup = null;
    this.outcome.popupClosed();
  }

  /** The additional data that was typed: what a colleague has written beside it meanwhile stays. */
  protected typedData({ additionalData: before }: TaxInvoice): Partial<TaxInvoiceAdditionalData> {
    // A value missing before counts as empty, so an untouched blank field is left out. With a = 1
    // before, typing b = 2 yields only b; clearing a yields a as an empty string, which does count
    // as typed.
    const isTyped = ([name, value]: [string, string]) => value !== (before?.[name as keyof typeof before] ?? '');
    return Object.fromEntries(Object.entries(this.additionalData).filter(isTyped));
  }

  /** Whether the record's type, or its pattern, asks for additional data. */
  protected asksMore(row: TaxInvoice, field: string): boolean {
    // Any field name other than 'type' is judged by the pattern. The type and pattern columns
    // share the 'additional' cell template, so the field tells them apart.
    return field === 'type' ? row.type === TaxInvoiceType.CardPayment : row.pattern === TaxInvoicePattern.Contracting;
  }

  /**
   * The popup closes only in the callback, so what was typed stays in view until then.
   */
  protected change(request: HttpRequest<unknown>): void {
    runRequest(this.outcome.follow(request), this.busy, () => {
      this.popup = null;
      void this.grid.refresh();
    });
  }

  /** Shows a record's invoice. That of another year, which was corrected in this one, opens in its own year. */
  protected showInvoice({ invoice, invoiceType }: TaxInvoice): void {
    const { id, year } = invoice!;
    const { viewUrl } = invoicePages[invoiceType];
    // The invoice is shown from here only when openInYear reports false.
    if (!this.views.openInYear(year, `${viewUrl}/${id}`)) this.views.showInvoice(id, invoiceType);
  }

  /**
   * Needs a record whose invoice has a contact. The refresh brings a changed buyer's name into the
   * grid.
   */
  protected editContact({ invoice }: TaxInvoice): void {
    this.views.editContact(invoice!.contact!.id).subscribe(() => void this.grid.refresh());
  }

  protected print(target: 'print' | 'pdf'): void {
    // The load options are read after the table setting is chosen, so the print follows the list
    // as it stands then.
    this.printSettings.show('taxCollect', null, target === 'pdf').subscribe((tableSetting) => {
      const asked = { tableSetting, loadOptions: this.list.lastLoadOptions };
      const request = this.printService.taxCollect(...this.books, asked);
      deliver(request, { target, name: 'tax-collect.pdf', loading: this.busy });
    });
  }

  /**
   * Unlike print, this asks for no table setting and requests the file at once.
   */
  protected export(): void {
    const request = this.exportService.taxCollect(...this.books, { loadOptions: this.list.lastLoadOptions });
    deliver(request, { name: 'tax-collect.xlsx', loading: this.busy });
  }
}
