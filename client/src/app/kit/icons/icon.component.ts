import { ChangeDetectionStrategy, Component, ElementRef, inject, Input, ViewEncapsulation } from '@angular/core';
import type * as drawings from './drawings';
import type * as startDrawings from './start-drawings';

export type IconName = keyof typeof drawings | keyof typeof startDrawings;

const known: Partial<Record<string, string>> = {};

/** Makes drawings known to `<lg-icon name="…">`. */
export const addIcons = (icons: Partial<Record<IconName, string>>): void => void Object.assign(known, icons);

/** A drawing in the colour of the text. It is silent by itself, for a word mostly stands beside it. */
@Component({
  selector: 'lg-icon',
  template: '',
  styleUrl: './icon.component.scss',
  host: { role: 'img', 'aria-hidden': 'true', '[attr.data-icon]': 'name' },
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class IconComponent {
  private readonly host: HTMLElement = inject(ElementRef).nativeElement;
  private shown = '';

  @Input() set name(name: string) {
    this.shown = name;
    this.markup = known[name] ?? '';
  }
  get name(): string {
    return this.shown;
  }

  /** The drawing itself, where a page brings its own. */
  @Input() set markup(markup: string) {
    this.host.innerHTML = markup;
  }
}
