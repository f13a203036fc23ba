import { Component, EventEmitter, Input, Output } from '@angular/core';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

/**
 * A panel with a few facts over the screen: those to be confirmed, or those that the bank has answered. It stays while
 * a call runs.
 */
@Component({
  selector: 'app-banking-panel',
  imports: [AdaptiveFragmentContainerComponent, AppHeaderComponent],
  template: `
    <app-adaptive-fragment-container width="450px" height="auto" (close)="leave()">
      <ng-template #template>
        <app-app-header [title]="heading" [applyTitle]="false" [loading]="loading" (backClick)="leave()" />
        <div class="column"><ng-content /></div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styleUrl: './banking.scss',
})
export class BankingPanelComponent {
  @Input({ required: true }) heading: Message = '';
  @Input() loading = false;
  @Output() readonly close = new EventEmitter<void>();

  protected leave(): void {
    if (!this.loading) this.close.emit();
  }
}
