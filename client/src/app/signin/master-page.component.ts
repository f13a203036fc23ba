import { Component, inject } from '@angular/core';
import { LanguageSelectComponent } from '@core/localization/language-select.component';
import { PageUrl } from '@core/page-url';
import { UiHelperService } from '@core/ui-helper.service';
import { LiveTranslatePipe } from './live-translate.pipe';

/** The frame around a page that needs no business; below it stand the language and the product's own pages. */
@Component({
  selector: 'app-master-page',
  imports: [LanguageSelectComponent, LiveTranslatePipe],
  template: `
    <main><ng-content /></main>
    <footer>
      @for (language of [uiHelperService.getLanguage()]; track language) {
        <app-language-select />
      }
      @for (link of links; track link.title) {
        <a [href]="link.address" target="_blank" rel="noopener">{{ link.title | translate }}</a>
      }
      @if (demo) {
        <a [href]="pageUrl.Register">{{ 'Register' | translate }}</a>
      }
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      justify-content: center;
      min-height: 100dvh;
      background: var(--lg-page);
    }
    footer {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: 16px;
      padding: 0 var(--lg-pad) var(--lg-pad);
    }
    a {
      color: var(--lg-accent);
      text-decoration: none;
    }
  `,
})
export class MasterPageComponent {
  protected readonly pageUrl = PageUrl;
  protected readonly uiHelperService = inject(UiHelperService);
  protected readonly demo = this.uiHelperService.isDemoVersion();
  /**
   * The links to the product's pages. Those of which the installation gives no address are not shown; the demo build
   * offers registering instead.
   */
  protected readonly links = [
    { title: 'Ledgora', address: PageUrl.LedgoraSite },
    { title: 'Contact-Us', address: this.demo ? '' : PageUrl.LedgoraContactUs },
    { title: 'Help', address: this.demo ? '' : PageUrl.LedgoraHelp },
  ].filter(({ address }) => address);
}
