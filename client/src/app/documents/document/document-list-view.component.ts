/*
 * Draws a list row in two parts: the description with the credit amount, then the number, the date
 * and the marks. What every entry has is read straight from `document`, while the lock, the manual
 * or automatic word, the project and the status go through `journal`. That getter gives null for
 * an aggregated entry, which takes all the marks away at once and leaves the shared fields
 * standing.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Document } from '@core/models/document';
import { IconComponent } from '@kit/icons/icon.component';
import type { Entry } from '../entry/entry';
import { DocumentStatusComponent } from './document-status.component';

/** One document in a list. */
@Component({
  selector: 'app-document-list-view',
  imports: [DocumentStatusComponent, IconComponent, LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe],
  template: `
    <div class="first">
      <span class="description">
        @if (journal?.locked) {
          <lg-icon name="lock" aria-hidden="false" [attr.aria-label]="'Locked' | translate" />
        }
        {{ document.description | localDigits }}
      </span>
      <b class="lg-num lg-figures">{{ document.credit | localCurrency: { currency: business.currency } }}</b>
    </div>
    <div class="facts">
      <span>{{ 'Number' | translate }} {{ document.number | localDigits }}</span>
      <span>{{ document.dateTime | localDate }}</span>
      @if (journal; as journal) {
        <span>{{ (journal.isManual ? 'Manual' : 'Automatic') | translate }}</span>
        @if (journal.project; as project) {
          <lg-icon name="folder" aria-hidden="false" [attr.aria-label]="project.title" />
        }
        <span class="lg-figures"
          ><span><app-document-status [status]="journal.status" /></span
        ></span>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--lg-gap);
    }
    .first,
    .facts {
      display: flex;
      gap: 12px;
      white-space: nowrap;
    }
    .description {
      flex: 1;
      font-weight: 500;
      white-space: normal;
      overflow-wrap: anywhere;
    }
    lg-icon {
      --lg-icon: 16px;
      align-self: center;
      vertical-align: middle;
    }
    .description lg-icon {
      color: var(--lg-purple);
    }
    b {
      font-weight: 600;
    }
    .facts {
      flex-wrap: wrap;
      row-gap: 0;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    // The status begins under the amounts, and gives way to a long number with a project.
    .facts .lg-figures {
      flex: 1 0 max-content;
      min-width: 0;
      max-width: calc(9.5 * var(--lg-text));
      margin-inline-start: auto;
    }
    // Here the amounts end with the row, and the status has no need of their width.
    :host-context([dir='ltr']) .facts .lg-figures {
      flex-grow: 0;
    }
  `,
})
export class DocumentListViewComponent {
  /**
   * Has the type that journal and aggregated documents share, so the template reads the
   * description, credit, number and date from it directly and whatever belongs to a journal
   * document through `journal`.
   */
  @Input({ required: true }) document!: Entry;
  @Input({ required: true }) business!: Business;
  /** Whether the document is an aggregated one, which has no marks. */
  @Input({ transform: booleanAttribute }) aggregation = false;

  /**
   * The cast checks nothing at run time. A host that passes an aggregated entry must therefore set
   * `aggregation`, or the marks would be drawn from fields that are not there: a missing
   * `isManual`, for example, would read as "Automatic".
   */
  protected get journal(): Document | null {
    return this.aggregation ? null : (this.document as Document);
  }
}
