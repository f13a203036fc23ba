/*
 * Gives a native button the look of a tile, with an icon above the projected content. As the
 * component sits on the button element itself, clicks, the disabled state and aria-pressed belong
 * to that element, and the styles take their state from there. The fixed type 'button' keeps a
 * tile within a form from submitting it.
 */
import { Component, Input } from '@angular/core';
import { IconComponent, type IconName } from '@kit/icons/icon.component';

/** A large button that leads to a service: its sign over the name that stands inside it. */
@Component({
  selector: 'button[lgTile]',
  host: { type: 'button' },
  imports: [IconComponent],
  template: `
    <lg-icon [name]="icon" />
    <ng-content />
  `,
  styles: `
    :host {
      --lg-icon: 28px;
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 4px;
      padding: var(--lg-pad) var(--lg-gap);
      border: 1px solid var(--lg-line-2);
      border-radius: var(--lg-radius-2);
      background: var(--lg-surface);
      color: var(--lg-ink);
      font: inherit;
      font-weight: 500;
      cursor: pointer;
    }
    :host(:hover) {
      background: var(--lg-hover);
    }
    :host([aria-pressed='true']) {
      border-color: var(--lg-accent);
      background: var(--lg-selected);
    }
    :host(:disabled) {
      background: var(--lg-sunken);
      color: var(--lg-ink-3);
      cursor: default;
    }
    :host(:enabled) lg-icon {
      color: var(--lg-brand);
    }
  `,
})
export class TileComponent {
  @Input({ required: true }) icon!: IconName;
}
