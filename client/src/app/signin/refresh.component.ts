/*
 * Clears the current business from the session, then navigates to the address that returnAddress()
 * reads from the route. If that fails, the loading view is told so, and its `again` event calls
 * open() once more.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { SessionService } from '@core/session.service';
import { sameVisit } from '@core/way-back';
import { FirstLoadComponent } from '@shared/first-load.component';
import { returnAddress } from './return-address';

/** Opens an address afresh: with no business in the session, the guard there loads business and year again. */
@Component({
  selector: 'app-refresh',
  imports: [FirstLoadComponent],
  template: '<app-first-load [failed]="failed" (again)="open()" />',
  host: { style: 'display: grid; place-content: center; min-height: 60vh' },
})
export class RefreshComponent {
  protected failed = false;
  private readonly router = inject(Router);
  private readonly address = returnAddress(inject(ActivatedRoute).snapshot);

  constructor() {
    inject(SessionService).setCurrentBusinessUser(null);
    this.open();
  }

  protected open(): void {
    this.failed = false;
    const fail = () => (this.failed = true);
    // The promise gives false when the navigation is refused and rejects when it breaks; both
    // count as a failure.
    this.router
      .navigateByUrl(this.address, { replaceUrl: true, info: sameVisit })
      .then((isThere) => isThere || fail(), fail);
  }
}
