/*
 * Shows the list component with searched and paged loading, with a large array in memory, and with
 * no items. Deleting a contact records its id in `gone` and then removes it from the list, and the
 * load function leaves out the recorded ids. Held and edited items report through `said`.
 */
import { Component } from '@angular/core';
import '@common/localization/locale';
import { dataSource } from '@kit/data/data-source';
import { customStore } from '@kit/data/stores';
import { LocalDigitsPipe } from '@kit/localization/pipes';
import { ListComponent } from '@kit/list/list.component';

const names = ['شرکت ساختمانی سپیدار', 'فروشگاه ابزار مهر', 'رضا محمدی', 'پیمانکاری دیبا سازه', 'مریم کریمی'];
const contacts = (count: number) =>
  Array.from({ length: count }, (_, place) => ({
    id: place + 1,
    name: names[place % names.length],
    code: 1000 + place,
  }));

@Component({
  imports: [ListComponent, LocalDigitsPipe],
  template: `
    <section>
      <h2>From a server: swipe, hold, search</h2>
      <lg-list
        label="Contacts"
        selection="single"
        searchEnabled
        allowDelete
        [height]="400"
        [dataSource]="server"
        [menuItems]="[{ text: 'Edit', icon: 'edit', action: edit }]"
        (itemHold)="said = 'hold ' + $event.itemData.id"
        (itemDelete)="gone.push($event.itemData.id); list.remove($event.itemData.id)"
        #list
      >
        <ng-template let-contact let-index="index">
          <b>{{ contact.name }}</b>&ngsp;<small>{{ index + 1 | localDigits }}</small>
        </ng-template>
      </lg-list>
      <output>{{ said }}</output>
    </section>
    <section>
      <h2>20,000 of the page, several to choose</h2>
      <lg-list
        label="Products"
        selection="multiple"
        showSelectAll
        searchEnabled
        searchExpr="name"
        [height]="300"
        [dataSource]="many"
      >
        <ng-template let-contact>{{ contact.name }}</ng-template>
      </lg-list>
    </section>
    <section>
      <h2>Empty</h2>
      <lg-list [label]="$any('Empty')" [dataSource]="[]" />
    </section>
  `,
})
export default class ListPage {
  protected said = '';
  /**
   * The template adds an id here before it calls `list.remove`, so a load that follows already
   * leaves the contact out.
   */
  protected readonly gone: number[] = [];
  /**
   * An arrow function, so that `this` is still the page when the menu calls it. `void` discards
   * the assigned text, so nothing is returned.
   */
  protected readonly edit = ({ itemData }: { itemData: { id: number } }) => void (this.said = `edit ${itemData.id}`);
  protected readonly many = contacts(20_000);
  protected readonly server = dataSource({
    pageSize: 30,
    requireTotalCount: true,
    store: customStore({
      // Filters first and cuts the page afterwards, so `totalCount` counts the matches and not all
      // contacts. Searching for one full name finds 40 of 200: a page of 30, then one of 10. An
      // empty search keeps every contact that wasn't deleted.
      load: async ({ skip = 0, take = 30, searchValue = '' }) => {
        await new Promise((resolve) => setTimeout(resolve, 200));
        const found = contacts(200).filter(({ id, name }) => name.includes(searchValue) && !this.gone.includes(id));
        return { data: found.slice(skip, skip + take), totalCount: found.length };
      },
    }),
  });
}
