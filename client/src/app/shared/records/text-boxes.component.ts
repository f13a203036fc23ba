/*
 * Turns a record's field descriptions into a run of text boxes, each bound both ways to the
 * record's member of the same name. The list of boxes is worked out once, at initialisation, so a
 * later change of `fields` or `group` doesn't rebuild it. What is typed goes straight into the
 * `record` object that the parent handed in, and no output tells of it.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { type FieldOptions, type Fields, labelOf } from '@common/records/fields';
import { TextBoxComponent } from '@kit/editors/text-box.component';

/**
 * Shows boxes for those texts that a record's description puts into one group; they stand among the fields around them.
 */
@Component({
  selector: 'app-text-boxes',
  imports: [TextBoxComponent],
  template: `
    @for (box of boxes; track box.name) {
      <lg-text-box
        [class]="box.typed"
        [class.wide]="box.max >= 1000"
        [ltr]="!!box.typed"
        [mode]="box.typed === 'code' ? 'text' : (box.typed ?? 'text')"
        [label]="box.label"
        [maxLength]="box.max"
        [(value)]="record[box.name]"
      />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .wide {
      --span: 4;
    }
    :host-context(.app-mobile) :is(.email, .url) {
      --span: 2;
    }
  `,
})
export class TextBoxesComponent implements OnInit {
  @Input({ required: true }) record!: Record<string, any>;
  @Input({ required: true }) fields!: Fields;
  @Input({ required: true }) group!: string;

  protected boxes: { name: string; label: Message; max: number; typed: FieldOptions['typed'] }[] = [];

  ngOnInit(): void {
    this.boxes = Object.entries(this.fields).flatMap(([name, field]) => {
      const { box, typed } = field.options;
      // An empty array makes `flatMap` drop the field: with `group` 'a', fields whose `box` is
      // 'a', undefined and 'a' give two boxes, in the order of the keys.
      return box === this.group ? { name, label: labelOf(name, field), max: field.max!, typed } : [];
    });
  }
}
