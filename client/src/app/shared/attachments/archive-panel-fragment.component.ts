/*
 * Uploads, downloads and deletes the files of a record, changing the given list in place so that
 * its other holders see the same entries. A picked file gets a waiting entry at once; the answer
 * swaps it for the stored file, and a failure takes it out. After a lost answer nobody can tell
 * whether the file arrived, so the list is read from the server once no upload is left.
 */
import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { ArchiveService } from '@core/api/archive.service';
import { fileSize } from '@core/file-size';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { ArchiveFile, type ArchiveData } from '@core/models/archive-file';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { isOvertaken, isUnanswered } from '@core/http-request';
import { Questions } from '@core/questions';
import { shell } from '@core/shell-bridge';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { clearErrors, notifyError } from '@kit/layers/notify';
import { ProgressComponent } from '@kit/layers/progress.component';
import { StateComponent } from '@kit/layers/state.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { catchError, concat, EMPTY, type Observable, tap } from 'rxjs';
import { blobOf } from './blob-of';
import { Gallery } from './gallery';

/** Shows the files of a record and takes new ones. The list that it is given is the header's own. */
@Component({
  selector: 'app-archive-panel-fragment',
  imports: [
    ButtonComponent,
    IconComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    ProgressComponent,
    StateComponent,
    TranslatePipe,
    WholeNumbersDirective,
  ],
  templateUrl: './archive-panel-fragment.component.html',
  styleUrl: './archive-panel-fragment.component.scss',
})
export class ArchivePanelFragmentComponent {
  @Input() objectType = '';
  @Input() objectId = 0;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) archiveData!: ArchiveData;

  protected dragging = false;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly phoneShell = inject(UiHelperService).isPhoneShell();
  /**
   * A template sees only members of its component, hence a field for the imported function and
   * another for the enum.
   */
  protected readonly fileSize = fileSize;
  protected readonly Permission = Permission;
  private readonly archiveService = inject(ArchiveService);
  private readonly gallery = inject(Gallery);
  private readonly questions = inject(Questions);
  /** Whether nobody knows if a file that was sent is stored. */
  private isUnheard = false;

  /**
   * Asks the entries instead of keeping a counter, so uploads that another panel started on the
   * same list count as well.
   */
  protected get uploading(): boolean {
    return this.archiveData.files.some(({ uploading }) => uploading);
  }

  protected fileSelected({ target }: Event): void {
    const input = target as HTMLInputElement;
    // Has to come before the input is cleared, which empties its `FileList`. All entries enter the
    // list now, while `concat` below subscribes to the uploads one after another.
    const uploads = [...input.files!].map((file) => this.uploadFile(file, file.name));
    input.value = ''; // Else the same file could not be picked again after a failure.
    // A file that is refused does not keep the others back.
    concat(...uploads.map((upload) => upload.pipe(catchError(() => EMPTY)))).subscribe();
  }

  /** Uploads a file when the answer is subscribed to; it stands in the list at once. */
  uploadFile(file: File | Blob, fileName: string): Observable<ArchiveFile> {
    // Held for the whole upload, so a late answer goes to the list in which its entry stands, even
    // if the input has changed since.
    const { files } = this.archiveData;
    // Only the entry shown falls back to the file's own name; the service gets `fileName` as it
    // came. A bare `Blob` has no name, so its caller must give one.
    const name = fileName || (file as File).name;
    const waiting = Object.assign(new ArchiveFile(), { title: name, fileName: name, size: file.size, uploading: true });
    files.push(waiting);
    // Gets the stored file on success and nothing on failure; the waiting entry leaves either way.
    const replace = (...stored: ArchiveFile[]) => {
      // A file that is picked once more after a lost answer is stored once, and may stand in the list by now.
      const added = stored.filter((one) => !files.some(({ id }) => id === one.id));
      // With a stored file `s`, `[a, waiting, b]` becomes `[a, s, b]`; after a failure, or if `s`
      // is listed already, it becomes `[a, b]`.
      files.splice(files.indexOf(waiting), 1, ...added);
      // The upload's own entry is out by now, so the last one to end finds none waiting and reads
      // once for the whole batch.
      if (this.isUnheard && !this.uploading) this.readAgain();
    };
    // A part of 0.42 gives 42 percent. At 1 it turns null: everything is sent and only the answer
    // is awaited.
    const progress = (part: number) => (waiting.sent = part < 1 ? Math.round(part * 100) : null);
    return this.archiveService
      .upload(this.businessUser.business, this.financialYear, this.objectType, this.objectId, file, fileName, progress)
      .asObservable()
      .pipe(
        tap({
          next: (stored) => replace(stored),
          error: (failure) => {
            // Must precede `replace`, which looks at the flag; the other way round, a lost last
            // upload would not lead to a new reading.
            if (isUnanswered(failure)) this.noteLost();
            replace();
          },
        }),
      );
  }

  /** Sends nobody back to picking the files once more: those that have arrived would be stored twice. */
  private noteLost(): void {
    clearErrors();
    notifyError('List-Tells-Outcome');
    this.isUnheard = true;
  }

  private readAgain(): void {
    const { businessUser, financialYear, objectType: type, objectId: id } = this;
    const { files } = this.archiveData;
    this.archiveService.list(businessUser.business, financialYear, { type, id }).subscribe((stored) => {
      // Cleared only by an answer: if this request fails, the next upload to end tries again.
      this.isUnheard = false;
      // Refills the same array, as others hold it too. Entries still uploading are kept at the
      // end: stored files 1 and 2 give `[1, 2, waiting]`.
      files.splice(0, files.length, ...stored.files, ...files.filter(({ uploading }) => uploading));
    });
  }

  /**
   * Without a picture nothing happens. The blob has no name of its own, so the current time in
   * milliseconds makes one.
   */
  async captureImage(): Promise<void> {
    const picture = await shell().takePicture();
    if (picture) this.uploadFile(blobOf(picture), `photo-${Date.now()}.jpg`).subscribe();
  }

  /**
   * The index counts in the whole list, waiting uploads included, so the list has to go along
   * unfiltered.
   */
  protected showGallery(index: number): void {
    this.gallery.show(this.archiveData.files, index, this.objectId, this.objectType);
  }

  protected download(file: ArchiveFile): void {
    this.archiveService.download(file).subscribe((content) => void shell().openFile(content, file.fileName));
  }

  protected deleteItem(file: ArchiveFile): void {
    const { businessUser, financialYear, objectType, objectId } = this;
    const { files } = this.archiveData;
    this.questions.askDelete(
      [file.fileName],
      () => {
        file.deleting = true;
        this.archiveService
          .delete(businessUser.business, financialYear, {
            type: objectType,
            id: objectId,
            fileId: file.id,
            idList: [file.id],
          })
          .subscribe({
            // The position is looked up only now, since uploads and other deletions may have
            // shifted the list during the request.
            next: () => files.splice(files.indexOf(file), 1),
            error: (failure) => {
              file.deleting = false;
              // Only a failure that `isOvertaken` accepts has the list read again; after others
              // the entry simply stays.
              if (isOvertaken(failure)) this.readAgain();
            },
          });
      },
      'Warning',
    );
  }
}
