import { afterNextRender, Component, ElementRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { UiHelperService } from '@core/ui-helper.service';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';

/** Asks what a new record is about, in the place of its editor. The fields stand inside. */
@Component({
  selector: 'app-start-panel',
  imports: [AppHeaderComponent],
  hostDirectives: [ValidationGroupDirective],
  host: { '[attr.title]': 'null' },
  template: `
    <app-app-header showOK [title]="title" [loading]="loading" (okClick)="confirm()" (backClick)="back.emit()" />
    <div class="form"><ng-content /></div>
  `,
  styles: `
    :host {
      flex: 1;
      overflow: auto;
      background: var(--lg-surface);
    }
    .form {
      display: grid;
      gap: var(--lg-pad);
      max-width: 480px;
      padding: var(--lg-pad);
    }
  `,
})
export class StartPanelComponent {
  @Input({ required: true }) title: Message = '';
  @Input() loading = false;
  /** Emitted when all fields are right. */
  @Output() readonly ok = new EventEmitter<void>();
  @Output() readonly back = new EventEmitter<void>();
  private readonly group = inject(ValidationGroupDirective);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // On phones, a focused field would call up the keyboard over the form.
    if (!inject(UiHelperService).isMobileVersion()) afterNextRender(() => host.querySelector('input')?.focus());
  }

  protected confirm(): void {
    if (!this.loading && this.group.validate().isValid) this.ok.emit();
  }
}
