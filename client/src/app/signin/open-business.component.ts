import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { BusinessService } from '@core/api/business.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import { PageUrl } from '@core/page-url';
import { remindAgain } from '@core/reminders';
import { SessionService } from '@core/session.service';
import { notifyWarning } from '@kit/layers/notify';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { LoadingComponent } from '@shared/loading.component';
import { firstValueFrom } from 'rxjs';

/** Opens a business by its key, in its first year that is not closed. */
@Component({
  selector: 'app-open-business',
  imports: [CenterPagePanelComponent, LoadingComponent, LocalDigitsPipe],
  template: `
    <app-center-page-panel>
      <h1>{{ business?.name | localDigits }}</h1>
      <app-loading />
    </app-center-page-panel>
  `,
  styles: `
    h1 {
      margin: 0;
      font-size: var(--lg-title);
      text-align: center;
    }
  `,
})
export class OpenBusinessComponent {
  protected business: Business | null = null;
  private readonly businessService = inject(BusinessService);
  private readonly sessionService = inject(SessionService);
  private readonly router = inject(Router);

  constructor() {
    this.open(inject(ActivatedRoute).snapshot.paramMap.get('key')!).catch(() => this.leave());
  }

  private async open(key: string): Promise<void> {
    const found = (await this.businessList()).find(({ business }) => business.key === key);
    if (!found) return this.leave('Business-Not-Found');
    this.business = found.business;
    const { businessUser, years } = await firstValueFrom(
      this.businessService.loadBusinessAndYears(found.business).asObservable(),
    );
    const year = years.find(({ closed }) => !closed);
    if (!year) return this.leave('No-Open-Financial-Year');

    this.sessionService.setFinancialYearList(years);
    this.sessionService.setCurrentBusinessUser(businessUser, year);
    void this.router.navigateByUrl(`${PageUrl.AppHome}/${year.key}`, { replaceUrl: true });
    this.sessionService.getMessageBroadCast().next('Show-Business-Notifications');
    this.businessService.loginToBusiness(found.business).subscribe();
    remindAgain();
  }

  /** The list of businesses. A new tab or a reload comes here without it. */
  private async businessList(): Promise<BusinessUser[]> {
    const known = this.sessionService.getBusinessList().value;
    if (known) return known;
    const list = await firstValueFrom(this.businessService.getBusinesses().asObservable());
    this.sessionService.setBusinessList(list);
    return list;
  }

  private leave(message?: Message): void {
    if (message) notifyWarning(message);
    void this.router.navigateByUrl(PageUrl.Home, { replaceUrl: true });
  }
}
