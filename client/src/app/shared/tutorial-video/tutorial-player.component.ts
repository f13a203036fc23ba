/*
 * Shows a film in an iframe inside a fixed box that floats over the page. Its position lives in
 * `place`, which the template binds as pixels: a drag rewrites it, parking swaps it for a corner,
 * and restoring puts the earlier one back. The iframe stays in the template through all of this,
 * so the film isn't loaded anew. Closing only emits an event, and whoever created the component
 * has to destroy it.
 */
import { Component, ElementRef, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { LayerDirective } from '@kit/layers/layer.directive';

/** A small window with a film. It is moved by its title and can be parked in a corner. */
@Component({
  selector: 'app-tutorial-player',
  host: { '[attr.title]': 'null' },
  imports: [ButtonComponent, LayerDirective, TranslatePipe],
  template: `
    <section
      #box
      lgLayer
      passive
      class="tutorial-video-container"
      [modal]="false"
      [class.minimize]="parked"
      [style.left.px]="place.left"
      [style.top.px]="place.top"
      [attr.aria-label]="title | translate"
    >
      <header class="tutorial-video-header">
        <h2 class="tutorial-video-title lg-cut" (pointerdown)="drag($event)">{{ title | translate }}</h2>
        <lg-button class="tutorial-video-minimize" icon="minus" hint="Minimize" (click)="minimize()" />
        <lg-button class="tutorial-video-close" icon="close" hint="Close" (click)="close.emit()" />
      </header>
      <iframe allowfullscreen [src]="address" [title]="title | translate"></iframe>
      @if (parked) {
        <button
          type="button"
          class="tutorial-video-minimize-layer"
          [attr.aria-label]="'Expand' | translate"
          (click)="restore()"
        ></button>
      }
    </section>
  `,
  styles: `
    section {
      position: fixed;
      z-index: var(--lg-z-layer);
      display: flex;
      flex-direction: column;
      width: min(480px, 100vw - 20px);
      overflow: hidden;
      border-radius: var(--lg-radius-2);
      box-shadow: var(--lg-shadow);
      background: var(--lg-surface);
    }
    header {
      display: flex;
      align-items: center;
      padding-inline: 12px 4px;
    }
    h2 {
      flex: 1;
      margin: 0;
      font-size: var(--lg-title);
      font-weight: 600;
      line-height: var(--lg-bar);
      cursor: move;
      touch-action: none;
      user-select: none;
    }
    iframe {
      width: 100%;
      aspect-ratio: 16 / 9;
      border: 0;
    }
    .minimize {
      width: 210px;
      header {
        display: none;
      }
    }
    .tutorial-video-minimize-layer {
      position: absolute;
      inset: 0;
      border: 0;
      background: none;
      cursor: pointer;
    }
  `,
})
export class TutorialPlayerComponent {
  @Input() title: Message = '';
  @Output() readonly close = new EventEmitter<void>();
  protected address: SafeResourceUrl = '';
  protected parked = false;
  /**
   * On a screen 1280 wide this gives 780, which leaves 20 pixels beside a box of 480. At 400 the
   * difference is negative, so 10 counts, and the box shrinks to 380.
   */
  protected place = { left: Math.max(10, innerWidth - 500), top: 60 };
  @ViewChild('box', { static: true }) private readonly box!: ElementRef<HTMLElement>;
  private readonly rtl = inject(UiHelperService).isRtl();
  private readonly sanitizer = inject(DomSanitizer);
  private before = this.place;

  /** The address can be trusted: it is one of the installation's settings, as its page hands it over. */
  @Input() set videoUrl(address: string) {
    this.address = this.sanitizer.bypassSecurityTrustResourceUrl(address);
  }

  protected drag(start: PointerEvent): void {
    const title = start.target as HTMLElement;
    // The offset from the pointer to the box's corner holds for the whole drag: a box at 780
    // gripped at 900 gives -120, so a pointer at 700 puts it at 580.
    const [left, top] = [this.place.left - start.clientX, this.place.top - start.clientY];
    const { offsetWidth } = this.box.nativeElement;
    // A box 480 wide may go left as far as -400, which keeps 80 pixels of it on the screen.
    const move = ({ clientX, clientY }: PointerEvent) => {
      // The window's title stays where a hand can reach it.
      this.place = {
        left: Math.max(80 - offsetWidth, Math.min(left + clientX, innerWidth - 80)),
        top: Math.max(0, Math.min(top + clientY, innerHeight - 40)),
      };
    };
    // Without the capture the moves would go to the iframe as soon as the pointer slips over it,
    // and the drag would stall.
    title.setPointerCapture(start.pointerId);
    title.addEventListener('pointermove', move);
    // The capture ends on release and on a cancelled touch alike, so no listener outlives its
    // drag.
    title.addEventListener('lostpointercapture', () => title.removeEventListener('pointermove', move), { once: true });
  }

  protected minimize(): void {
    // This must come before the corner is set. The button is hidden with the header while parked,
    // so the corner itself is never remembered here.
    this.before = this.place;
    this.place = { left: this.rtl ? 10 : innerWidth - 220, top: innerHeight - 150 };
    this.parked = true;
  }

  protected restore(): void {
    this.place = this.before;
    this.parked = false;
  }
}
