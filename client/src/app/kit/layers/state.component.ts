import { booleanAttribute, Component, Input } from '@angular/core';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';

/**
 * A notice in place of content: nothing is there yet, or it could not be loaded. Its own content is the button that
 * helps.
 */
@Component({
  selector: 'lg-state',
  imports: [IconComponent, TranslatePipe],
  template: `
    <lg-icon [class.error]="error" [name]="icon || (error ? 'alert' : 'empty')" />
    <p>{{ text | translate }}</p>
    @if (detail) {
      <small>{{ detail | translate }}</small>
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 12px;
      padding: 32px var(--lg-pad);
      text-align: center;
    }
    lg-icon {
      --lg-icon: 32px;
      color: var(--lg-edge);
    }
    .error {
      color: var(--lg-red);
    }
    p {
      margin: 0;
      font-weight: 500;
    }
    small {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
  `,
})
export class StateComponent {
  @Input({ required: true }) text: Message | null = '';
  /** The reason for a failure. */
  @Input() detail: string | null = '';
  @Input({ transform: booleanAttribute }) error = false;
  @Input() icon: IconName | '' = '';
}
