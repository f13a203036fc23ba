/*
 * Lists the stored files of a business's financial year, one folder at a time, and lets them be
 * viewed, downloaded or deleted. Choosing a folder empties the list and loads it anew; that answer
 * also brings fresh totals in `archiveInfo`. Downloads and deletions start from `selection`, whose
 * entries are the same objects as in `files`. A download gathers its contents one by one and hands
 * over a single file or a zip. Deletion runs in batches, and each file that is gone passes through
 * `forget`, which keeps totals, selection and grid in step.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, ViewChild } from '@angular/core';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ArchiveService } from '@core/api/archive.service';
import { fileSize } from '@core/file-size';
import { createDateHeaderFilter2, createSizeHeaderFilter, rangeFilter } from '@core/header-filters';
import { isOvertaken } from '@core/http-request';
import { untilThere } from '@core/later-parts';
import { LocalDatePipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { ArchiveFile, ArchiveInfo } from '@core/models/archive-file';
import { PageUrl } from '@core/page-url';
import { Questions } from '@core/questions';
import { SessionService } from '@core/session.service';
import { shell } from '@core/shell-bridge';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { IconComponent } from '@kit/icons/icon.component';
import { PopoverDirective } from '@kit/layers/popover.directive';
import { PopupComponent } from '@kit/layers/popup.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { DropDownBoxComponent } from '@kit/select/drop-down-box.component';
import { TreeComponent } from '@kit/tree/tree.component';
import type { Column } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { Gallery } from '@shared/attachments/gallery';
import { Subject } from 'rxjs';
import { type ArchiveFolder, archiveFolders } from './archive-folders';
import { zipNames } from './zip-names';

/** Files on their way to the device. */
interface Download {
  /**
   * Changes as the download goes on: first the name of the file being fetched, then the message
   * for making the zip.
   */
  title: Message;
  files: ArchiveFile[];
  /**
   * Matched to `files` by place: `contents[2]` belongs to `files[2]`. It is shorter than `files`
   * when the download was stopped.
   */
  contents: Blob[];
  /**
   * Read before each file is fetched, so a stop takes effect at the next file.
   */
  stopped: boolean;
}

/**
 * Adds up the `size` of the files; an empty list gives 0.
 */
const totalSize = (files: ArchiveFile[]) => files.reduce((sum, { size }) => sum + size, 0);

/** All files of the business, in a folder for each kind of record. */
@Component({
  selector: 'app-archive-browser',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    DropDownBoxComponent,
    GridComponent,
    GridSettingsDirective,
    IconComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    NgTemplateOutlet,
    PopoverDirective,
    PopupComponent,
    ProgressComponent,
    TranslatePipe,
    TreeComponent,
  ],
  templateUrl: './archive-browser.component.html',
  styleUrl: './archive-browser.component.scss',
})
export class ArchiveBrowserComponent {
  protected readonly folders = archiveFolders();
  protected folder: ArchiveFolder | null = null;
  protected files: ArchiveFile[] = [];
  /**
   * Compared by identity in `forget`, so it must hold the objects of `files` and not copies.
   */
  protected selection: ArchiveFile[] = [];
  protected archiveInfo: ArchiveInfo | null = null;
  protected loading = false;
  protected downloading: Download | null = null;
  protected columns: Column<ArchiveFile>[] = [];

  @ViewChild(GridComponent) private readonly grid!: GridComponent<ArchiveFile>;
  /**
   * Must stay above the two fields below, since fields are set in the order in which they are
   * written.
   */
  private readonly sessionService = inject(SessionService);
  private readonly businessUser = this.sessionService.getCurrentBusinessUser().value!;
  private readonly financialYear = this.sessionService.getCurrentFinancialYear().value!;
  private readonly archiveService = inject(ArchiveService);
  private readonly gallery = inject(Gallery);
  private readonly questions = inject(Questions);
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly allowDownload = this.businessUser.hasPermission(Permission.Archive_Download);
  protected readonly allowDelete = this.businessUser.hasPermission(Permission.Archive_Delete);
  protected readonly fileSize = fileSize;
  protected readonly totalSize = totalSize;
  protected readonly max = Math.max;
  protected readonly dashboard = PageUrl.Dashboard;
  /** Whether the folders are open on phones, where they drop down. */
  protected foldersOpened = false;

