import { Pipe, type PipeTransform } from '@angular/core';

const references: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  ' ': '&nbsp;',
};

/** Escapes people's texts for markup that we write: chart tooltips, texts with marked words. */
@Pipe({ name: 'htmlEscape' })
export class HtmlEscapePipe implements PipeTransform {
  static fix(text: string): string {
    return text.replace(/[&<>"' `!@$%()=+{}[\]\\/]/g, (sign) => references[sign] ?? `&#${sign.charCodeAt(0)};`);
  }

  /** The same for a sentence: its lines break at the blanks of a long name. */
  static inSentence(text: string): string {
    return HtmlEscapePipe.fix(text).replaceAll('&nbsp;', ' ');
  }

  transform(value: unknown): string {
    return value === null || value === undefined ? '' : HtmlEscapePipe.inSentence(String(value));
  }
}
