import { Directive, inject, Input, TemplateRef } from '@angular/core';

/** A template that columns name: `<ng-template lgCell="amount" let-cell>{{ cell.data.amount }}</ng-template>`. */
@Directive({ selector: 'ng-template[lgCell]' })
export class CellTemplateDirective {
  @Input({ required: true }) lgCell = '';

  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
}
