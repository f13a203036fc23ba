import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { SessionService } from '@core/session.service';
import { returnAddress } from './return-address';

/** Opens an address afresh: with no business in the session, the guard there loads business and year again. */
@Component({ selector: 'app-refresh', template: '' })
export class RefreshComponent {
  constructor() {
    inject(SessionService).setCurrentBusinessUser(null);
    void inject(Router).navigateByUrl(returnAddress(inject(ActivatedRoute).snapshot), { replaceUrl: true });
  }
}
