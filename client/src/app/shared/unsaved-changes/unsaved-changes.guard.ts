import { inject, Injectable } from '@angular/core';
import type { CanDeactivate } from '@angular/router';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { Observable, of } from 'rxjs';
import type { UnsavedChangesTracker } from './unsaved-changes-tracker';

/** Asks before a page with unsaved changes is left. Every route whose page is a tracker carries it. */
@Injectable({ providedIn: 'root' })
export class UnsavedChangesGuard implements CanDeactivate<UnsavedChangesTracker | null> {
  private readonly messageBox = inject(MessageBoxService);

  canDeactivate(page: UnsavedChangesTracker | null): Observable<boolean> {
    if (!page?.hasChangedDiscardTime()) return of(true);
    return new Observable((asked) => {
      let leave = false;
      this.messageBox.show({
        title: 'Warning',
        text: 'Leave-Are-You-Sure',
        type: 2,
        onYes: () => (leave = true),
        onClose: () => {
          asked.next(leave);
          asked.complete();
        },
      });
    });
  }
}
