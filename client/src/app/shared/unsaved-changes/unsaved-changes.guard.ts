import { inject, Injectable } from '@angular/core';
import type { CanDeactivate } from '@angular/router';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { Observable, of, switchMap } from 'rxjs';

interface EditorPage {
  hasChangedDiscardTime(): boolean;
  settled(): Observable<unknown>;
}

/** Answers once whether typed work may be given up. */
export function askToLeave(messageBox: MessageBoxService): Observable<boolean> {
  return new Observable((asked) => {
    let leave = false;
    messageBox.show({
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

/** Asks before a page with unsaved changes is left. Every route whose page is a tracker or an editor carries it. */
@Injectable({ providedIn: 'root' })
export class UnsavedChangesGuard implements CanDeactivate<EditorPage | null> {
  private readonly messageBox = inject(MessageBoxService);

  canDeactivate(page: EditorPage | null): Observable<boolean> {
    if (!page) return of(true);
    const ask = () => (page.hasChangedDiscardTime() ? askToLeave(this.messageBox) : of(true));
    return page.settled().pipe(switchMap(ask));
  }
}
