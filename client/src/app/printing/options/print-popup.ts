import { Directive, EventEmitter, inject, Input, type OnChanges, Output } from '@angular/core';
import type { PrintFormType } from '@common/print/form-type';
import { paperSizes } from '@common/print/paper';
import type { FileRequest } from '@core/api/file-api';
import { PrintService } from '@core/api/print.service';
import { SettingService } from '@core/api/setting.service';
import { deliver, type PrintTarget } from '@core/deliver';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { TemplateChoice } from '../template-choice';

type PaperSetting = 'documentPaperSize' | 'receiptPaperSize' | 'paymentPaperSize';

/** The options that a popup offers. Each `key` is the name under which the device keeps that choice. */
export interface PrintOptions {
  template: { type: PrintFormType; key: string; designersOnly?: boolean };
  /**
   * The paper. Without it nothing is printed but by a template. `setting` names the business's choice, for a device
   * without one.
   */
  paper?: { key: string; sizes?: readonly string[]; setting?: PaperSetting };
  flags?: Record<string, { label: Message; key: string }>;
  /** A choice of one among several items, by its place. */
  select?: { label: Message; key: string; items: string[] } | false;
}

/** Asks how records are printed, and prints them. Each kind describes its options around `app-print-options`. */
@Directive()
export abstract class PrintPopup<Flag extends string = never> implements OnChanges {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() printTarget: PrintTarget = 'print';
  @Input() visible = false;
  @Output() readonly visibleChange = new EventEmitter<boolean>();
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();

  options!: PrintOptions;
  readonly template = new TemplateChoice();
  paperSizes: string[] = [];
  /** The chosen paper. It is empty while it is being asked for: the server then takes the business's. */
  paperSize = '';
  flags = {} as Record<Flag, boolean>;
  selected = 0;
  protected readonly printService = inject(PrintService);
  private readonly settingService = inject(SettingService);

  protected abstract describe(): PrintOptions;
  protected abstract request(): FileRequest;
  protected abstract fileName(): string;

  get flagNames(): Flag[] {
    return Object.keys(this.options.flags ?? {}) as Flag[];
  }

  get offersTemplates(): boolean {
    return !this.options.template.designersOnly || this.businessUser.allowFormDesigner;
  }

  /** The choices are read once, and again only when the host turns to another kind of record. */
  ngOnChanges(): void {
    const options = this.describe();
    if (options.template.key === this.options?.template.key) return;
    this.options = options;
    const { template, paper, select } = options;
    this.paperSizes = [...(paper?.sizes ?? paperSizes)];
    this.paperSize = this.offered(paper && localStorage.getItem(paper.key));
    if (!this.paperSize && paper?.setting) this.askPaper(paper.setting);
    else this.paperSize ||= paperSizes[0];
    for (const flag of this.flagNames) this.flags[flag] = localStorage.getItem(options.flags![flag].key) === '1';
    this.selected = Number(select && localStorage.getItem(select.key)) || 0;
    if (this.offersTemplates) this.template.load(this.businessUser.business, template.type, template.key);
  }

  print(): void {
    this.backClick();
    const { paper, flags, select } = this.options;
    if (paper && this.paperSize) localStorage.setItem(paper.key, this.paperSize);
    for (const flag of this.flagNames) localStorage.setItem(flags![flag].key, this.flags[flag] ? '1' : '0');
    if (select) localStorage.setItem(select.key, String(this.selected));
    this.template.store();
    deliver(this.request(), {
      target: this.printTarget,
      name: `${this.fileName()}.pdf`,
      loading: (on) => this.loadingChange.emit((this.loading = on)),
    });
  }

  backClick(): void {
    this.visibleChange.emit((this.visible = false));
  }

  private offered(paperSize: string | null | undefined): string {
    return this.paperSizes.find((size) => size === paperSize) ?? '';
  }

  private askPaper(setting: PaperSetting): void {
    const take = (paperSize = '') => (this.paperSize ||= this.offered(paperSize) || paperSizes[0]);
    this.settingService
      .getPrintSetting(this.businessUser.business)
      .subscribe({ next: (stored) => take(stored[setting]), error: () => take() });
  }
}

/** The members of a record that a popup needs. */
export interface Numbered {
  id: number;
  number: number | string | null;
}

export const idsOf = (records: readonly Numbered[]) => records.map(({ id }) => id);
export const numbersOf = (records: readonly Numbered[]) => records.map(({ number }) => number).join(', ');
