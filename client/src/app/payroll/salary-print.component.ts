/*
 * Asks how a payroll shall be printed, then has the print service make it. Calling ask() fills
 * tableSetting, which makes the template show the popup; the popup's close event leads to
 * runPrint(), which clears tableSetting again and, if confirmed, saves the options before it
 * requests the print. The chosen kind decides between the table and slips with a title and a note.
 * As ask() loads the options anew, what was typed before a cancel is dropped, while the kind stays
 * as last chosen.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { PrintSettingFragmentComponent } from '@app/printing/tables/print-setting-fragment.component';
import { TableSetting } from '@app/printing/tables/table-setting';
import { madeText } from '@common/localization/message';
import { earningColumns } from '@common/print/table-columns';
import { PrintService } from '@core/api/print.service';
import { deliver, type PrintTarget } from '@core/deliver';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { SalaryDocument } from '@core/models/salary-document';
import { UiHelperService } from '@core/ui-helper.service';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { apartFromForm } from '@kit/validation/validation-group';

/** Prints the payroll on the screen, saved or not: as one list, or as a slip for each employee. */
@Component({
  selector: 'app-salary-print',
  providers: [apartFromForm],
  imports: [
    LocalizeSelectBoxDirective,
    PrintSettingFragmentComponent,
    RadioGroupComponent,
    SwitchComponent,
    TextBoxComponent,
  ],
  template: `
    @if (tableSetting) {
      <app-print-setting-fragment
        tableSettingId="salary"
        [tableSetting]="tableSetting"
        [titles]="titles"
        [pdf]="target === 'pdf'"
        [asTable]="!asSlips"
        (close)="runPrint($event)"
      >
        <ng-template #template>
          <lg-radio-group appLocalizeSelectBox title="Type" layout="horizontal" [items]="kinds" [(value)]="kind" />
          @if (asSlips) {
            <lg-text-box required label="Title" [maxLength]="200" [(value)]="slips.title" />
            <lg-switch label="Print-Note" [(value)]="slips.showNote" />
          }
        </ng-template>
      </app-print-setting-fragment>
    }
  `,
})
export class SalaryPrintComponent {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) salary!: SalaryDocument;
  @Output() readonly loadingChange = new EventEmitter<boolean>();

  /** The setting of the table while it is asked for; null otherwise. */
  protected tableSetting: TableSetting | null = null;
  protected readonly kinds = ['Payroll-List', 'Payroll-Form'];
  protected kind = this.kinds[0];
  /** The options for slips. The device keeps them for each stored payroll, with the table's setting. */
  protected slips = { title: '', showNote: true };
  protected target: PrintTarget = 'print';
  private readonly printService = inject(PrintService);
  private readonly language = inject(UiHelperService).getLanguage();

  protected get asSlips(): boolean {
    return this.kind === this.kinds[1];
  }

  /** The names of the earnings that have columns of their own. */
  protected get titles(): Record<string, Message> {
    // Columns and earnings are matched by position: the first key gets the name of the first item
    // in the payroll's setting. With two items, only the first two columns can get titles; for the
    // others the name is undefined, and the next line leaves them out.
    const named = earningColumns.map((key, place) => [key, this.salary.setting.items[place]?.name] as const);
    return Object.fromEntries(named.flatMap(([key, name]) => (name ? [[key, madeText(name)]] : [])));
  }

  /**
   * The business is part of the key because loading and saving the table's setting isn't told
   * which business is open.
   */
  private get slipsKey(): string {
    return `${this.business.key} ${this.salary.id}`;
  }

  /** Asks how to print. The columns are the usual ones each time; the paper is remembered. */
  ask(target: PrintTarget): void {
    const { paperSize, extra } = TableSetting.load(this.language, 'salary')!;
    // The loaded extra is handed on as the same object, so the entries of other payrolls are still
    // in it when runPrint() adds one and saves.
    this.tableSetting = Object.assign(TableSetting.getSetting('salary')!, { paperSize, extra });
    // The default stands in for a missing value only; a stored false stays false.
    const { title, showNote = true } = extra[this.slipsKey] ?? {};
    this.slips = { title: title || this.salary.description, showNote };
    this.target = target;
  }

  protected runPrint(confirmed: boolean): void {
    const { tableSetting, printService, slips } = this;
    // The local constant keeps the setting for the steps below. Clearing the field closes the
    // popup, confirmed or not.
    this.tableSetting = null;
    if (!confirmed) return;
    const { title, showNote } = slips;
    // A title that nobody has changed follows the payroll's description.
    const own = title === this.salary.description ? '' : title;
    // Without an id there is no key to keep the options under, but the setting itself is still
    // saved. For a payroll described as "May", an untouched title is stored as ''; once the
    // description is "June", ask() offers "June".
    if (this.salary.id) tableSetting!.extra[this.slipsKey] = { title: own, showNote };
    tableSetting!.save(this.language);
    const books = [this.business, this.financialYear] as const;
    const salary = this.salary.toIdObject();
    const request = this.asSlips
      ? printService.payroll(...books, { salary, idList: [], paperSize: tableSetting!.paperSize, title, showNote })
      : printService.salary(...books, { salary, tableSetting });
    deliver(request, { target: this.target, name: 'payroll.pdf', loading: (on) => this.loadingChange.emit(on) });
  }
}
