/*
 * Fetches a captcha from the server, shows its picture and reports key and typed digits to the
 * surrounding form through two outputs. An answer starts a timer that replaces the captcha after a
 * minute, and a new one can also be asked for by hand. One loading flag covers both the fetch of a
 * captcha and that of its sound, so the two don't overlap. Whenever the captcha changes, the sound
 * of the old one is dropped and the form is told that key and digits are empty.
 */
import {
  Component,
  DestroyRef,
  EventEmitter,
  inject,
  OnDestroy,
  OnInit,
  Output,
  signal,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { HttpService } from '@core/http.service';
import { IconComponent } from '@kit/icons/icon.component';
import { refresh, volume } from '@kit/icons/start-drawings';
import { LiveTranslatePipe } from './live-translate.pipe';
import { StartFieldComponent } from './start-field.component';

interface Captcha {
  key: string;
  /** The address of the picture. */
  image: string;
  audioKey: string;
}

const lifetime = 60_000;

/** Guards the calls of the signed-out pages: shows digits that a person reads, or hears, and types. */
@Component({
  selector: 'app-captcha',
  imports: [IconComponent, LiveTranslatePipe, StartFieldComponent],
  template: `
    <div class="picture">
      @if (captcha(); as captcha) {
        <img [src]="captcha.image" [alt]="'Captcha-Picture' | translate" width="200" height="56" />
      }
    </div>
    <div class="row">
      <app-start-field
        title="Captcha"
        name="captcha"
        kind="digits"
        autocomplete="off"
        [maxLength]="6"
        [value]="cap()"
        (valueChange)="cap.set($event); valueChange.emit($event)"
      />
      <button
        type="button"
        tabindex="-1"
        [title]="'Refresh' | translate"
        [attr.aria-label]="'Refresh' | translate"
        [disabled]="loading()"
        (click)="refresh()"
      >
        <lg-icon [markup]="icons.refresh" />
      </button>
      <button
        type="button"
        tabindex="-1"
        [title]="'Read' | translate"
        [attr.aria-label]="'Read' | translate"
        [disabled]="loading() || playing() || !captcha()"
        (click)="read()"
      >
        <lg-icon [markup]="icons.volume" />
      </button>
    </div>
  `,
  styleUrl: './captcha.component.scss',
})
export class CaptchaComponent implements OnInit, OnDestroy {
  @Output() readonly valueChange = new EventEmitter<string>();
  @Output() readonly keyChange = new EventEmitter<string>();
  /**
   * Public because a page's own query for its fields doesn't reach into this template: the page
   * adds this field when it checks the form.
   */
  @ViewChild(StartFieldComponent) readonly field!: StartFieldComponent;

  protected readonly icons = { refresh, volume };
  // The state is in signals, for the login page runs without zone.js.
  protected readonly captcha = signal<Captcha | null>(null);
  protected readonly cap = signal('');
  protected readonly loading = signal(false);
  protected readonly playing = signal(false);
  private readonly http = inject(HttpService);
  private readonly destroyed = inject(DestroyRef);
  /**
   * Belongs to the captcha on show and is kept for a second listening. Its object URL holds the
   * file in memory until dropSound revokes it.
   */
  private sound: HTMLAudioElement | null = null;
  private timer: ReturnType<typeof setInterval> | undefined;

  ngOnInit(): void {
    this.refresh();
  }

  ngOnDestroy(): void {
    clearInterval(this.timer);
    this.dropSound();
  }

  refresh(): void {
    if (this.loading()) return;
    this.dropSound();
    this.loading.set(true);
    // Empties the form's key and digits before the answer comes, so an old key can't be sent while
    // the new picture is on its way.
    this.show(null);
    this.http
      .get('captcha')
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: (captcha: Captcha) => {
          this.loading.set(false);
          this.show(captcha);
          // The minute counts from the latest answer: after a refresh by hand at 45 seconds, the
          // next one comes at about 105, not at 60.
          clearInterval(this.timer);
          this.timer = setInterval(() => this.refresh(), lifetime);
        },
        error: () => this.loading.set(false),
      });
  }

  read(): void {
    if (this.sound) {
      void this.sound.play();
      return;
    }
    this.loading.set(true);
    // The button is disabled without a captcha, which is what the assertion rests on.
    const { key, audioKey } = this.captcha()!;
    this.http
      .download(`captcha/read/${key}/${audioKey}`)
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: (file) => {
          this.loading.set(false);
          const sound = new Audio(URL.createObjectURL(file));
          sound.onplay = () => this.playing.set(true);
          sound.onpause = sound.onended = () => this.playing.set(false);
          this.sound = sound;
          void sound.play();
        },
        error: () => this.loading.set(false),
      });
  }

  private show(captcha: Captcha | null): void {
    this.captcha.set(captcha);
    this.keyChange.emit(captcha?.key ?? '');
    this.cap.set('');
    this.valueChange.emit('');
  }

  /**
   * Pauses before it revokes the address and resets the playing flag itself, so the button is free
   * again without waiting for the pause event.
   */
  private dropSound(): void {
    if (!this.sound) return;
    this.sound.pause();
    URL.revokeObjectURL(this.sound.src);
    this.sound = null;
    this.playing.set(false);
  }
}
