/*
 * Fills Angular Material's icon registry while the injector is being set up, before components ask
 * for an icon.
 */
import { type EnvironmentProviders, inject, provideEnvironmentInitializer } from '@angular/core';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import type * as drawings from './drawings';
import type * as startDrawings from './start-drawings';

export type IconName = keyof typeof drawings | keyof typeof startDrawings;
type Icons = Partial<Record<IconName, string>>;

/** Makes drawings known to `<mat-icon svgIcon="…">`. */
export function provideIcons(icons: Icons): EnvironmentProviders {
  return provideEnvironmentInitializer(() => {
    const registry = inject(MatIconRegistry);
    const sanitizer = inject(DomSanitizer);
    for (const [name, markup] of Object.entries(icons)) {
      // Angular's sanitizer would strip the SVG elements from plain markup. The bypass skips it,
      // so `icons` must hold only the application's own drawings.
      registry.addSvgIconLiteral(name, sanitizer.bypassSecurityTrustHtml(markup));
    }
  });
}
