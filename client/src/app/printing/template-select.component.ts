/*
 * Offers the templates of a `TemplateChoice` in a select box. The picked id is written straight
 * into that shared object, where its owner reads it, so no output is needed.
 */
import { Component, Input } from '@angular/core';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { TemplateChoice } from './template-choice';

@Component({
  selector: 'app-template-select',
  imports: [SelectBoxComponent],
  template: `
    <lg-select-box
      label="Template"
      valueExpr="id"
      displayExpr="name"
      [items]="choice.reportFiles"
      [(value)]="choice.reportFileId"
    />
  `,
})
export class TemplateSelectComponent {
  @Input({ required: true }) choice!: TemplateChoice;
}
