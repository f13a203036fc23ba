/*
 * Shows a 404 notice with a link to the root address; it holds no state.
 */
import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { LiveTranslatePipe } from './live-translate.pipe';

/**
 * The face is hidden from screen readers, to which it would mean nothing. Its fixed left-to-right
 * direction keeps the bracket from being mirrored and moved in a right-to-left language.
 */
@Component({
  selector: 'app-page-not-found',
  imports: [CenterPagePanelComponent, LiveTranslatePipe, RouterLink],
  template: `
    <app-center-page-panel>
      <div class="start-form">
        <p class="face" dir="ltr" lang="en" aria-hidden="true">:(</p>
        <p class="code" dir="ltr" lang="en">404</p>
        <h1>{{ 'Page-Not-Found' | translate }}</h1>
        <a routerLink="/">{{ 'Home' | translate }}</a>
      </div>
    </app-center-page-panel>
  `,
  styles: `
    .start-form {
      text-align: center;
    }
    p {
      margin: 0;
    }
    .face {
      color: var(--lg-ink-2);
      font-size: 72px;
      line-height: 96px;
    }
    .code {
      color: var(--lg-red);
      font-size: var(--lg-figure);
      font-weight: 600;
    }
  `,
})
export class PageNotFoundComponent {}
