import { Pipe, type PipeTransform } from '@angular/core';
import type { MadeText, NoLiteral } from '@common/localization/message';
import { translator } from '@common/localization/translator';

/**
 * `translate` for the signed-out pages. They have few texts, so these follow the language in place: a page that was
 * built again would lose what was typed, its step and its captcha.
 */
@Pipe({ name: 'translate', pure: false })
export class LiveTranslatePipe implements PipeTransform {
  transform(key: Message, ...args: unknown[]): MadeText;
  transform<T extends string>(text: NoLiteral<T>, ...args: unknown[]): MadeText;
  transform(key: string, ...args: unknown[]): string {
    return translator().translate(key, ...args);
  }
}
