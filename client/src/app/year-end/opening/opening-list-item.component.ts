/*
 * Draws one row of a section for a phone, from an item that the section's listItem has prepared. A
 * cheque goes to the view for paid or received cheques; anything else shows its name, an optional
 * detail and two amounts.
 */
import { Component, Input } from '@angular/core';
import { PaidCheckListViewComponent } from '@app/treasury/check/paid-check-list-view.component';
import { ReceivedCheckListViewComponent } from '@app/treasury/check/received-check-list-view.component';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { ListItem } from './section';

/** A row of a section in a phone's list. */
@Component({
  selector: 'app-opening-list-item',
  imports: [LocalDigitsPipe, PaidCheckListViewComponent, ReceivedCheckListViewComponent],
  template: `
    @let shown = item;
    @if ('check' in shown) {
      @if (shown.check.paidCheck) {
        <app-paid-check-list-view [check]="shown.check" [business]="business" />
      } @else {
        <app-received-check-list-view [check]="shown.check" [business]="business" />
      }
    } @else {
      <div class="name">
        <bdi>{{ shown.name | localDigits }}</bdi>
        @if (shown.detail) {
          :
          <b
            ><bdi>{{ shown.detail | localDigits }}</bdi></b
          >
        }
      </div>
      <div class="amounts">
        <bdi [class]="shown.startTone">{{ shown.start }}</bdi>
        <bdi [class]="shown.endTone">{{ shown.end }}</bdi>
      </div>
    }
  `,
  styles: `
    .name {
      padding-top: var(--lg-gap);
      overflow-wrap: anywhere;
    }
    .amounts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      justify-content: space-between;
      padding-bottom: var(--lg-gap);
    }
    b,
    .amounts {
      font-weight: 600;
    }
    .green {
      color: var(--lg-green);
    }
    .red {
      color: var(--lg-red);
    }
  `,
})
export class OpeningListItemComponent {
  /**
   * The mere presence of the key check decides which form is drawn, so other items must not have
   * it. The tones are used as class names and need a matching style above: green or red.
   */
  @Input({ required: true }) item!: ListItem;
  /**
   * Only the cheque views need it; the other amounts arrive as finished text.
   */
  @Input({ required: true }) business!: Business;
}
