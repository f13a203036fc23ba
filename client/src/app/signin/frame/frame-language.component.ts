import { Component, inject } from '@angular/core';
import { GuardsCheckEnd, Router } from '@angular/router';
import { LanguageSelectComponent } from '@core/localization/language-select.component';
import type { LanguageEntry } from '@core/localization/localization-manager';
import { PageUrl } from '@core/page-url';
import { UiHelperService } from '@core/ui-helper.service';

/**
 * The language of signed-in pages. Screens are written in the language in which they were built, so the page is opened
 * afresh, and the language changes only once the page has agreed to go.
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
    const agreed = router.events.subscribe((event) => {
      if (!(event instanceof GuardsCheckEnd && event.shouldActivate)) return;
      agreed.unsubscribe();
      uiHelperService.setLanguage(locale);
    });
    await router.navigate([PageUrl.Refresh], { queryParams: { ret: router.url } }).finally(() => agreed.unsubscribe());
    select.selected = select.languages.find((entry) => entry.locale === uiHelperService.getLanguage())!;
  }
}
