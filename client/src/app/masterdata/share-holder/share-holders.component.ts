/*
 * Loads the shares of a business, lets them be edited in a grid and saves them as one list. load
 * fills shareHolders, and update then rounds the shares and works out sum and isValid. save sends
 * only the rows in written, together with the stateMark of the last load or save, and starts only
 * at a sum of 100. After a load or a save, takeAsSaved has to follow once the rows are in place,
 * for it clears changed and takes the snapshot of them.
 */
import { ChangeDetectorRef, Component, DestroyRef, inject, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import { round } from '@common/money';
import { Permission } from '@common/permission';
import { ShareholderService } from '@core/api/shareholder.service';
import { HttpService } from '@core/http.service';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { ShareHolder } from '@core/models/share-holder';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { explainRefusal } from '@core/server-message-translator';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifySuccess } from '@kit/layers/notify';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { FirstLoadComponent } from '@shared/first-load.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { IntroService } from '@shared/tours/intro.service';
import { buildShareholders } from '@shared/tours/tours';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { ContactListViewComponent } from '../contact/contact-list-view.component';
import { ContactSelectComponent } from '../contact/contact-select.component';

/** The page that tells who owns the business, and how much of it: the shares make up the whole. */
@Component({
  selector: 'app-share-holders',
  imports: [
    AdaptiveEditableGridComponent,
    AppHeaderComponent,
    ButtonComponent,
    ContactListViewComponent,
    ContactSelectComponent,
    FirstLoadComponent,
    LocalNumberPipe,
    NumericEditableGridCellComponent,
    TranslatePipe,
  ],
  templateUrl: './share-holders.component.html',
  styleUrl: './share-holders.component.scss',
})
export class ShareHoldersComponent extends UnsavedChangesTracker {
  @ViewChild(AdaptiveEditableGridComponent) protected readonly grid?: AdaptiveEditableGridComponent<ShareHolder>;
  private readonly shareholderService = inject(ShareholderService);
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly router = inject(Router);
  private readonly http = inject(HttpService);
  private readonly changeDetector = inject(ChangeDetectorRef);
  /**
   * Read once when the page is built, after sessionService above is set; a later switch of the
   * business does not reach this instance. The page needs a session with a business and a year.
   */
  protected readonly businessUser = this.sessionService.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.sessionService.getCurrentFinancialYear().value!;
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly backUrl = PageUrl.Dashboard;

  protected shareHolders: ShareHolder[] = [];
  /**
   * Comes with the first stored row and goes back with the save; undefined while nothing is
   * stored.
   */
  private stateMark?: string;
  /** Whether some of the stored shares are closed to the member: together they make up the whole. */
  protected isPartlyClosed = false;
  protected sum = 0;
  /** Whether the shares make up the whole, and each has its contact. */
  protected isValid = false;
  protected changed = false;
  protected loading = true;
  /** Whether the stored shares are yet to come. */
  protected initializing = true;
  /** Whether this is the tour's visit, from which the way leads on to the dashboard. */
  private isFirstTime = false;

  protected readonly columns: EditableColumn<ShareHolder>[] = [
    {
      dataField: 'contact',
      caption: 'Share-Holder',
      width: '80%',
      allowEditing: true,
      calculateDisplayValue: ({ contact }) => contact?.getDisplayName(),
      searchColumns: ['contact.displayName', 'contact.code'],
      validationRules: [{ type: 'required' }],
    },
    {
      dataField: 'sharePercent',
      caption: 'Percent',
      width: '20%',
      dataType: 'number',
      // An untouched row counts for nothing yet, and says nothing.
      customizeText: ({ text, data }) => (data.isUntouched ? '' : text),
      format: '#0.##',
      allowEditing: true,
      validationRules: [{ type: 'required' }, { type: 'range', min: 0.01 }],
    },
  ];

  constructor() {
    super();
    inject(SelectDataSourceBuilder).resetCache();
    this.load();
  }

