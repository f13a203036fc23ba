import { Component, inject, Input } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';
import { TutorialPlayer } from './tutorial-player.service';

/** Offers a short film, which plays in a small window while one goes on working. */
@Component({
  selector: 'app-tutorial-video',
  imports: [IconComponent, LocalDigitsPipe, TranslatePipe],
  template: `
    <button type="button" (click)="show()">
      <span class="video-thumb-img"><lg-icon name="play" /></span>
      <span>
        <strong>{{ title | translate }}</strong>
        <small>{{ length | localDigits }} {{ 'Minutes' | translate: length }}</small>
      </span>
    </button>
  `,
  // The element gets no title, for a key that stands in a template would show as a hint.
  host: { '[attr.title]': 'null' },
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: var(--lg-gap);
      border: 1px solid var(--lg-line);
      border-radius: var(--lg-radius-2);
      background: var(--lg-surface);
      color: inherit;
      font: 400 var(--lg-text) / var(--lg-text-lh) var(--lg-font);
      text-align: start;
      cursor: pointer;
      &:hover {
        background: var(--lg-hover);
      }
    }
    .video-thumb-img {
      display: grid;
      flex: none;
      place-items: center;
      width: 96px;
      height: 54px;
      border-radius: var(--lg-radius);
      background: var(--lg-brand);
      color: var(--lg-on-brand);
    }
    strong,
    small {
      display: block;
      font-weight: 500;
    }
    small {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
  `,
})
export class TutorialVideoComponent {
  /** The address of the video host's page that plays the film. */
  @Input() videoUrl = '';
  @Input() title: Message = '';
  /** The length in minutes and seconds: "4:56". */
  @Input() length = '';
  private readonly player = inject(TutorialPlayer);

  show(): void {
    this.player.play(this.videoUrl, this.title);
  }

  closeAll(): void {
    this.player.closeAll();
  }
}
