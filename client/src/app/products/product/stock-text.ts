import { translator } from '@common/localization/translator';
import { Utils } from '@core/utils';

/** A quantity in stock; what is short stands in brackets. */
export function stockText(quantity: number): string {
  const text = translator().formatNumber(Math.abs(quantity), Utils.getGridNumberFormat());
  return quantity < 0 ? `(${text})` : text;
}
