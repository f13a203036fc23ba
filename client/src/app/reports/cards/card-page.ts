import { afterEveryRender, Directive, inject, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { CardReportService } from '@core/api/card-report.service';
import { skip } from 'rxjs';
import { ReportPage } from '../frame/report-page';

/** The base of reports about the one record that the address ends with, or that is chosen in the `#select`. */
@Directive()
export abstract class CardPage<Card> extends ReportPage<object, Card> {
  protected readonly cards = inject(CardReportService);
  private readonly activated = inject(ActivatedRoute);
  /** The id of the record that the page is about; 0 for none. It begins with the one in the address. */
  protected recordId = this.idInPath;
  /** The place of the open tab. Other filters begin with the first. */
  protected tab = 0;
  @ViewChild('select') private readonly select?: { focus(): void };

  constructor() {
    super();
    // A link from one card to another of its kind keeps the page, which then takes over the new record.
    this.activated.paramMap.pipe(skip(1), takeUntilDestroyed()).subscribe(() => {
      this.recordId = this.idInPath;
      this.prepared = false;
      this.reload();
    });
    const focusing = afterEveryRender(() => {
      if (!this.select || this.loading) return;
      focusing.destroy();
      if (!this.mobile && !this.placeLeft) setTimeout(() => this.select?.focus());
    });
  }

  override updateReport(): void {
    // Until the first answer the page stands as it was left.
    if (!this.initializing) this.tab = 0;
    super.updateReport();
  }

  private get idInPath(): number {
    return Math.trunc(Number(this.activated.snapshot.paramMap.get('id'))) || 0;
  }
}