  constructor() {
    // The columns exist before any file is loaded; at this point the date filter gets an empty
    // list of dates.
    this.setColumns();
    this.archiveService
      .info(this.businessUser.business, this.financialYear)
      .subscribe((info) => (this.archiveInfo = info));
  }

  /**
   * Builds the columns anew, because the header filter of the date column is made from the dates
   * of the current files. `show` therefore calls it after it has set `files`.
   */
  private setColumns(): void {
    // Files without a date add nothing here, since `flatMap` flattens the empty array away.
    const dates = this.files.flatMap(({ createDateTime }) => createDateTime ?? []);
    this.columns = [
      { caption: 'FileName', dataField: 'fileName', dataType: 'string', cellTemplate: 'name', minWidth: 160 },
      { caption: 'Title', dataField: 'title', dataType: 'string', cellTemplate: 'title' },
      { caption: 'Project', dataField: 'project', dataType: 'string', width: 150 },
      {
        // Files are found by the day and sorted by the time.
        caption: 'Date',
        dataField: 'createDate',
        sortField: 'createDateTime',
        dataType: 'date',
        width: 170,
        cellTemplate: 'date',
        headerFilter: createDateHeaderFilter2(this.businessUser.business, dates),
        calculateFilterExpression: rangeFilter('createDate'),
      },
      {
        caption: 'Size',
        dataField: 'size',
        dataType: 'number',
        width: 100,
        place: 'second',
        cellTemplate: 'size',
        headerFilter: createSizeHeaderFilter(),
        calculateFilterExpression: rangeFilter('size'),
      },
    ];
  }

  /**
   * Shows a folder's files. A choice made while something is loading or being deleted is ignored,
   * so an answer can't land in the list of another folder.
   */
  protected folderSelected(folder: ArchiveFolder): void {
    if (this.loading) return;
    this.folder = folder;
    // The old files go at once, so that the list never shows them under the new folder's name
    // while the call runs.
    this.show([]);
    // Folders that only hold others stop here: the list stays empty, and on phones the folders
    // stay open for a further choice.
    if (!folder.type) return;
    this.foldersOpened = false;
    this.loading = true;
    const { type, type2 } = folder;
    this.archiveService.listAll(this.businessUser.business, this.financialYear, { type, type2 }).subscribe({
      next: ({ files, info }) => {
        this.loading = false;
        this.archiveInfo = info;
        this.show(files);
      },
      // The list stays empty after a failure, but another folder can be chosen again.
      error: () => (this.loading = false),
    });
  }

  /**
   * Replaces the list. The selection is cleared with it, as its files belong to the list before.
   */
  private show(files: ArchiveFile[]): void {
    this.files = files;
    this.selection = [];
    this.setColumns();
  }

  /**
   * An arrow function, so that it keeps its `this` when it is handed on as a callback.
   */
  protected titleOf = (folder: ArchiveFolder): string => translator().translate(folder.text);

  /**
   * Fetches the selected files and then saves them. A failed file drops the whole download, while
   * a stopped one still saves what has arrived.
   */
  protected download(): void {
    // The selection is copied, so that changing it meanwhile doesn't disturb the pairing of files
    // and contents.
    const download: Download = { title: '', files: [...this.selection], contents: [], stopped: false };
    this.downloading = download;
    // Closes over `download` and not over the field, which is set to null at the end.
    const fetch = (file: ArchiveFile) => {
      if (download.stopped) return null;
      download.title = madeText(file.fileName);
      return this.archiveService.download(file);
    };
    Utils.runAsync(fetch, download.files).subscribe({
      next: (content) => download.contents.push(content),
      error: () => (this.downloading = null),
      // `finally` clears the state also when saving fails, so the progress doesn't stay open.
      complete: () => void this.save(download).finally(() => (this.downloading = null)),
    });
  }

