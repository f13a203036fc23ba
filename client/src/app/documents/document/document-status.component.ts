/*
 * Turns a document's status into an icon, a translated word and a colour. All three hang on the
 * one getter `approved`, so they cannot disagree: the template reads it for icon and word, and the
 * host class for the colour.
 */
import { Component, Input } from '@angular/core';
import { DocumentStatus } from '@common/enums';
import { TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';

/** Shows whether a document is a draft or approved, by a sign and a word. */
@Component({
  selector: 'app-document-status',
  host: { '[class.approved]': 'approved' },
  imports: [IconComponent, TranslatePipe],
  template: `<lg-icon [name]="approved ? 'success' : 'draft'" />{{ (approved ? 'Approved' : 'Draft') | translate }}`,
  styles: `
    :host {
      --lg-icon: 16px;
      display: flex;
      align-items: center;
      gap: 4px;
      color: var(--lg-orange);
    }
    :host(.approved) {
      color: var(--lg-blue);
    }
    // In a phone's header it stands below the title, with the tools.
    :host-context(.crowded) {
      order: 2;
      margin-inline: 12px auto;
    }
  `,
})
export class DocumentStatusComponent {
  @Input({ required: true }) status = DocumentStatus.Draft;

  protected get approved(): boolean {
    // Any value other than Approved, a missing one included, is shown as a draft.
    return this.status === DocumentStatus.Approved;
  }
}
