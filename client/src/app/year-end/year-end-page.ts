/*
 * Gives the pages built on it their session data, their common services and the load of share
 * holders. User, business and financial year are taken from the session once, when the page is
 * built, so a later change there does not reach these fields. A subclass subscribes to the load; a
 * refused empty list comes out as no value at all, and the user gets a message and then another
 * page.
 */
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ShareholderService } from '@core/api/shareholder.service';
import type { ShareHolder } from '@core/models/share-holder';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { filter, type Observable } from 'rxjs';

/** What the pages of a year's beginning and end have alike. */
export abstract class YearEndPage {
  protected readonly sessionService = inject(SessionService);
  protected readonly messageBox = inject(MessageBoxService);
  protected readonly router = inject(Router);
  protected readonly life = inject(DestroyRef);
  private readonly shareholderService = inject(ShareholderService);

  /**
   * Must come before the fields that read it, since initialisers run from top to bottom. The
   * session has to hold a user by now: with null, reading `business` below throws.
   */
  readonly businessUser = this.sessionService.getCurrentBusinessUser().value!;
  readonly financialYear = this.sessionService.getCurrentFinancialYear().value!;
  readonly business = this.businessUser.business;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly backUrl = PageUrl.Dashboard;
  /** The business's currency in words. */
  protected readonly currencyName = currencyName(translator(), this.business.currency);

  initializing = true;
  loading = false;
  /**
   * An arrow function kept in a field, so it can be handed over as a callback without losing
   * `this`.
   */
  protected readonly setLoading = (on: boolean) => (this.loading = on);

  constructor() {
    // Runs before the subclass's own fields are initialised, as a base constructor does.
    inject(SelectDataSourceBuilder).resetCache();
  }

  /**
   * Answers only where there are some, or the page does without; else the user is led to theirs. A member who sees only some
   * contacts may see none of the share holders that there are.
   */
  protected loadShareHolders(doesWithout = false): Observable<ShareHolder[]> {
    const { owner, permissions } = this.businessUser;
    // The permission restricts rather than grants: a member who has it sees less, while an owner
    // sees everything whatever the list says.
    const seesAll = owner || !permissions.includes(Permission.Contact_Category_Limit);
    return this.shareholderService
      .list(this.business, this.financialYear)
      .asObservable()
      .pipe(
        takeUntilDestroyed(this.life),
        filter(({ length }) => {
          // For an owner with an empty list and no `doesWithout`, all three parts are false: the
          // message shows and the subscriber's next handler is not called.
          const areDefined = length > 0 || !seesAll || doesWithout;
          if (!areDefined) this.defineShareHolders();
          return areDefined;
        }),
      );
  }

  private defineShareHolders(): void {
    // Navigation waits for the message to be closed, so the text can be read first.
    const onClose = () => void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, PageUrl.ShareHolders));
    this.messageBox.show({ text: 'No-Share-Holder-Defined', onClose });
  }
}
