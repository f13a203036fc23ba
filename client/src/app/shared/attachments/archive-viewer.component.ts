/*
 * Shows one file of a list at a time and lets the user step on, download or delete. Each change of
 * file goes through `update`, which lets go of all that the former file held and then chooses a
 * view. Pictures report back through `imageLoaded`, while PDF and text are downloaded first and
 * framed from a blob. What can't be shown ends as a card. A deleted file leaves the opener's list,
 * and the viewer closes when none remain.
 */
import {
  afterNextRender,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  NgZone,
  type OnDestroy,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { Permission } from '@common/permission';
import { ArchiveService } from '@core/api/archive.service';
import { fileSize } from '@core/file-size';
import { isOvertaken } from '@core/http-request';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { ArchiveFile } from '@core/models/archive-file';
import { Questions } from '@core/questions';
import { SessionService } from '@core/session.service';
import { shell } from '@core/shell-bridge';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { LayerDirective } from '@kit/layers/layer.directive';
import { ProgressComponent } from '@kit/layers/progress.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { type Subject, Subscription, switchMap } from 'rxjs';
import { PictureMover } from './picture-mover';

/** The way in which a file is shown; a card stands for what browsers can't show. */
type View = 'picture' | 'pdf' | 'text' | 'video' | 'sound' | 'card';

/** Shows attached files one at a time over the whole screen. */
@Component({
  selector: 'app-archive-viewer',
  imports: [
    ButtonComponent,
    LayerDirective,
    LocalDatePipe,
    LocalDigitsPipe,
    NgTemplateOutlet,
    ProgressComponent,
    WholeNumbersDirective,
  ],
  templateUrl: './archive-viewer.component.html',
  styleUrl: './archive-viewer.component.scss',
})
export class ArchiveViewerComponent implements OnInit, OnDestroy {
  /** The files to show. The list is the opener's own: deleted files leave it. */
  @Input({ required: true }) objects: ArchiveFile[] = [];
  /**
   * Moves on with stepping and deleting. If it points outside the list, `current` is null and the
   * view a card.
   */
  @Input() index = 0;
  @Input() objectType = '';
  @Input() objectId = 0;
  /**
   * Told of a deleted file after it has left `objects`, so listeners find the list already
   * shortened.
   */
  @Input() onDelete?: Subject<ArchiveFile>;
  @Output() readonly closeClick = new EventEmitter<void>();

  @ViewChild('viewer') private readonly viewer!: ElementRef<HTMLElement>;
  protected current: ArchiveFile | null = null;
  protected view: View = 'card';
  /** Whether what is shown is still on its way. */
  protected fetching = false;
  protected fileUrl: SafeResourceUrl | null = null;
  protected infoVisible = false;
  /**
   * True while a deletion runs. `step` does nothing then, so the file in question stays the one on
   * screen.
   */
  protected loading = false;
  protected allowDownload = false;
  protected allowDelete = false;
  protected mover: PictureMover | null = null;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly fileSize = fileSize;
  private readonly archiveService = inject(ArchiveService);
  private readonly questions = inject(Questions);
  private readonly sanitizer = inject(DomSanitizer);
  private readonly sessionService = inject(SessionService);
  private readonly zone = inject(NgZone);
  private readonly injector = inject(Injector);
  /**
   * What the framed file has open: first its download, later the duty to revoke its object URL.
   * One `unsubscribe` ends either.
   */
  private framed = Subscription.EMPTY;

  constructor() {
    // Until the context arrives both rights are false, and `download` and `delete` return without
    // doing anything.
    this.sessionService.context().subscribe(({ businessUser }) => {
      this.allowDownload = businessUser.hasPermission(Permission.Archive_Download);
      this.allowDelete = businessUser.hasPermission(Permission.Archive_Delete);
    });
  }

  ngOnInit(): void {
    this.update();
  }

  ngOnDestroy(): void {
    this.leave();
  }

  protected next(): void {
    this.step(1);
  }

  protected previous(): void {
    this.step(-1);
  }

  /** Arrows lead to the next file, except on a video or sound, which they wind on. */
  protected turn({ target }: Event, step: 1 | -1): void {
    if (!(target as Element).matches('video, audio')) this.step(step);
  }

  private step(step: 1 | -1): void {
    // The ends don't wrap round: from index 0 a step of -1 looks up `objects[-1]`, which is
    // undefined, and the same goes for a step past the last file.
    if (this.loading || !this.objects[this.index + step]) return;
    this.index += step;
    this.update();
  }

  /**
   * Can be called repeatedly: the mover is null afterwards, and a closed subscription ignores a
   * further call.
   */
  private leave(): void {
    this.mover?.destroy();
    this.mover = null;
    this.framed.unsubscribe();
  }

  private update(): void {
    // Comes first, because `load` overwrites `framed`: a former download could otherwise still
    // deliver its content into the new view, and a former URL would never be revoked.
    this.leave();
    // On the first call, from `ngOnInit`, the `viewer` element is not there yet, so the focus
    // waits for the rendering. The injector is passed because this runs outside an injection
    // context.
    afterNextRender(() => this.takeFocus(), { injector: this.injector });
    this.fileUrl = null;
    this.current = this.objects[this.index] ?? null;
    this.view = this.current ? this.viewOf(this.current) : 'card';
    // For a picture `imageLoaded` or `showCard` ends this, for PDF and text `load` does. The other
    // views don't wait.
    this.fetching = ['picture', 'pdf', 'text'].includes(this.view);
    if (this.view === 'pdf') this.load(this.current!, 'application/pdf');
    if (this.view === 'text') this.load(this.current!, 'text/plain; charset=utf-8');
  }

  /** Brings the keyboard, and a screen reader with it, to the files: what had it before may be gone or covered. */
  private takeFocus(): void {
    const { nativeElement: viewer } = this.viewer;
    // Focus that is already inside, say on one of the viewer's buttons, stays where it is.
    if (!viewer.contains(document.activeElement)) viewer.focus();
  }

  /**
   * The order matters, as `text` is what remains when no other test fits. On a desktop `a.mp4`
   * gives `video`, `a.mp3` gives `sound` and `a.log` gives `text`; on mobile all three become a
   * card.
   */
  private viewOf(file: ArchiveFile): View {
    if (!file.url) return 'card';
    if (file.isImage()) return 'picture';
    if (file.isPdf()) return 'pdf';
    if (this.mobile || !file.isFile()) return 'card';
    if (/\.(avi|mp4|mpeg|webm)$/i.test(file.fileName)) return 'video';
    return /\.(mp3|wav|weba)$/i.test(file.fileName) ? 'sound' : 'text';
  }

  /** Reads the file for its frame: a refusal is told, and none of its content runs there. */
  private load(file: ArchiveFile, type: string): void {
    this.framed = this.archiveService.download(file).subscribe({
      next: (content) => {
        // The blob carries the type that `update` chose, not one from the file, so markup inside a
        // text file appears as plain characters.
        const url = URL.createObjectURL(new Blob([content], { type }));
        // The content is here, so `framed` passes from the download to the URL, which keeps the
        // blob in memory until it is revoked.
        this.framed = new Subscription(() => URL.revokeObjectURL(url));
        // Angular accepts no plain string as the source of a frame; the URL has to be wrapped
        // first.
        this.fileUrl = this.sanitizer.bypassSecurityTrustResourceUrl(url);
        this.fetching = false;
      },
      error: () => this.showCard(),
    });
  }

  protected imageLoaded(picture: HTMLImageElement): void {
    // A picture can load and still take up no room; there is nothing to look at or move then.
    if (!picture.offsetWidth || !picture.offsetHeight) return this.showCard();
    this.fetching = false;
    // The mover is built outside Angular's zone, so that events it listens to there don't each
    // start change detection. A swipe changes the file and must come back into the zone, or the
    // view would not follow.
    const swiped = (step: 1 | -1) => this.zone.run(() => this.step(step));
    this.mover = this.zone.runOutsideAngular(() => new PictureMover(picture, swiped));
  }

  protected showCard(): void {
    this.fetching = false;
    this.view = 'card';
  }

  protected download(): void {
    // Kept aside, since `current` may be another file by the time the content arrives, and the
    // name has to match the content.
    const file = this.current;
    if (!file || !this.allowDownload) return;
    this.archiveService.download(file).subscribe((content) => void shell().openFile(content, file.fileName));
  }

  protected delete(): void {
    const file = this.current;
    if (!file || !this.allowDelete) return;
    const remove = () =>
      this.sessionService.context().pipe(
        switchMap(({ businessUser, financialYear }) =>
          this.archiveService.delete(businessUser.business, financialYear, {
            type: this.objectType,
            id: this.objectId,
            fileId: file.id,
            idList: [file.id],
          }),
        ),
      );
    this.questions.askDelete(
      [file.fileName],
      () => {
        this.loading = true;
        const gone = () => this.deleted(file);
        // An overtaken deletion counts as done and the file leaves the list. After any other
        // failure it stays, and stepping works again.
        const error = (failure: unknown) => (isOvertaken(failure) ? gone() : (this.loading = false));
        remove().subscribe({ next: gone, error });
      },
      'Warning',
    );
  }

  private deleted(file: ArchiveFile): void {
    this.loading = false;
    this.objects.splice(this.objects.indexOf(file), 1);
    // Deleting the last of three files moves the index from 2 to 1; deleting the first leaves it
    // at 0, where the next file now stands. An emptied list gives -1, but then the viewer closes
    // without `update`.
    this.index = Math.min(this.index, this.objects.length - 1);
    this.onDelete?.next(file);
    if (this.objects.length) this.update();
    else this.closeClick.emit();
  }
}
