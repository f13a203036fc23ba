import { Pipe, type PipeTransform } from '@angular/core';
import { keepGroups } from '@common/localization/grouped-figures';
import { type MadeText, madeText, type NoLiteral } from '@common/localization/message';
import { type NumberFormat, translator } from '@common/localization/translator';

/*
 * The pipes are pure, since lists show thousands of cells: a cell is formatted once for each value. After a change of
 * language a screen shows the new one when it is built again. A missing value shows nothing.
 */

@Pipe({ name: 'translate' })
export class TranslatePipe implements PipeTransform {
  transform(key: Message | null | undefined, ...args: unknown[]): MadeText;
  transform<T extends string>(text: NoLiteral<T> | null | undefined, ...args: unknown[]): MadeText;
  transform(key: string | null | undefined, ...args: unknown[]): string {
    return translator().translate(key, ...args);
  }
}

/**
 * Writes local digits into a text. Templates also use it for a name that somebody gave, where a message key could
 * stand.
 */
@Pipe({ name: 'localDigits' })
export class LocalDigitsPipe implements PipeTransform {
  transform(value: string | number | null | undefined): MadeText {
    return madeText(keepGroups(translator().convertDigits(String(value ?? ''))));
  }
}

@Pipe({ name: 'localNumber' })
export class LocalNumberPipe implements PipeTransform {
  transform(value: number | null | undefined, format?: NumberFormat | null): MadeText {
    return madeText(translator().formatNumber(value, format));
  }
}

@Pipe({ name: 'localCurrency' })
export class LocalCurrencyPipe implements PipeTransform {
  transform(value: number | null | undefined, options?: { currency?: string; precision?: number } | null): MadeText {
    return madeText(translator().formatCurrency(value, options));
  }
}

@Pipe({ name: 'localDate' })
export class LocalDatePipe implements PipeTransform {
  transform(value: Date | null | undefined, format?: string | null): MadeText {
    return madeText(translator().formatDate(value, format));
  }
}
