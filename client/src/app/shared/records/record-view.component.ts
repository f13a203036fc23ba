import { Component, ContentChild, Input, type TemplateRef } from '@angular/core';
import type { Length } from '@kit/layers/length';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { RecordFrameComponent } from './record-frame.component';
import type { RecordView } from './record-view';

/** The frame of a read-only view as a popup, on phones as a full page; it takes the frame's templates. */
@Component({
  selector: 'app-record-view',
  imports: [AdaptiveFragmentContainerComponent, RecordFrameComponent],
  template: `
    <app-adaptive-fragment-container [maxWidth]="maxWidth" [height]="height" (close)="view.back()">
      <ng-template #template>
        <app-record-frame popup [screen]="view" [templates]="this" />
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    app-record-frame {
      height: 100%;
    }
  `,
})
export class RecordViewComponent {
  @Input({ required: true }) view!: RecordView<any>;
  @Input() maxWidth: Length = 1300;
  /** The height of the popup; "auto" for a view without a grid. */
  @Input() height: Length = '80%';
  @ContentChild('body') readonly body?: TemplateRef<unknown>;
  @ContentChild('buttons') readonly buttons?: TemplateRef<unknown>;
  @ContentChild('more') readonly more?: TemplateRef<unknown>;
}
