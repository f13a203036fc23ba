/*
 * Shows the attachment panel and the tutorial film with made-up records. One panel belongs to an
 * owner and has files in several states; the other has an empty archive and a user without the
 * owner flag. The files come from one helper that fills in ordinary values and lets each sample
 * override them.
 */
import { Component } from '@angular/core';
import { ArchiveData, ArchiveFile } from '@core/models/archive-file';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { ArchivePanelFragmentComponent } from '@shared/attachments/archive-panel-fragment.component';
import { TutorialVideoComponent } from '@shared/tutorial-video/tutorial-video.component';

/**
 * Held in the address itself, so no request is made for it. The `#` of the colour is written
 * `%23`, as a bare one would begin a fragment and cut the picture off.
 */
const picture =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"%3E%3Cpath fill="%23e8edf3" d="M0 0h4v4H0z"/%3E%3C/svg%3E';

/**
 * `more` is assigned last and so wins over the defaults, as with `uploading: true`.
 */
function file(title: string, more: Partial<ArchiveFile> = {}): ArchiveFile {
  // Months count from zero: 2 is March, so this is 21 March 2026, 9:30 local time.
  const createDateTime = new Date(2026, 2, 21, 9, 30);
  return Object.assign(
    new ArchiveFile(),
    { title, fileName: title, size: 48_213, thumbUrl: picture, createDateTime },
    more,
  );
}

@Component({
  imports: [ArchivePanelFragmentComponent, TutorialVideoComponent],
  template: `
    <section>
      <h2>Files of a record</h2>
      <app-archive-panel-fragment [businessUser]="user" [financialYear]="year" [archiveData]="files" />
    </section>
    <section>
      <h2>None yet, and no right to add</h2>
      <app-archive-panel-fragment [businessUser]="reader" [financialYear]="year" [archiveData]="none" />
    </section>
    <section>
      <h2>A film</h2>
      <app-tutorial-video title="Help" length="4:56" />
    </section>
  `,
  styles: `
    section {
      max-width: 350px;
    }
  `,
})
export default class AttachedFilesPage {
  protected readonly user = new BusinessUser({ owner: true });
  protected readonly reader = new BusinessUser();
  protected readonly year = new FinancialYear();
  protected readonly none = new ArchiveData();
  /**
   * One file at rest, one upload with 40 sent, one whose `sent` is null, and one being deleted.
   */
  protected readonly files = Object.assign(new ArchiveData(), {
    files: [
      file('قرارداد اجارهٔ انبار مرکزی، نسخهٔ امضاشدهٔ دو طرف.pdf'),
      file('receipt.png', { uploading: true, sent: 40 }),
      file('scan.tif', { uploading: true, sent: null }),
      file('old.txt', { deleting: true }),
    ],
  });
}
