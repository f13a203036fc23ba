import { Directive, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PopupComponent } from '@kit/layers/popup.component';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from './unsaved-changes-tracker';

/** Watches a popup in whose host something is typed: `leave` comes in place of `close`, once the user gives that up. */
@Directive({ selector: 'lg-popup[appTypedWork], app-adaptive-fragment-container[appTypedWork]' })
export class TypedPopupDirective implements OnInit {
  /** The object that the popup edits in place. */
  @Input({ required: true }) appTypedWork: unknown;
  @Output() readonly leave = new EventEmitter<void>();
  private readonly tracker = new UnsavedChangesTracker();

  constructor() {
    const popup = inject(PopupComponent, { self: true, optional: true }) ?? inject(AdaptiveFragmentContainerComponent);
    popup.close.pipe(takeUntilDestroyed()).subscribe(() => this.tracker.requestLeave(() => this.leave.emit()));
  }

  ngOnInit(): void {
    this.tracker.resetSnapshot(this.appTypedWork);
  }
}
