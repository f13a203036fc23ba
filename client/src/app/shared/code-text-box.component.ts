import {
  booleanAttribute,
  Component,
  EventEmitter,
  Input,
  numberAttribute,
  type OnChanges,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ValidationRule } from '@kit/types';

/** A box for a record's code: the server gives it, or the user after a switch to "Manual". */
@Component({
  selector: 'app-code-text-box',
  host: { '[attr.title]': 'null' },
  imports: [SwitchComponent, TextBoxComponent],
  template: `
    <lg-text-box
      ltr
      live
      mode="tel"
      [label]="title"
      [required]="!automatic && !readOnly"
      [rules]="isNumeric && !automatic ? numericRule : []"
      [numeric]="isNumeric"
      [maxLength]="maxLength"
      [readOnly]="automatic || readOnly"
      [value]="tempValue"
      (valueChange)="typed($event)"
    />
    @if (!readOnly) {
      <lg-switch
        title="Automatic"
        onText="Automatic"
        offText="Manual"
        [value]="automatic"
        (valueChange)="switched($event)"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--lg-gap);
      align-items: end;
    }
    lg-text-box {
      flex: 1;
      min-width: 0;
    }
    lg-switch {
      display: grid;
      align-items: center;
      min-width: 70px;
      height: var(--lg-control);
    }
  `,
})
export class CodeTextBoxComponent implements OnChanges {
  /** The name of the field, above the box and in messages. */
  @Input() title: Message = '';
  @Input() automatic = true;
  @Input({ transform: booleanAttribute }) isNumeric = false;
  @Input({ transform: numberAttribute }) maxLength = 4;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() value: string | number | null = null;
  /** The value that comes back when the user returns to "Automatic". */
  @Input() initialValue: string | number | null = null;
  @Output() readonly valueChange = new EventEmitter<string | number>();
  @Output() readonly automaticChange = new EventEmitter<boolean>();

  @ViewChild(TextBoxComponent) private readonly box!: TextBoxComponent;
  protected tempValue = '';
  protected readonly numericRule: ValidationRule[] = [{ type: 'numeric' }];

  ngOnChanges(changes: SimpleChanges): void {
    if (changes['value']) this.tempValue = this.shown(this.value);
  }

  protected typed(text: string): void {
    this.tempValue = text;
    this.valueChange.emit(this.isNumeric ? Number(text) : text);
  }

  protected switched(automatic: boolean): void {
    this.automatic = automatic;
    if (automatic) {
      this.tempValue = this.shown(this.initialValue);
      this.valueChange.emit(this.initialValue ?? '');
    } else this.box.focus();
    this.automaticChange.emit(automatic);
  }

  /** The text of a value. A number that is not yet there stands as 0 in its record, and shows as none. */
  private shown(value: string | number | null): string {
    return this.isNumeric && !Number(value) ? '' : String(value ?? '');
  }
}
