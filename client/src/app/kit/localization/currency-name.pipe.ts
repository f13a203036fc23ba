import { Pipe, type PipeTransform } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { type MadeText, madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';

/** Names a currency as people say it. The first page does without this pipe and all that it brings. */
@Pipe({ name: 'currencyName' })
export class CurrencyNamePipe implements PipeTransform {
  transform(currency: string): MadeText {
    return madeText(currencyName(translator(), currency));
  }
}