  private async save(download: Download): Promise<void> {
    const { contents } = download;
    // After a stop only the first files have contents: with 5 chosen and 3 fetched, the first 3
    // are saved. This relies on contents arriving in the order of the files.
    const files = download.files.slice(0, contents.length);
    if (files.length === 0) return;
    // One file is handed over under its own name, without a zip.
    if (files.length === 1) return shell().openFile(contents[0], files[0].fileName);
    download.title = 'Creating-Zip';
    // The zip library is loaded only when there are at least two files to pack.
    const { zipSync } = await untilThere(() => import('fflate'));
    // The names must differ, because they become the keys of an object below, where a second file
    // of the same name would replace the first.
    const names = zipNames(files.map(({ fileName }) => fileName));
    // `Promise.all` keeps the order, so `bytes[place]` belongs to `names[place]`.
    const bytes = await Promise.all(contents.map(async (content) => new Uint8Array(await content.arrayBuffer())));
    // The files are stored as they are: pictures and PDFs don't get smaller.
    const zip = zipSync(Object.fromEntries(names.map((name, place) => [name, bytes[place]])), { level: 0 });
    return shell().openFile(
      new Blob([zip as BlobPart], { type: 'application/zip' }),
      `${this.findFileName(files)}.zip`,
    );
  }

  /** The name of the download: the record's title when all files are its own, else the folder's name. */
  private findFileName(files: ArchiveFile[]): string {
    // Needs at least one file, which `save` has made sure of.
    const [{ title }] = files;
    return title && files.every((file) => file.title === title) ? title : this.titleOf(this.folder!);
  }

  /**
   * Ids and names are taken before the question is asked, so exactly the files named in it are
   * deleted, even if the selection changes before the answer.
   */
  protected delete(): void {
    const ids = this.selection.map(({ id }) => id);
    const names = this.selection.map(({ fileName }) => fileName);
    this.questions.askDelete(names, () => this.deleteInternal(ids), 'Warning');
  }

  /**
   * Deletes in batches of 10 and takes each batch out of the list once its call has succeeded. If
   * a later batch fails, the earlier ones stay removed.
   */
  private deleteInternal(ids: number[]): void {
    const { business } = this.businessUser;
    const { type } = this.folder!;
    this.loading = true;
    const remove = (idList: number[]) =>
      this.archiveService.delete(business, this.financialYear, { type, id: 0, fileId: 0, idList });
    let done = 0;
    Utils.runAsync(remove, Utils.splitArray(ids, 10)).subscribe({
      next: () => {
        // The first argument is read before `done` grows. With 23 ids the batches are 0 to 9, 10
        // to 19 and 20 to 22, the same as those sent.
        const batch = ids.slice(done, (done += 10));
        // `filter` makes a new array, so `files` can be spliced within the loop without skipping
        // entries.
        for (const file of this.files.filter(({ id }) => batch.includes(id))) {
          this.files.splice(this.files.indexOf(file), 1);
          this.forget(file);
        }
      },
      error: (failure) => {
        // Must come before `folderSelected`, which returns at once while `loading` is set.
        this.loading = false;
        if (isOvertaken(failure)) this.folderSelected(this.folder!);
      },
      complete: () => (this.loading = false),
    });
  }

  /** Takes a file out that is no longer in the list. */
  private forget(file: ArchiveFile): void {
    // The totals may not have arrived yet, in which case there is nothing to correct.
    this.archiveInfo?.remove(file);
    this.selection = this.selection.filter((one) => one !== file);
    void this.grid.refresh();
  }

  protected showGallery(file: ArchiveFile): void {
    // Carries deletions made in the gallery back here, so that totals, selection and grid follow.
    // `forget` doesn't touch `files` itself.
    const deleted = new Subject<ArchiveFile>();
    deleted.subscribe((one) => this.forget(one));
    void this.gallery.show(this.files, this.files.indexOf(file), 0, this.folder!.type, deleted);
  }
}
