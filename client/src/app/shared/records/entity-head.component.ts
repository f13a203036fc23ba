/*
 * Binds its controls straight to the record that the editor holds, so a change is in that record
 * at once and nothing here saves it. The record is read from the editor at each check, so the
 * controls follow when the editor puts another in its place. Which controls appear depends on the
 * fields that the record has.
 */
import { Component, Input, numberAttribute } from '@angular/core';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { CodeTextBoxComponent } from '../code-text-box.component';
import { PictureBoxComponent } from '../pictures/picture-box.component';
import type { EntityEditor } from './entity-editor';

/**
 * For the optional fields `undefined` means that this kind of record lacks them, and their control
 * is left out. An empty text or `false` still shows it, so a new record must set them.
 */
interface HeadRecord {
  id: number;
  active: boolean;
  code?: string;
  isDefault?: boolean;
  /**
   * Empty shows the picture box without its delete button. After a choice it holds the new JPEG's
   * data address, but the image drawn is still `picture`, which the host must update.
   */
  imageKey?: string;
}

/** What stands above the fields of all master data: the picture and the code, whether it is in use and the default. */
@Component({
  selector: 'app-entity-head',
  imports: [CheckBoxComponent, CodeTextBoxComponent, PictureBoxComponent, SwitchComponent],
  template: `
    @let record = editor.record;
    @if (record.imageKey === undefined) {
      <img alt="" [src]="picture" />
    } @else {
      <app-picture-box
        id="image"
        [size]="500"
        [picture]="picture"
        [standIn]="!record.imageKey"
        (pictureChange)="record.imageKey = $event"
      />
    }
    @if (record.code !== undefined) {
      <app-code-text-box
        id="code"
        title="Accounting-Code"
        [maxLength]="codeLength"
        [initialValue]="editor.initialNumber"
        [(automatic)]="editor.automaticCode"
        [(value)]="record.code"
      />
    }
    <lg-check-box label="Active" [(value)]="record.active" />
    @if (record.isDefault !== undefined) {
      <lg-switch id="default" label="Default" [(value)]="record.isDefault" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--lg-gap) var(--lg-pad);
      align-items: end;
      max-width: 960px;
    }
    img {
      width: 52px;
      height: 52px;
      border-radius: var(--lg-radius);
      object-fit: contain;
    }
    app-picture-box {
      --picture-size: 52px;
      flex-direction: row;
      align-items: end;
    }
    app-code-text-box {
      width: 260px;
    }
    lg-check-box,
    lg-switch {
      display: grid;
      align-items: center;
      min-height: var(--lg-control);
    }
  `,
})
export class EntityHeadComponent<T extends HeadRecord> {
  /**
   * The whole editor, since the code box also needs its `initialNumber` and writes its
   * `automaticCode`.
   */
  @Input({ required: true }) editor!: EntityEditor<T>;
  /** The address of the picture. A record that has none of its own shows that of its kind. */
  @Input({ required: true }) picture!: string;
  @Input({ transform: numberAttribute }) codeLength = 4;
}
