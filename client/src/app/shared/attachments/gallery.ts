import { ApplicationRef, inject, Injectable } from '@angular/core';
import { untilThere } from '@core/later-parts';
import type { ArchiveFile } from '@core/models/archive-file';
import { showComponent } from '@kit/layers/show-component';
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
    const { ArchiveViewerComponent } = await untilThere(() => import('./archive-viewer.component'));
    const inputs = { objects, index, objectId, objectType, onDelete };
    const viewer = showComponent(this.app, ArchiveViewerComponent, inputs);
    viewer.instance.closeClick.subscribe(() => viewer.destroy());
  }
}
