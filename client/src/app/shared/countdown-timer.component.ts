import { ChangeDetectorRef, Component, EventEmitter, inject, Input, OnDestroy, OnInit, Output } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';

/** Counts seconds down, for codes and connections that expire. */
@Component({
  selector: 'app-countdown-timer',
  imports: [LocalDigitsPipe],
  template: `<span role="timer" class="lg-num">{{ timer | localDigits }}</span>`,
})
export class CountdownTimerComponent implements OnInit, OnDestroy {
  /** The seconds to count. A new value counts from the next `reset()` on. */
  @Input({ required: true }) totalSeconds = 0;
  @Output() readonly finish = new EventEmitter<void>();
  /** Tells the seconds left, after every tick. */
  @Output() readonly progress = new EventEmitter<number>();
  timer = '';
  private readonly changeDetector = inject(ChangeDetectorRef);
  private interval: ReturnType<typeof setInterval> | undefined;

  ngOnInit(): void {
    this.reset();
  }

  reset(): void {
    clearInterval(this.interval);
    // The seconds are counted from the clock: a page in the background gets its ticks late.
    const end = performance.now() + this.totalSeconds * 1000;
    this.show(this.totalSeconds);
    this.interval = setInterval(() => {
      const left = Math.max(0, Math.round((end - performance.now()) / 1000));
      if (left === 0) {
        clearInterval(this.interval);
        setTimeout(() => this.finish.emit());
      }
      this.progress.emit(left);
      this.show(left);
    }, 1000);
  }

  ngOnDestroy(): void {
    clearInterval(this.interval);
  }

  private show(total: number): void {
    const pad = (part: number) => String(part).padStart(2, '0');
    const hours = Math.floor(total / 3600);
    this.timer = `${hours > 0 ? `${hours}:` : ''}${pad(Math.floor(total / 60) % 60)}:${pad(total % 60)}`;
    this.changeDetector.markForCheck(); // The login page runs without zone.js.
  }
}
