/*
 * Lets the user edit a copy of the session's business together with its logo. Loading renews the
 * current business and takes a fresh copy from the session's business user; the fragment edits
 * that copy while the picture box fills a separate image field. Saving sends the record first and
 * the logo after it, then writes the saved record back to the session. The snapshot of the tracker
 * covers both the record and the picture, so it has to be taken again after each load and each
 * save.
 */
import { Component, ViewChild, inject } from '@angular/core';
import { switchMap, of, tap } from 'rxjs';
import { BusinessService } from '@core/api/business.service';
import { CurrentBusiness } from '@core/current-business';
import { HttpService } from '@core/http.service';
import { Business } from '@core/models/business';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { notifySuccess } from '@kit/layers/notify';
import { TranslatePipe } from '@kit/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { PictureBoxComponent } from '@shared/pictures/picture-box.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { BusinessFragmentComponent } from '@app/businesses/business-fragment.component';

/** The page for who the business is, how it is reached, and its logo. */
@Component({
  selector: 'app-business-information',
  imports: [
    AppHeaderComponent,
    BusinessFragmentComponent,
    ButtonComponent,
    LoadingComponent,
    PictureBoxComponent,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <app-app-header
      title="Business-Information"
      showSave
      [backUrl]="pageUrl.Dashboard"
      [loading]="loading"
      [changed]="hasChanged()"
      [disableSave]="initializing"
      (saveClick)="save()"
    />
    @if (failed) {
      <lg-state error text="Load-Failed"
        ><lg-button look="outlined" icon="refresh" text="Try-Again" (click)="load()"
      /></lg-state>
    } @else if (initializing) {
      <app-loading />
    } @else {
      <div class="page">
        <h2>{{ 'Business-Logo' | translate }}</h2>
        <app-picture-box
          title="Business-Logo"
          mode="resize"
          [picture]="image ?? storedLogo"
          (pictureChange)="image = $event; imageChanged = true"
        />
        <app-business-fragment [business]="business" />
      </div>
    }
  `,
  styles: `
    .page {
      display: grid;
      gap: 12px;
      max-width: 960px;
      padding: var(--lg-pad);
    }
    h2 {
      margin: 0;
      font-size: var(--lg-title);
      font-weight: 600;
    }
    app-picture-box {
      justify-self: start;
    }
  `,
})
export class BusinessInformationComponent extends UnsavedChangesTracker {
  @ViewChild(BusinessFragmentComponent) private readonly form?: BusinessFragmentComponent;
  private readonly businessService = inject(BusinessService);
  private readonly current = inject(CurrentBusiness);
  private readonly session = inject(SessionService);
  /**
   * Held for the life of the page: load reads the business out of this object after each renewal,
   * and save puts the saved one back into it.
   */
  private readonly businessUser = this.session.getCurrentBusinessUser().value!;
  private readonly financialYear = this.session.getCurrentFinancialYear().value!;

  protected readonly pageUrl = PageUrl;
  /** The business is a copy: the session's record changes only when the server has taken this one. */
  protected business = new Business(this.businessUser.business);
  /**
   * The time in the query gives each visit its own address, so a cached picture from before a
   * change isn't shown. It is worked out once and stays the same while the page is open.
   */
  protected readonly storedLogo = `${HttpService.apiUrl}bdata/${this.business.key}/logo?d=${Date.now()}`;
  /** The picture that was chosen on this visit; empty once the logo was taken away. */
  protected image: string | null = null;
  /**
   * Needed beside the image, since a null image can mean either that nothing was touched or that
   * the logo was removed.
   */
  protected imageChanged = false;
  /**
   * Stays true after a failed load, which keeps Save disabled until a load has succeeded.
   */
  protected initializing = true;
  protected failed = false;
  protected loading = false;
  /**
   * The getters of the moment count here: toJSON reads the fields when it is called, so the same
   * object still works after load has replaced the business.
   */
  private readonly typed = { toJSON: () => ({ ...this.business, image: this.image }) };

  constructor() {
    super();
    // The field initializers have run by now, so load finds the services and the business user in
    // place.
    this.load();
  }

  protected load(): void {
    // Clearing this first takes a retry from the error back to the loading view, as initializing
    // is still true then.
    this.failed = false;
    this.current.renew().subscribe({
      next: () => {
        this.business = new Business(this.businessUser.business);
        // Must follow the new copy, or the snapshot would hold the business from before the
        // renewal and the untouched form could count as changed.
        this.resetSnapshot(this.typed);
        this.initializing = false;
      },
      error: () => (this.failed = true),
    });
  }

  protected save(): void {
    // The form is missing while the page loads or has failed, and the negation then ends the save
    // as well.
    if (this.loading || !this.form?.validate()) return;
    const sent = new Business(this.business);
    const record = this.businessService
      .update(sent, sent)
      .asObservable()
      .pipe(
        tap((saved) => {
          // Both copies need the new mark: the form's for the next save, and the sent one because
          // it becomes the session's record.
          this.business.stateMark = sent.stateMark = saved?.stateMark;
          this.businessUser.business = sent;
          this.session.setCurrentBusinessUser(this.businessUser, this.financialYear);
        }),
      );
    // The choice is made before the record is sent, but switchMap subscribes to it only after the
    // record has come back. If the logo then fails, imageChanged stays true and the next save
    // sends it again.
    const logo = this.imageChanged
      ? this.businessService
          .updateLogo(sent, { image: this.image! })
          .asObservable()
          .pipe(tap(() => (this.imageChanged = false)))
      : of(null);
    // A logo has no question of its own: after a "No" to that about the record, none is stored.
    runRequest(
      this.follow(record.pipe(switchMap(() => logo))),
      (on) => (this.loading = on),
      () => {
        // The chosen picture stays in the image field after the save, so the new snapshot must
        // include it to count as unchanged.
        this.resetSnapshot(this.typed);
        this.session.loadBusinessList();
        notifySuccess('Save-Successful', 2000);
      },
    );
  }
}
