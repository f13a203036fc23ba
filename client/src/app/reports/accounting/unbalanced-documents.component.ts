import { Component, inject, Input } from '@angular/core';
import { DocumentsViewFragmentComponent } from '@app/documents/document/documents-view-fragment.component';
import { DocumentService } from '@core/api/document.service';
import type { Document } from '@core/models/document';
import { TranslatePipe } from '@core/localization/pipes';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import type { ReportPage } from '../frame/report-page';

/**
 * A button that opens the documents for which the two sides of a report differ: drafts that don't balance. For a part of the
 * projects it only says why they do.
 */
@Component({
  selector: 'app-unbalanced-documents',
  imports: [AdaptiveFragmentContainerComponent, ButtonComponent, DocumentsViewFragmentComponent, TranslatePipe],
  template: `
    @if (isNarrowed) {
      <p>{{ 'Sides-Differ-By-Projects' | translate }}</p>
    } @else if (page.businessUser.allowDocumentView) {
      <lg-button
        look="outlined"
        tone="danger"
        icon="alert"
        text="Show-Unbalanced-Documents"
        [disabled]="loading || page.loading"
        (click)="show()"
      />
    }
    @if (documents) {
      <app-adaptive-fragment-container [width]="450" height="90%" (close)="documents = null">
        <ng-template #template>
          <app-documents-view-fragment
            [businessUser]="page.businessUser"
            [financialYear]="page.financialYear"
            [documents]="documents"
            [editOnClick]="true"
            (closeClick)="documents = null"
          />
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
  styles: `
    lg-button,
    p {
      margin: var(--lg-gap);
    }
    :host {
      align-self: center;
    }
  `,
})
export class UnbalancedDocumentsComponent {
  @Input({ required: true }) page!: ReportPage<any, any>;

  /** A document may have lines of several projects, so the sides of a single one need not agree. */
  protected get isNarrowed(): boolean {
    return this.page.projectId !== 0 || this.page.businessUser.mustChooseProject;
  }

  protected loading = false;
  /** The documents in the popup, while it is open. */
  protected documents: Document[] | null = null;
  private readonly documentService = inject(DocumentService);

  protected show(): void {
    runRequest(
      this.documentService.getUnbalancedDocuments(this.page.business, this.page.financialYear),
      (on) => (this.loading = on),
      (documents) => (this.documents = documents),
    );
  }
}
