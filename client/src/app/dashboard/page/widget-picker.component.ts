/*
 * Offers the catalogue's entries as buttons in a popup and reports which one was clicked. It
 * neither adds a tile nor hides itself: whoever shows it has to do both on its events.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import type { WidgetCatalogEntry } from './catalogue';

/** Shows the tiles that can be added. */
@Component({
  selector: 'app-widget-picker',
  imports: [AdaptiveFragmentContainerComponent, AppHeaderComponent, IconComponent, TranslatePipe],
  template: `
    <app-adaptive-fragment-container [width]="840" height="auto" (close)="close.emit()">
      <ng-template #template>
        <app-app-header title="Select" subtitle="Add-Widget" [applyTitle]="false" (backClick)="close.emit()" />
        <div class="entries">
          @for (entry of widgets; track entry.title) {
            <button type="button" (click)="picked.emit(entry)">
              <lg-icon [name]="entry.icon" />
              {{ entry.title | translate }}
            </button>
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .entries {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(110px, 1fr));
      gap: var(--lg-gap);
      padding: var(--lg-pad);
    }
    button {
      --lg-icon: 28px;
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: var(--lg-gap);
      min-height: 104px;
      padding: var(--lg-pad) 4px var(--lg-gap);
      border: 1px solid var(--lg-line);
      border-radius: var(--lg-radius-2);
      &:hover {
        border-color: var(--lg-accent);
        background: var(--lg-hover);
      }
    }
    lg-icon {
      color: var(--lg-brand);
    }
  `,
})
export class WidgetPickerComponent {
  /**
   * Titles must differ from one another, since the template tracks the entries by them.
   */
  @Input({ required: true }) widgets: WidgetCatalogEntry[] = [];
  /**
   * Hands on the very entry from the list. `close` is not emitted as well, so the listener has to
   * hide the picker itself, as the dashboard does in `addWidget`.
   */
  @Output() readonly picked = new EventEmitter<WidgetCatalogEntry>();
  /**
   * Emitted both when the popup container closes and when the header's back button is clicked;
   * nothing was picked then.
   */
  @Output() readonly close = new EventEmitter<void>();
}
