/*
 * Wraps the agreement fragment in two settings: as a routed page that takes its id from the
 * address, and as a popup that takes it from its opener. Both work out the member's rights and
 * pass them down; the page asks for them with actions allowed, the popup without unless told
 * otherwise. Closing leads the page back through the navigation service, while the popup merely
 * tells its opener.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { WayBack } from '@core/way-back';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import type { View } from '@shared/records/views';
import { agreementRights } from './agreement-config';
import { InstallmentAgreementFragmentComponent } from './agreement-fragment.component';

/** An agreement as a page of its own. */
@Component({
  selector: 'app-installment-agreement-view-page',
  imports: [InstallmentAgreementFragmentComponent],
  template: `<app-installment-agreement-fragment
    [agreementId]="agreementId"
    [rights]="rights"
    (closeClick)="close()"
  />`,
})
export class InstallmentAgreementViewPageComponent {
  private readonly session = inject(SessionService);
  private readonly wayBack = inject(WayBack);
  /**
   * Read once on creation. A missing or non-numeric id becomes 0: "12" gives 12, "abc" gives NaN
   * and so 0.
   */
  protected readonly agreementId = Number(inject(ActivatedRoute).snapshot.paramMap.get('id')) || 0;
  protected readonly rights = agreementRights(this.session.getCurrentBusinessUser().value!, true);

  protected close(): void {
    this.wayBack.leaveRecord(this.session.getCurrentFinancialYear().value!, PageUrl.InstallmentAgreements);
  }
}

/** An agreement over another screen, which says whether it may be run from there. */
@Component({
  selector: 'app-installment-agreement-view',
  imports: [AdaptiveFragmentContainerComponent, InstallmentAgreementFragmentComponent],
  template: `
    <app-adaptive-fragment-container height="90%" [maxWidth]="1300" (close)="closeClick.emit()">
      <ng-template #template>
        <app-installment-agreement-fragment
          popup
          style="height: 100%"
          [agreementId]="agreementId"
          [rights]="rights"
          (closeClick)="closeClick.emit()"
        />
      </ng-template>
    </app-adaptive-fragment-container>
  `,
})
export class InstallmentAgreementViewComponent implements View {
  @Input() agreementId = 0;
  /**
   * Works the rights out anew at each change, so the fragment receives a new value.
   */
  @Input() set allowAction(allowed: boolean) {
    this.rights = agreementRights(this.member, allowed);
  }
  @Output() readonly closeClick = new EventEmitter<void>();

  /**
   * Must stand before the rights, whose initialiser uses it. Fields are initialised before inputs
   * are set, so the setter above finds it too.
   */
  private readonly member = inject(SessionService).getCurrentBusinessUser().value!;
  protected rights = agreementRights(this.member, false);
}
