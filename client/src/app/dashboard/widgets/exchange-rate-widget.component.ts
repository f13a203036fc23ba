/*
 * Fetches the rates whose keys are in the setting and shows them in a table, in the form that
 * readRates gives them. The keys are chosen in a tree whose nodes carry the ticks themselves:
 * showSettingDialog sets the ticks from the setting, the tree works on the same nodes, and chosen
 * reads them back into a list of keys. Without a configured service nothing is requested and the
 * body shows a message in place of the table.
 */
import { Component } from '@angular/core';
import { marketRates, rateTitles, type WidgetSettings } from '@common/dashboard';
import { environment } from '@core/environment';
import { LocalDigitsPipe, LocalNumberPipe } from '@core/localization/pipes';
import { StateComponent } from '@kit/layers/state.component';
import { TreeComponent } from '@kit/tree/tree.component';
import { map, of } from 'rxjs';
import { fromFetch } from 'rxjs/fetch';
import type { TickNode } from '../frame/ticks';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { type Rate, readRates } from './market-rates';

interface Settings extends WidgetSettings {
  /** The keys by which the service knows the rates. */
  items: string[];
}

/** Shows market rates from an outside service, which learns nothing of the user or the business. */
@Component({
  selector: 'app-exchange-rate-widget',
  imports: [LocalDigitsPipe, LocalNumberPipe, StateComponent, TreeComponent, WidgetFrameComponent],
  template: `
    <app-widget-frame heading="Exchange-Rate" [widget]="this">
      <ng-template #body>
        @if (site) {
          <a target="_blank" rel="noopener noreferrer" [href]="site.href">{{ site.host }}</a>
        }
        @if (service) {
          <!-- The service writes in Persian alone, and the heads go with it. -->
          <table lang="fa" dir="rtl">
            <tr>
              <th scope="col">عنوان</th>
              <th scope="col">قیمت</th>
              <th scope="col">تاریخ</th>
            </tr>
            @for (rate of rates; track $index) {
              <tr>
                <td>{{ rate.title | localDigits }}</td>
                <td class="price lg-num">{{ rate.price | localNumber }}</td>
                <td class="time">{{ rate.time | localDigits }}</td>
              </tr>
            }
          </table>
        } @else {
          <lg-state text="No-Rate-Service" />
        }
      </ng-template>
      <ng-template #settings>
        <lg-tree
          label="Exchange-Rate"
          parentIdExpr="pid"
          displayExpr="title"
          showCheckBoxes
          [height]="mobile ? null : 400"
          [items]="nodes"
        />
      </ng-template>
    </app-widget-frame>
  `,
  styles: `
    a {
      align-self: end;
      font-size: var(--lg-small);
    }
    table {
      border-collapse: collapse;
    }
    th,
    .time {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      text-align: start;
    }
    th,
    .price {
      font-weight: 600;
    }
    td {
      height: 36px;
      border-top: 1px solid var(--lg-line);
    }
    th {
      height: 30px;
    }
  `,
})
export class ExchangeRateWidgetComponent extends ReadingWidget<Settings, Rate[]> {
  protected readonly defaults = { items: [] };
  protected readonly service = environment.rateService;
  /**
   * The constructor of URL throws on text that isn't an absolute address, so the text is tested
   * first; with null the template leaves the link out.
   */
  protected readonly site = URL.canParse(environment.rateSite) ? new URL(environment.rateSite) : null;
  protected rates: Rate[] = [];

  /**
   * The tree as one flat list, in which pid names the parent's id and 0 marks the top. Headings
   * use their title as id and rates use their key, so no title may equal another title or a key,
   * or children would hang under the wrong node.
   */
  protected readonly nodes = marketRates.flatMap(({ title: top, groups }): TickNode<string>[] => [
    { id: top, pid: 0, title: top, expanded: true },
    ...groups.flatMap(({ title: group, rates }) => [
      { id: group, pid: top, title: group, expanded: true },
      ...Object.entries(rates).map(([id, title]) => ({ id, pid: group, title })),
    ]),
  ]);

  override showSettingDialog(): void {
    // Sets every node, ticked or not, so that ticks left over from an earlier opening don't stay
    // when they aren't in the setting.
    for (const node of this.nodes) node.selected = this.setting.items.includes(node.id);
    super.showSettingDialog();
  }

  /**
   * Headings can be ticked too, so only ids that rateTitles knows are kept. The keys come out in
   * the order of the tree, not in that of the ticking.
   */
  protected override chosen() {
    return { items: this.nodes.filter(({ id, selected }) => selected && rateTitles.has(id)).map(({ id }) => id) };
  }

  protected read() {
    // Still emits once, an empty list, so show runs as it does after a real answer.
    if (!this.service) return of([]);
    // Held in a constant, so the answer is read with the very keys that were asked for, even if
    // the setting is replaced meanwhile.
    const { items } = this.setting;
    return fromFetch(`${this.service}v1/widget/tmp?keys=${items.join(',')}`, {
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
      // Reading the body within the selector keeps it part of the request: unsubscribing then also
      // aborts a body that is still arriving.
      selector: (answer) => answer.text(),
    }).pipe(map((answer) => readRates(answer, items)));
  }

  protected show(rates: Rate[]): void {
    this.rates = rates;
  }
}
