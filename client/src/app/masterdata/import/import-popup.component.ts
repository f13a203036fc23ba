/*
 * Sends a picked spreadsheet to the import service and shows one of two popups: the upload form,
 * or a report once some rows were not imported. The arrays `failedRows` and `knownRows` decide
 * between them, so filling either one in `upload` switches the template. When every row succeeds
 * no report appears; a notice is shown and the popup asks to be closed. While a request runs, the
 * form can neither be closed nor sent again, nor can another file be picked.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { type ImportedRow, ImportService } from '@core/api/import.service';
import { isUnanswered } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FileInputComponent } from '@kit/editors/file-input.component';
import { clearErrors, notifySuccess } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { tap } from 'rxjs';

/**
 * Keyed by `kind`, so a further kind needs its entry here. The texts are put in as HTML, since the
 * template binds them to `innerHTML`.
 */
const notes = { contacts: 'Contact-Import-Notes', products: 'Product-Import-Notes' };

/** Takes contacts or products from a spreadsheet, and afterwards names the rows that were refused. */
@Component({
  selector: 'app-import-popup',
  imports: [
    ButtonComponent,
    FileInputComponent,
    LocalDigitsPipe,
    NgTemplateOutlet,
    PopupComponent,
    ProgressComponent,
    TranslatePipe,
  ],
  template: `
    <ng-template #list let-rows>
      <div class="scroll" tabindex="0" role="log">
        @for (row of rows; track row.index) {
          <div>
            {{ 'Record' | translate }} #<b>{{ row.index + 1 | localDigits }}</b
            >: {{ row.message | localDigits }}
          </div>
        }
      </div>
    </ng-template>
    @if (failedRows.length + knownRows.length > 0) {
      <lg-popup title="Import-Report" [width]="480" (close)="close.emit()">
        <p>
          {{ 'Import-Done-Rows' | translate: importedCount | localDigits }}
          @if (failedRows.length) {
            {{ 'Import-Failed-Rows' | translate: failedRows.length | localDigits }}
          }
        </p>
        @if (failedRows.length) {
          <div class="failed">
            <ng-container [ngTemplateOutlet]="list" [ngTemplateOutletContext]="{ $implicit: failedRows }" />
          </div>
        }
        @if (knownRows.length) {
          <details>
            <summary>{{ 'Import-Known-Rows' | translate: knownRows.length | localDigits }}</summary>
            <ng-container [ngTemplateOutlet]="list" [ngTemplateOutletContext]="{ $implicit: knownRows }" />
          </details>
        }
      </lg-popup>
    } @else {
      <lg-popup title="Excel-Import" [width]="480" (close)="loading || close.emit()">
        @if (loading) {
          <lg-progress />
        }
        <div class="scroll" [innerHTML]="notes[kind] | translate"></div>
        <div class="commands">
          <a download [href]="sampleFile + kind + '-excel'">{{ 'Download-Sample-File' | translate }}</a>
          <lg-file-input
            accept="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"
            [text]="file ? (file.name | localDigits) : 'Select-File'"
            [disabled]="loading"
            (picked)="file = $event[0]"
          />
          <lg-button
            icon="upload"
            text="Upload"
            shortcut="F8"
            look="filled"
            tone="success"
            [disabled]="!file || loading"
            (click)="upload()"
          />
        </div>
      </lg-popup>
    }
  `,
  styles: `
    p {
      margin-top: 0;
    }
    .scroll {
      max-height: 300px;
      overflow: auto;
    }
    .failed {
      margin-bottom: var(--lg-gap);
      color: var(--lg-red);
    }
    summary {
      cursor: pointer;
    }
    .commands {
      display: grid;
      gap: var(--lg-gap);
      width: min(300px, 100%);
      margin: var(--lg-gap) auto 0;
      text-align: center;
    }
    lg-file-input {
      display: grid;
    }
  `,
})
export class ImportPopupComponent {
  /**
   * Also the name of the method called on the import service and part of the sample file's
   * address, so its values must fit both as well as `notes`.
   */
  @Input({ required: true }) kind!: 'contacts' | 'products';
  /** Tells that rows have become records, now or when the same file was sent before and its answer was lost. */
  @Output() readonly imported = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  protected readonly notes = notes;
  /**
   * The template appends the kind and `-excel`, so for contacts the address ends in
   * `contacts-excel`. The language is read once, when the popup is made.
   */
  protected readonly sampleFile = `${HttpService.apiUrl}bdata/template/${inject(UiHelperService).getLanguage()}/`;
  /**
   * As long as this is empty the upload button stays disabled.
   */
  protected file: File | null = null;
  /**
   * Rows that were refused and are not there yet. They are listed openly in the report, while the
   * known rows are folded away.
   */
  protected failedRows: ImportedRow[] = [];
  protected knownRows: ImportedRow[] = [];
  protected importedCount = 0;
  protected loading = false;
  private readonly importService = inject(ImportService);
  private readonly session = inject(SessionService);

  protected upload(): void {
    // A business user and a financial year must have been chosen before; without a business user
    // this line throws and nothing is sent.
    const { business } = this.session.getCurrentBusinessUser().value!;
    const year = this.session.getCurrentFinancialYear().value!;
    // Messages of an earlier try would otherwise stand beside the outcome of this one.
    clearErrors();
    // Who has put the sheet right must pick it anew. Without an answer the same file goes on where the first try has ended.
    const refused = (failure: unknown) => void (isUnanswered(failure) || (this.file = null));
    // `tap` only looks at the failure and lets it pass, so `runRequest` still receives it.
    const request = this.importService[this.kind](business, year, this.file!).pipe(tap({ error: refused }));
    runRequest(
      request,
      (on) => (this.loading = on),
      (rows) => {
        // Of 10 rows with 2 refused and 3 already there, `others` holds 5; `failedRows` gets 2,
        // `knownRows` 3, and `importedCount` is 10 - 5 = 5.
        const others = rows.filter(({ success }) => !success);
        this.failedRows = others.filter(({ isThere }) => !isThere);
        this.knownRows = others.filter(({ isThere }) => isThere);
        this.importedCount = rows.length - others.length;
        // This comes before the early return, so that the page behind is told even when the report
        // stays open. It is also sent when no row at all was imported.
        this.imported.emit();
        if (others.length > 0) return;
        // Reached only when no row was left out. Closing comes last because the owner may destroy
        // the popup on it.
        notifySuccess('Data-Imported-Successfully', 3000);
        this.close.emit();
      },
    );
  }
}
