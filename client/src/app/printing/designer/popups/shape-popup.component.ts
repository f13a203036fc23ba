/*
 * Edits what a text, barcode or image shape shows. Text and barcode settings are changed in a copy
 * and written back into the shape on OK, while for an image only the picked file is kept until
 * then. `apply` closes the popup first and then finishes the work, which for a picture means
 * reading, checking and perhaps redrawing it. A step is added to the history only if the shape has
 * really been given something.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { imageForm, templateBounds } from '@common/print/read-template';
import { type BarcodeShape, cloneShape, type ImageShape, symbologies, type TextShape } from '@common/print/template';
import type { FieldTreeNode } from '@common/print/template-kinds';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { readAsUrl } from '@core/read-file';
import { FileInputComponent } from '@kit/editors/file-input.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { notifyError } from '@kit/layers/notify';
import { DropDownBoxComponent } from '@kit/select/drop-down-box.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { TreeComponent } from '@kit/tree/tree.component';
import type { BehaviourHandler } from '../canvas/behaviour-handler';
import { DesignerPopupComponent } from './designer-popup.component';

export type SettableShape = TextShape | ImageShape | BarcodeShape;

/** The size in pixels to which a larger picture is reduced: a page's width at 200 dots to the inch. */
const largestPicture = 1600;

/** The popup for the content of a shape: its text, picture or barcode. */
@Component({
  selector: 'app-shape-popup',
  imports: [
    DesignerPopupComponent,
    DropDownBoxComponent,
    FileInputComponent,
    LocalDigitsPipe,
    SelectBoxComponent,
    TextAreaComponent,
    TreeComponent,
  ],
  template: `
    <app-designer-popup [width]="shape.type === 'image' ? 400 : 300" (ok)="apply()" (close)="close.emit()">
      @if (edited.type === 'text') {
        <lg-text-area title="Text" [height]="150" [maxLength]="longestText" [(value)]="edited.text" />
      } @else if (edited.type === 'barcode') {
        <lg-select-box label="Barcode-Symbology" [items]="symbologies" [(value)]="edited.symbology" />
        <lg-drop-down-box #box label="Connect-To-Field" placeholder="Select" [value]="edited.tooltip">
          <ng-template>
            <lg-tree
              label="Fields"
              displayExpr="title"
              [height]="260"
              [items]="nodes"
              (itemClick)="treeNodeClick($event.itemData, box)"
            />
          </ng-template>
        </lg-drop-down-box>
      } @else {
        <lg-file-input
          accept="image/*"
          [text]="file ? (file.name | localDigits) : 'Select-File'"
          (picked)="file = $event[0]"
        />
      }
    </app-designer-popup>
  `,
})
export class ShapePopupComponent implements OnInit {
  @Input({ required: true }) canvas!: BehaviourHandler;
  /**
   * The shape itself and not a copy: `apply` assigns into this object, so that others who hold it
   * see the change.
   */
  @Input({ required: true }) shape!: SettableShape;
  @Output() readonly close = new EventEmitter<void>();

  /**
   * For an image it only tells the template which fields to show; `apply` doesn't write it back.
   */
  protected edited!: SettableShape;
  protected nodes: FieldTreeNode[] = [];
  /**
   * Null until a file is picked; OK then closes the popup and changes nothing.
   */
  protected file: File | null = null;
  protected readonly symbologies = symbologies;
  protected readonly longestText = templateBounds.text;

  ngOnInit(): void {
    this.edited = cloneShape(this.shape);
    // The nodes are copied, for a tree writes into them which are open.
    this.nodes = this.canvas.treeNodes.map((node) => ({ ...node, expanded: false }));
  }

  protected treeNodeClick({ field, fullPath }: FieldTreeNode, box: DropDownBoxComponent): void {
    // A node without a field can't be connected to, so a click on it leaves the choice as it is.
    if (!field) return;
    // The two are set together, since the box shows the path from `tooltip` while `dataField`
    // holds the field itself.
    Object.assign(this.edited, { dataField: field, tooltip: fullPath });
    box.pick(fullPath);
  }

  protected async apply(): Promise<void> {
    // Taken before the first `await`, so that the work goes on with the same shape and file even
    // if the inputs change after closing.
    const { canvas, shape, file } = this;
    this.close.emit();
    if (shape.type !== 'image') Object.assign(shape, this.edited);
    else if (!file) return;
    else {
      // Null stands for a file that can't be decoded, and also for a picture that doesn't fit even
      // when redrawn. In both cases the shape keeps its former picture.
      const image = await readPicture(file);
      if (!image) return notifyError('Not-A-Picture');
      Object.assign(shape, { image, empty: false });
    }
    // Reached only after a change: the returns above skip it, so no empty step gets into the
    // history.
    canvas.history.add();
  }
}

/** Reads a picture as a data address; one that the server can't print as it is, or a large one, is drawn anew. */
async function readPicture(file: File): Promise<string | null> {
  const url = await readAsUrl(file);
  // Setting `src` only starts the loading. The size can be relied on once `decode()` has resolved;
  // a file that is no picture rejects there, which is turned into false.
  const picture = Object.assign(new Image(), { src: url });
  if (
    !(await picture.decode().then(
      () => picture.width > 0,
      () => false,
    ))
  )
    return null;
  // Measures the data address and not the file: base64 makes 4 characters of 3 bytes, so a file of
  // 300,000 bytes takes about 400,000.
  const fits = (address: string) => address.length < templateBounds.image / 3 && imageForm.test(address);
  // The dots are checked besides the length, because a well compressed picture may be short and
  // still very large once unpacked.
  if (fits(url) && picture.width * picture.height <= templateBounds.dots) return url;
  // Never above 1, so small pictures aren't enlarged: 3200 by 1000 gives 0.5 and becomes 1600 by
  // 500, while 800 by 600 stays as it is.
  const scale = Math.min(1, largestPicture / Math.max(picture.width, picture.height));
  // Rounded up so that a thin side doesn't vanish: 4000 by 1 is scaled by 0.4 to 1600 by 1, where
  // rounding down would give a height of 0.
  const [width, height] = [picture.width, picture.height].map((length) => Math.ceil(length * scale));
  // The size has to be set before drawing, for setting it clears a canvas.
  const drawn = Object.assign(document.createElement('canvas'), { width, height });
  drawn.getContext('2d')!.drawImage(picture, 0, 0, width, height);
  // Both forms keep what is transparent; a photo fits only with some loss.
  return [drawn.toDataURL('image/png'), drawn.toDataURL('image/webp', 0.8)].find(fits) ?? null;
}
