/*
 * Shows the notes of one record and lets the user add and delete them or change who may read them.
 * A new key empties the list and reads it again; every write goes through `runRequest`, which gets
 * `busy` to switch `loading`. Writes take the record's key and id at the start, and `save` and
 * `delete` the list as well, so an answer that arrives after the record has changed doesn't alter
 * the new record's list.
 */
import {
  afterNextRender,
  booleanAttribute,
  Component,
  type ElementRef,
  inject,
  Injector,
  Input,
  type OnChanges,
  type OnDestroy,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NoteService } from '@core/api/note.service';
import { isReachable } from '@core/closable-window';
import { Declined, isUnanswered } from '@core/http-request';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Note } from '@core/models/note';
import { Questions } from '@core/questions';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { StateComponent } from '@kit/layers/state.component';
import { apartFromForm } from '@kit/validation/validation-group';
import { Subscription, tap } from 'rxjs';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { PopupHeaderComponent } from '../popup/popup-header.component';
import { UnsavedChangesTracker } from '../unsaved-changes/unsaved-changes-tracker';

/** The header's button for what people write on its record: tells how many notes there are, and opens them. */
@Component({
  selector: 'app-notes',
  providers: [apartFromForm],
  imports: [
    AdaptiveFragmentContainerComponent,
    ButtonComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    PopupHeaderComponent,
    StateComponent,
    SwitchComponent,
    TextAreaComponent,
  ],
  templateUrl: './notes.component.html',
  styleUrl: './notes.component.scss',
})
export class NotesComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) business!: Business;
  /** The key that names the record: "bank-0012". */
  @Input({ required: true }) key = '';
  @Input({ required: true }) recordId = 0;
  @Input({ transform: booleanAttribute }) disabled = false;

  protected notes: Note[] = [];
  protected note = '';
  protected noteVisible = false;
  protected loading = false;
  /**
   * An arrow function, because it is handed to `runRequest` without its object and still has to
   * reach `this`.
   */
  private readonly busy = (on: boolean) => (this.loading = on);
  private readonly noteService = inject(NoteService);
  private readonly questions = inject(Questions);
  /**
   * The one read in progress. It begins as the empty subscription, so it can be cancelled before
   * anything has been read.
   */
  private reading = Subscription.EMPTY;
  private shownKey = '';
  private readonly injector = inject(Injector);
  @ViewChild('list') private readonly list?: ElementRef<HTMLElement>;
  @ViewChild('form') private readonly form?: ElementRef<HTMLElement>;

  constructor() {
    // A note that waits in its box outlasts the panel, yet not the page.
    new UnsavedChangesTracker().resetSnapshot({ toJSON: () => this.note });
    // A "Save" broadcast stores the note if the form is drawn and `isReachable` accepts it;
    // otherwise the message passes this component by.
    inject(SessionService)
      .getMessageBroadCast()
      .pipe(takeUntilDestroyed())
      .subscribe((message) => message === 'Save' && this.form && isReachable(this.form.nativeElement) && this.save());
  }

  ngOnChanges(): void {
    // Other inputs, such as `disabled`, come through here too; without this check each of them
    // would empty the list and read it again.
    if (this.key === this.shownKey) return;
    this.shownKey = this.key;
    this.notes = [];
    this.read();
  }

  private read(): void {
    // A slow answer for the previous key would otherwise overwrite the notes of the present one.
    // It is cancelled even if the new key is empty and no read follows.
    this.reading.unsubscribe();
    if (!this.key) return;
    this.reading = this.noteService.get(this.business, { key: this.key }).subscribe((notes) => (this.notes = notes));
  }

  ngOnDestroy(): void {
    this.reading.unsubscribe();
  }

  protected save(): void {
    // The broadcast reaches this method as well as the user does, so blank text and a second save
    // during a running request are both stopped here. The text is sent as typed, not trimmed.
    if (!this.note.trim() || this.loading) return;
    const { business, key, recordId, notes, note: text } = this;
    // Who was asked whether to send a second note sees the first one, whose answer was lost.
    const asked = (failure: unknown) => failure instanceof Declined && this.read();
    runRequest(
      this.noteService.save(business, { key, recordId, text }).pipe(tap({ error: asked })),
      this.busy,
      (stored) => {
        // Goes into the list taken at the start, not into `this.notes`, which belongs to another
        // record if the key has changed meanwhile.
        notes.push(stored);
        this.note = '';
        const show = () => this.list?.nativeElement.lastElementChild?.scrollIntoView({ block: 'nearest' });
        // The new note has no element until the next render, so scrolling now would stop at the
        // one before it. The injector is passed because this callback runs outside an injection
        // context.
        afterNextRender(show, { injector: this.injector });
      },
    );
  }

  protected delete(note: Note): void {
    const { notes, business, key, recordId } = this;
    this.questions.askDelete(
      [note.text],
      () =>
        runRequest(
          this.noteService.delete(business, { key, recordId, id: note.id }),
          this.busy,
          () => {
            // For a note that is no longer in the list `indexOf` gives -1, and `splice(-1, 1)`
            // would take out the last note instead.
            if (notes.includes(note)) notes.splice(notes.indexOf(note), 1);
          },
          () => this.read(),
        ),
      'Warning',
    );
  }

  protected changePrivacy(note: Note, isPrivate: boolean): void {
    const { business, key, recordId } = this;
    const request = this.noteService.changePrivacy(business, { key, recordId, id: note.id, isPrivate });
    // The switch shows it already, and goes back with the note.
    note.isPrivate = isPrivate;
    // Making a note private that fails leaves it public. Making it public that is refused turns it
    // private again; if no answer came, it stays public, since the server may have done it, and
    // the list is read again.
    const failed = (failure: unknown) => {
      // What others may be able to read counts as public until the server tells.
      note.isPrivate = !isPrivate && !isUnanswered(failure);
      if (isUnanswered(failure)) this.read();
    };
    runRequest(
      request.pipe(tap({ error: failed })),
      this.busy,
      () => {},
      () => this.read(),
    );
  }
}
