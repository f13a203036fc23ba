import { booleanAttribute, Component, ElementRef, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';
import type { IconName } from '@kit/icons/icon.component';

/** A button that lets the user pick files of the device; files dropped on it count as picked. */
@Component({
  selector: 'lg-file-input',
  imports: [ButtonComponent],
  template: `
    <lg-button
      [text]="text"
      [icon]="icon"
      [tone]="tone"
      [look]="look"
      [disabled]="disabled"
      [class.over]="over"
      (click)="input.click()"
      (dragover)="onDrag($event, true)"
      (dragleave)="onDrag($event, false)"
      (drop)="onDrop($event)"
    />
    <input
      #input
      type="file"
      hidden
      [accept]="accept"
      [multiple]="multiple"
      [disabled]="disabled"
      (change)="hand(input.files)"
    />
  `,
  styles: `
    .over {
      outline: 2px dashed var(--lg-accent);
      outline-offset: 2px;
    }
  `,
})
export class FileInputComponent {
  @Input() text: Message = '';
  @Input() icon: IconName | '' = 'upload';
  @Input() tone: ButtonTone = 'default';
  @Input() look: ButtonComponent['look'] = 'outlined';
  @Input({ transform: booleanAttribute }) disabled = false;
  /** The files that the device offers, such as "image/*". Whoever takes the files checks them again. */
  @Input() accept = '';
  @Input({ transform: booleanAttribute }) multiple = false;
  @Output() readonly picked = new EventEmitter<File[]>();

  @ViewChild('input') private readonly input!: ElementRef<HTMLInputElement>;
  protected over = false;

  protected hand(list: FileList | null | undefined) {
    const files = [...(list ?? [])];
    this.input.nativeElement.value = ''; // Else the same file could not be picked again after a failure.
    if (files.length) this.picked.emit(this.multiple ? files : files.slice(0, 1));
  }

  protected onDrag(event: DragEvent, over: boolean) {
    event.preventDefault(); // The browser would open the file instead.
    this.over = over && !this.disabled;
  }

  protected onDrop(event: DragEvent) {
    this.onDrag(event, false);
    if (!this.disabled) this.hand(event.dataTransfer?.files);
  }
}
