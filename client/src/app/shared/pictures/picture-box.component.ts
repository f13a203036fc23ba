import { booleanAttribute, Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { environment } from '@core/environment';
import { readAsUrl } from '@core/read-file';
import { afterSaves } from '@core/saving';
import { shell } from '@core/shell-bridge';
import { lookAgain } from '@core/typed-work';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FileInputComponent } from '@kit/editors/file-input.component';
import { IconComponent } from '@kit/icons/icon.component';
import { notifyError } from '@kit/layers/notify';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { from } from 'rxjs';
import { ImageThumbnailHelper, type ThumbnailMode } from './image-thumbnail-helper';

/**
 * A record's picture with the ways to change it. It hands over a JPEG of the size that records of this kind keep, as a
 * data address, or an empty text once the picture is taken away.
 */
@Component({
  selector: 'app-picture-box',
  host: { '[attr.title]': 'null' },
  imports: [ButtonComponent, FileInputComponent, IconComponent, TranslatePipe],
  template: `
    @if (picture && picture !== missing) {
      <img
        (error)="missing = picture"
        [src]="picture"
        [alt]="title | translate"
        [style.object-fit]="mode === 'zoom' ? 'cover' : 'contain'"
      />
    } @else {
      <span><lg-icon name="picture" /></span>
    }
    @if (!readOnly && !group?.readOnly) {
      <div>
        <lg-file-input
          icon="picture"
          look="text"
          accept="image/jpeg,image/gif,image/bmp,image/png"
          [text]="selectText"
          [disabled]="disabled || working"
          (picked)="fileSelected($event[0])"
        />
        @if (phoneShell) {
          <lg-button text="Camera" tone="default" [disabled]="disabled || working" (click)="captureImage()" />
        }
        @if (picture && picture !== missing && !standIn) {
          <lg-button icon="trash" hint="Delete" [disabled]="disabled || working" (click)="pictureChange.emit('')" />
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 4px;
    }
    img,
    span {
      box-sizing: border-box;
      width: var(--picture-size, 120px);
      height: var(--picture-size, 120px);
      border: 1px solid var(--lg-line);
      border-radius: var(--picture-radius, var(--lg-radius-2));
      background: var(--lg-surface);
    }
    span {
      display: grid;
      place-items: center;
      background: var(--lg-sunken);
      color: var(--lg-ink-3);
    }
    div {
      display: flex;
    }
  `,
})
export class PictureBoxComponent {
  /** The address of the picture that is shown: the record's own, or that of its kind while it has none. */
  @Input({ required: true }) picture = '';
  /** Whether that is the picture of the kind: there is none to delete. */
  @Input({ transform: booleanAttribute }) standIn = false;
  @Output() readonly pictureChange = new EventEmitter<string>();
  /** The name of the picture for screen readers: whose it is. */
  @Input() title: Message = 'Image';
  @Input() selectText: Message = 'Select';
  /** The width and height of the picture that is handed over. */
  @Input() size = 200;
  /** The way in which a file is fitted in; a picture of the camera always fills the square. */
  @Input() mode: ThumbnailMode = 'zoom';
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  protected readonly group = inject(ValidationGroupDirective, { optional: true });

  /** An address at which there is no picture: for it the box stays empty. */
  protected missing = '';
  protected working = false;
  protected readonly phoneShell = environment.phoneShell;

  protected fileSelected(file: File): void {
    this.take(readAsUrl(file), this.mode);
  }

  protected async captureImage(): Promise<void> {
    const picture = await shell()
      .takePicture()
      .catch(() => null);
    if (picture) this.take(Promise.resolve(picture), 'zoom');
    else notifyError('Unable-To-Take-Picture');
  }

  /** Makes the picture small, which can take seconds. A save that is asked for meanwhile waits for it. */
  private take(dataUrl: Promise<string>, mode: ThumbnailMode): void {
    const makeSmall = async () => {
      const thumbnail = await ImageThumbnailHelper.getThumbnail(await dataUrl, this.size, this.size, mode);
      this.working = false;
      if (!thumbnail) notifyError('Unusable-Picture');
      this.pictureChange.emit(thumbnail?.url ?? '');
      lookAgain();
    };
    this.working = true;
    afterSaves(() => from(makeSmall()), { leadsOn: false });
  }
}
