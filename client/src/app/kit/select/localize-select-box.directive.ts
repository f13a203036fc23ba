import { Directive, inject } from '@angular/core';
import { Editor } from '@kit/editors/editor';

/** For selects and radio groups whose items show message keys: they appear in the language of the screen. */
@Directive({ selector: '[appLocalizeSelectBox]' })
export class LocalizeSelectBoxDirective {
  constructor() {
    inject(Editor, { self: true }).translateItems = true;
  }
}