  protected get maySave(): boolean {
    return this.businessUser.hasPermission(Permission.ShareHolders_Save) && !this.isPartlyClosed;
  }

  protected load(): void {
    this.loading = true;
    this.shareholderService.list(this.businessUser.business, this.financialYear).subscribe({
      next: (shareHolders) => {
        this.shareHolders = shareHolders;
        this.stateMark = shareHolders.at(0)?.stateMark;
        this.loading = this.initializing = false;
        this.update();
        // Needs the sum that update has just worked out. Rows of 60 and 30 give 90, so some are
        // closed and maySave turns false; an empty list has a sum of 0 but counts as merely new.
        this.isPartlyClosed = shareHolders.length > 0 && this.sum !== 100;
        // update has set changed, though nothing was edited yet.
        this.takeAsSaved();
        if (!shareHolders.length && this.maySave) setTimeout(() => this.offerFirstRow());
        this.showIntro();
      },
      // After a failed first load initializing stays true; only loading ends, so load can be
      // called again.
      error: () => (this.loading = false),
    });
  }

  protected addRequest(request: GridEditRequest<ShareHolder>): void {
    const shareHolder = new ShareHolder();
    // Answers by writing into the request: the row made here becomes its params, and the same
    // object then tells the grid which row to edit.
    Object.assign(request, { params: shareHolder, handled: true });
    if (!this.mobile) this.grid?.editWhenShown(shareHolder, 'contact');
  }

  /** Is called after every change of the rows. */
  protected update(): void {
    this.changed = true;
    // Rounding comes before summing, so what is added up is what is sent: 33.333 three times
    // becomes 33.33 each and 99.99 in all, which isn't the whole.
    for (const shareHolder of this.shareHolders) shareHolder.sharePercent = round(shareHolder.sharePercent, 2);
    const sum = this.written.reduce((sum, { sharePercent }) => sum + sharePercent, 0);
    // Adding fractions can leave a tiny remainder in floating point, and the comparison with 100
    // is exact.
    this.sum = round(sum, 2);
    this.isValid = this.sum === 100 && this.written.every(({ contact }) => contact);
  }

  protected save(): void {
    if (this.loading || !this.changed || this.sum !== 100) return;
    this.loading = true;
    // Kept for the refusal, whose places count in the sent list, without the untouched rows. With
    // an untouched row above two written ones, place 1 is the second written row, at index 2 on
    // the screen, and becomes row 3.
    const { written } = this;
    const request = this.shareholderService
      .save(this.businessUser.business, this.financialYear, written, this.stateMark)
      .handleError(explainRefusal(this.http, (place) => this.shareHolders.indexOf(written[place]) + 1));
    this.follow(request).subscribe({
      next: (saved) => {
        this.loading = false;
        // The next save has to carry the new mark, not the one from the load.
        this.stateMark = saved?.stateMark;
        // Drops the untouched rows, which were not sent, so the screen agrees with the saved list
        // before the snapshot.
        this.shareHolders = this.written;
        this.takeAsSaved();
        notifySuccess('Share-Holder-Saved', 3000);
        if (this.isFirstTime) void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, this.backUrl));
      },
      error: () => (this.loading = false),
    });
  }

  protected get written(): ShareHolder[] {
    return this.shareHolders.filter(({ isUntouched }) => !isUntouched);
  }

  /** Adds an empty row, which is nobody's work. */
  private offerFirstRow(): void {
    // The grid is drawn first: on a busy device the one that takes the row isn't there yet.
    this.changeDetector.detectChanges();
    this.grid?.addAndShowEdit(new ShareHolder());
    // The added row must not count as a change, so the snapshot is taken anew with it in place.
    this.takeAsSaved();
  }

  private showIntro(): void {
    const intro = new IntroService(this.sessionService, this.uiHelperService, this.destroyRef);
    this.isFirstTime = intro.isFirstTime('shareholder');
    intro.start(buildShareholders());
  }

  private takeAsSaved(): void {
    this.changed = false;
    this.resetSnapshot(this.shareHolders);
  }
}
