/*
 * Shows a cover until it is pressed, and then a film with controls of its own. The video element
 * is the source of truth: its events set playing, duration and position, from which the button,
 * the slider and the time are drawn. The slider works the other way and sets the element's time.
 */
import { Component, Input } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';

/**
 * Rounds down, so 59.7 seconds are 0:59 and not 0:60. Minutes are not turned into hours: 3725
 * seconds give 62:05.
 */
const clock = (seconds: number) => `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

/** The position and the length of a film, as "1:01 / 2:05"; nothing until its length is known. */
export const videoTime = (position: number, duration: number) =>
  duration > 0 && Number.isFinite(duration) ? `${clock(position)} / ${clock(duration)}` : '';

/** The film that welcomes a new business. Nothing of it is fetched before it is started. */
@Component({
  selector: 'app-setup-video',
  imports: [ButtonComponent, IconComponent, LocalDigitsPipe, TranslatePipe],
  template: `
    @if (showVideo) {
      <video
        #video
        autoplay
        playsinline
        [src]="url"
        (click)="togglePlay(video)"
        (playing)="playing = true"
        (pause)="playing = false"
        (durationchange)="duration = video.duration"
        (timeupdate)="position = video.currentTime"
      ></video>
      <div class="controls" dir="ltr">
        <lg-button
          [icon]="playing ? 'pause' : 'play'"
          [hint]="playing ? 'Pause' : 'Play'"
          (click)="togglePlay(video)"
        />
        <input
          #bar
          type="range"
          step="any"
          [attr.aria-label]="'Watch-Tutorial' | translate"
          [max]="duration"
          [value]="position"
          (input)="video.currentTime = position = bar.valueAsNumber"
        />
        <span>{{ videoTime(position, duration) | localDigits }}</span>
      </div>
    } @else {
      <button type="button" class="cover" [attr.aria-label]="'Play' | translate" (click)="showVideo = true">
        <lg-icon name="play" />
      </button>
    }
  `,
  styles: `
    video,
    .cover {
      display: block;
      width: 100%;
      aspect-ratio: 100 / 57;
      border: 0;
      border-radius: var(--lg-radius-2);
      background: var(--lg-brand);
      cursor: pointer;
    }
    .cover {
      --lg-icon: 64px;
      color: var(--lg-on-brand);
    }
    .controls {
      display: flex;
      align-items: center;
      gap: var(--lg-gap);
      margin-top: 4px;
      font-variant-numeric: tabular-nums;
    }
    input {
      flex: 1;
      min-width: 0;
      accent-color: var(--lg-accent);
    }
  `,
})
export class SetupVideoComponent {
  @Input({ required: true }) url!: string;

  protected readonly videoTime = videoTime;
  /**
   * The video element, and with it the address, enters the page once this is true. Nothing here
   * sets it back.
   */
  protected showVideo = false;
  /**
   * Set by the element's events and not by togglePlay, so it stays right when the browser itself
   * stops the film or refuses to start it.
   */
  protected playing = false;
  /**
   * Moving the slider sets this along with the film's time, without waiting for the next
   * timeupdate.
   */
  protected position = 0;
  /**
   * Stays 0 until the element reports a length; until then the time beside the slider is empty.
   */
  protected duration = 0;

  /**
   * Asks the element and not the field playing, which changes a little later, with the event.
   */
  protected togglePlay(video: HTMLVideoElement): void {
    // A film that can't be played stays as it stands.
    if (video.paused) video.play().catch(() => {});
    else video.pause();
  }
}
