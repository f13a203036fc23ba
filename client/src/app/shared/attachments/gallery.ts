import { ApplicationRef, createComponent, inject, Injectable } from '@angular/core';
import type { ArchiveFile } from '@core/models/archive-file';
import type { Subject } from 'rxjs';

/** Opens attached files over the whole screen. */
@Injectable({ providedIn: 'root' })
export class Gallery {
  private readonly app = inject(ApplicationRef);

  /**
   * Shows files. The list is the caller's own: files deleted while they are shown leave it, and `onDelete` hears of
   * them. `objectId` is 0 for files of several records.
   */
  async show(
    objects: ArchiveFile[],
    index: number,
    objectId: number,
    objectType: string,
    onDelete?: Subject<ArchiveFile>,
  ): Promise<void> {
    const { ArchiveViewerComponent } = await import('./archive-viewer.component');
    const viewer = createComponent(ArchiveViewerComponent, { environmentInjector: this.app.injector });
    for (const [name, value] of Object.entries({ objects, index, objectId, objectType, onDelete })) {
      viewer.setInput(name, value);
    }
    viewer.instance.closeClick.subscribe(() => viewer.destroy());
    this.app.attachView(viewer.hostView);
  }
}
