import { Directive, inject, Input } from '@angular/core';
import { Tooltips } from './tooltips';

/** Shows a short text beside its element while the pointer rests on it or the keyboard focus is in it. */
@Directive({ selector: '[lgTooltip]', host: { '[attr.data-tooltip]': 'lgTooltip || null' } })
export class TooltipDirective {
  @Input() lgTooltip: string | null = '';

  constructor() {
    inject(Tooltips);
  }
}
