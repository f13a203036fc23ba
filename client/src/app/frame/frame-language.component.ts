import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { LanguageSelectComponent } from '@core/localization/language-select.component';
import type { LanguageEntry } from '@core/localization/localization-manager';
import { UiHelperService } from '@core/ui-helper.service';
import { afterPaint } from '@kit/after-paint';
import { openAfresh } from './open-afresh';

/**
 * A select for the language of signed-in pages. Screens are written in the language in which they were built, so the
 * page is opened afresh, and the language changes only once the page has agreed to go.
 */
@Component({
  selector: 'app-frame-language',
  imports: [LanguageSelectComponent],
  template: `<app-language-select #select [changeUiLanguage]="false" (languageChanged)="change($event, select)" />`,
})
export class FrameLanguageComponent {
  private readonly router = inject(Router);
  private readonly uiHelperService = inject(UiHelperService);

  protected async change({ locale }: LanguageEntry, select: LanguageSelectComponent): Promise<void> {
    const { router, uiHelperService } = this;
    await openAfresh(router, router.url, () => uiHelperService.setLanguage(locale));
    select.selected = select.languages.find((entry) => entry.locale === uiHelperService.getLanguage())!;
    afterPaint(() => select.focus());
  }
}
