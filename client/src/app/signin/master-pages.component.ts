import { Component, inject, Input } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { LanguageSelectComponent } from '@core/localization/language-select.component';
import { TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { UiHelperService } from '@core/ui-helper.service';

/** Around the pages that need no business: the page, and below it the language and the product's own pages. */
@Component({
  selector: 'app-simple-master-page',
  imports: [LanguageSelectComponent, RouterOutlet, TranslatePipe],
  template: `
    @if (shown) {
      <main><router-outlet /></main>
    }
    <footer>
      <app-language-select (languageChanged)="drawAgain()" />
      @if (demo) {
        <button type="button" class="start-button main" (click)="registerClicked()">
          {{ 'Register' | translate }}
        </button>
      } @else {
        @for (link of links; track link.title) {
          <a [href]="link.address" target="_blank" rel="noopener">{{ link.title | translate }}</a>
        }
      }
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 100dvh;
      background: var(--lg-page);
    }
    main {
      display: flex;
      flex: 1;
      flex-direction: column;
    }
    footer {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: 16px;
      padding: 0 var(--lg-pad) var(--lg-pad);
    }
    .start-button {
      width: auto;
      margin: 0;
      padding: 0 var(--lg-pad);
    }
    a {
      color: var(--lg-accent);
      text-decoration: none;
    }
  `,
})
export class SimpleMasterPageComponent {
  @Input() demo = false;
  protected shown = true;
  protected readonly links = [
    { title: 'Ledgora', address: PageUrl.LedgoraSite },
    { title: 'Contact-Us', address: PageUrl.LedgoraContactUs },
    { title: 'Help', address: PageUrl.LedgoraHelp },
  ].filter(({ address }) => address);
  private readonly router = inject(Router);

  /** Pages keep the texts they were built with, so the page is built again in the new language. */
  protected drawAgain(): void {
    this.shown = false;
    setTimeout(() => (this.shown = true));
  }

  protected registerClicked(): void {
    void this.router.navigateByUrl(PageUrl.Register);
  }
}

/** The frame of signing in and registering; the demo build offers registering in place of the links. */
@Component({
  selector: 'app-default-master-page',
  imports: [SimpleMasterPageComponent],
  template: `<app-simple-master-page [demo]="demo" />`,
})
export class DefaultMasterPageComponent {
  protected readonly demo = inject(UiHelperService).isDemoVersion();
}
