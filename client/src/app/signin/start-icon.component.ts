/*
 * Puts the SVG markup it is given into a span that screen readers skip, sized by --lg-icon.
 */
import { Component, inject, Input } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';

/** Shows a drawing of kit/icons on pages that do without Material. */
@Component({
  selector: 'app-start-icon',
  template: `<span [innerHTML]="drawing" aria-hidden="true"></span>`,
  styles: `
    :host,
    span {
      display: inline-flex;
    }
    :host ::ng-deep svg {
      width: var(--lg-icon);
      height: var(--lg-icon);
      stroke-width: 1.7;
    }
  `,
})
export class StartIconComponent {
  protected drawing: SafeHtml = '';
  private readonly sanitizer = inject(DomSanitizer);

  @Input({ required: true }) set markup(markup: string) {
    // Angular's filter for innerHTML would drop svg elements, so the markup is wrapped to go in
    // unaltered.
    this.drawing = this.sanitizer.bypassSecurityTrustHtml(markup);
  }
}
