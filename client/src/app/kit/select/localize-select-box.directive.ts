import { Directive, inject } from '@angular/core';
import { Editor } from '@kit/editors/editor';

/** Translates the items of selects and radio groups that are message keys. */
@Directive({ selector: '[appLocalizeSelectBox]' })
export class LocalizeSelectBoxDirective {
  constructor() {
    inject(Editor, { self: true }).translateItems = true;
  }
}
