/*
 * Draws notices as a bar or a popup according to their position; one with another position stays
 * in the list but isn't drawn. Setting `notifications` leaves out those whose mark is in local
 * storage, and `remove` writes that mark. The close buttons, the popup's own closing and a
 * followed link all end in `remove`, so following a link counts as having done with the notice.
 */
import { Component, Input } from '@angular/core';
import { NotificationPosition } from '@common/enums';
import type { Notification } from '@core/models/notification';
import { ButtonComponent } from '@kit/buttons/button.component';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { NoticeTextComponent } from './notice-text.component';

const storageKey = 'DisabledNotifications';
/** The notice's id stands between commas, so that 5 isn't found in 15. */
const mark = ({ id }: Notification) => `,${id},`;

/** Shows the server's notices over the app, and remembers on the device which ones the user has done with. */
@Component({
  selector: 'app-notification',
  imports: [AdaptiveFragmentContainerComponent, ButtonComponent, NoticeTextComponent],
  template: `
    @for (notice of list; track notice) {
      @if (notice.position === NotificationPosition.Header) {
        <div class="header">
          <app-notice-text [text]="notice.text" (followed)="remove(notice)" />
          <lg-button text="Close" look="outlined" (click)="remove(notice)" />
        </div>
      } @else if (notice.position === NotificationPosition.Popup) {
        <app-adaptive-fragment-container
          label="Notifications"
          width="1000px"
          height="auto"
          maxWidth="80%"
          maxHeight="90%"
          (close)="remove(notice)"
        >
          <ng-template #template>
            <div class="popup">
              <app-notice-text [text]="notice.text" (followed)="remove(notice)" />
              <lg-button text="Close" tone="danger" look="filled" (click)="remove(notice)" />
            </div>
          </ng-template>
        </app-adaptive-fragment-container>
      }
    }
  `,
  styles: `
    .header {
      display: grid;
      justify-items: center;
      gap: 4px;
      padding: 8px 16px;
      color: var(--lg-on-brand);
      background: var(--lg-brand);
      --lg-accent: var(--lg-on-brand);
      --lg-focus: var(--lg-on-brand);
    }
    .popup {
      display: grid;
      justify-items: center;
      gap: 16px;
      padding: 16px;
    }
    .popup lg-button {
      width: 300px;
    }
  `,
})
export class NotificationComponent {
  /**
   * The template can reach only members of the class, so the enum is repeated as one.
   */
  protected readonly NotificationPosition = NotificationPosition;
  list: Notification[] = [];

  /**
   * Storage is read at each new list, so a notice closed for good stays away, while one without
   * `allowDismiss` returns even if it was closed before.
   */
  @Input() set notifications(notifications: Notification[]) {
    const closed = localStorage.getItem(storageKey) ?? '';
    // With ",5," stored, notice 5 is left out and notice 15 stays, because ",15," doesn't occur in
    // it.
    this.list = notifications.filter((notice) => !notice.allowDismiss || !closed.includes(mark(notice)));
  }

  remove(notice: Notification): void {
    if (notice.allowDismiss) {
      // Appends to what is stored now, so earlier marks are kept: closing 5 and then 15 gives
      // ",5,,15,".
      localStorage.setItem(storageKey, (localStorage.getItem(storageKey) ?? '') + mark(notice));
    }
    // Compares the objects, not their ids, so another notice with the same id remains until the
    // next list is set. A new array is made, and the one passed in stays as it was.
    this.list = this.list.filter((other) => other !== notice);
  }
}
