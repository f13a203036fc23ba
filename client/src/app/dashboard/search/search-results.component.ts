/*
 * Draws the state of a RecordSearch that its parent owns and passes in: a hint before there is an
 * answer, a notice when nothing was found, else the number of hits and the current page of them.
 * It keeps no copy of the results, so a new answer appears as soon as the shared object changes
 * and the view is checked again. The one thing it writes back is the page index. Titles and texts
 * go through the highlighting component together with the words of the last answer, not with what
 * is being typed, so the marks fit the hits on the screen.
 */
import { Component, inject, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { LocalDatePipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { HighlightedComponent } from './highlighted.component';
import type { RecordSearch } from './record-search';

/** Shows what the search has found, a page at a time. */
@Component({
  selector: 'app-search-results',
  imports: [
    ButtonComponent,
    HighlightedComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    RouterLink,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <div role="status">
      @if (!search.answer) {
        <lg-state icon="search" text="Press-Enter-To-Search" />
      } @else if (!search.answer.count) {
        <lg-state text="Nothing-Found" />
      } @else {
        @let count = search.answer.count;
        @let listed = search.answer.list.length;
        <p>
          {{
            (count > listed ? 'Some-Results-Count' : 'All-Results-Count') | translate: (count | localNumber) : listed
          }}
        </p>
      }
    </div>
    @for (result of search.shown; track result.hit.id) {
      <article>
        <div class="text">
          <a
            class="title"
            [routerLink]="result.getLink(businessUser, financialYear)"
            [queryParams]="result.queryParams"
          >
            <app-highlighted [text]="result.hit.title" [words]="search.words" />
          </a>
          <div class="facts">
            <span class="lg-badge">{{ result.hit.objectTitle | localDigits }}</span>
            @if (result.dateTime) {
              <span>{{ result.dateTime | localDate }}</span>
            }
            <app-highlighted [text]="result.hit.text" [words]="search.words" />
          </div>
        </div>
        @if (result.showView) {
          <lg-button icon="eye" hint="View" tone="orange" (click)="result.view(itemsViewService)" />
        }
      </article>
    }
    <div class="pages">
      @for (page of search.pages; track page) {
        @let current = page === search.pageIndex;
        <lg-button
          [text]="page + 1 | localDigits"
          [look]="current ? 'outlined' : 'text'"
          [pressed]="current"
          (click)="gotoPage(page)"
        />
      }
    </div>
  `,
  styles: `
    :host {
      width: min(860px, 100%);
      margin-inline: auto;
      padding-inline: var(--lg-pad);
    }
    p {
      margin: var(--lg-gap) 0;
      color: var(--lg-ink-2);
    }
    article {
      display: flex;
      align-items: center;
      gap: var(--lg-gap);
      padding-block: 10px;
      border-top: 1px solid var(--lg-line);
    }
    .text {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .title {
      font-weight: 500;
      &:not([href]) {
        color: inherit;
        text-decoration: none;
      }
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0 12px;
      margin-top: 4px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .pages {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: 4px;
      padding-block: var(--lg-pad);
      lg-button {
        min-width: 44px;
      }
    }
  `,
})
export class SearchResultsComponent {
  /**
   * Shared with whoever runs the search. The line above the list compares count with the length of
   * the list: 99 hits with 11 listed gives the wording for some results, 11 with 11 the wording
   * for all.
   */
  @Input({ required: true }) search!: RecordSearch;
  /**
   * Together with the year it decides each link. Where getLink() gives null, the anchor has no
   * href, and the styles then show the title as plain text.
   */
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;

  /**
   * Handed to result.view() by the template, since a SearchResult is a plain object and cannot
   * inject the service itself.
   */
  protected readonly itemsViewService = inject(ItemsViewService);
  private readonly sessionService = inject(SessionService);

  protected gotoPage(page: number): void {
    // The index counts from 0 while the buttons show one more, so the button 2 sets 1 and the list
    // shows the hits 10 to 19. Nothing is asked of the server: all listed hits are already here,
    // and the getter cuts out another slice.
    this.search.pageIndex = page;
    // Changing the page is no navigation, so a reader at the foot of a long page would otherwise
    // stay there; the message goes out to those who listen on the session's channel.
    this.sessionService.getMessageBroadCast().next('Scroll-To-Start');
  }
}
