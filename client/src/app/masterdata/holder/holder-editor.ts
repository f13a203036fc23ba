import { Directive, Input } from '@angular/core';
import type { MoneyHolder } from '@core/models/money-holder';
import { EntityEditor } from '@shared/records/entity-editor';

/** The base of the editors of everything that holds money. */
@Directive()
export abstract class HolderEditor<T extends MoneyHolder> extends EntityEditor<T> {
  /** The currency with which a new record begins, unless it is the business's. */
  @Input() currency = '';

  protected get newHolder() {
    return { name: this.name, active: true, currency: this.currency || this.businessUser.business.currency };
  }
}
