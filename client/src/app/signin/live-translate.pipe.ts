import { Pipe, type PipeTransform } from '@angular/core';
import { type KeyOrText, translator } from '@common/localization/translator';

/**
 * `translate` for the signed-out pages. They have few texts, so these follow the language in place: a page that was
 * built again would lose what was typed, its step and its captcha.
 */
@Pipe({ name: 'translate', pure: false })
export class LiveTranslatePipe implements PipeTransform {
  transform<T extends string>(key: KeyOrText<T>, ...args: unknown[]): string {
    return translator().translate(key, ...args);
  }
}
