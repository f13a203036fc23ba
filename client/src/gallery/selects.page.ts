/*
 * Shows select boxes, tag boxes, an autocomplete and a drop-down box over small lists and 320
 * generated contacts. Their values are bound both ways to fields, which the page prints below
 * them. The three contact boxes share the field `contact`, so a choice in one shows in the others,
 * although one takes a plain array, one an array store and one a delayed load. Some boxes hold
 * whole records and others just ids, depending on `valueExpr`.
 */
import { Component } from '@angular/core';
import { dataSource } from '@kit/data/data-source';
import { arrayStore, customStore } from '@kit/data/stores';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import { DropDownBoxComponent } from '@kit/select/drop-down-box.component';
import { TagBoxComponent } from '@kit/select/tag-box.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';

const names = [
  'پیمانکاری دیبا سازه',
  'شرکت ساختمانی سپیدار',
  'تعاونی مصالح البرز',
  'فروشگاه صنعتی امید',
  'تأسیسات گرماگستر',
];
/**
 * The index makes the records distinct while the five names repeat. Index 0 has code 1001, a bare
 * name and balance 0; index 1 has the balance 919,000, as 7919 % 1000 is 919. From index 5 on, the
 * index is added to the name, and `trim` removes the space left behind where there is none.
 */
const contacts = Array.from({ length: 320 }, (_, index) => ({
  id: index + 1,
  code: String(1001 + index),
  name: `${names[index % names.length]} ${index < names.length ? '' : index}`.trim(),
  balance: (index * 7919) % 1000 ? `${(index * 7919) % 1000},000` : '0',
}));

/**
 * The drop-down box has no list of its own, so the button inside it hands over a contact by
 * calling `pick` through the `#tree` reference. The optional chaining in the outputs is needed
 * because `contact` and `category` may be null.
 */
@Component({
  imports: [AutocompleteComponent, DropDownBoxComponent, SelectBoxComponent, TagBoxComponent],
  template: `
    <section>
      <h2>Select box</h2>
      <div class="fields">
        <lg-select-box label="Currency" required [items]="currencies" [(value)]="currency" />
        <lg-select-box label="Type" [items]="types" valueExpr="id" displayExpr="text" [(value)]="type" />
        <lg-select-box
          label="Contact"
          [items]="contacts"
          displayExpr="name"
          searchEnabled
          showClearButton
          [(value)]="contact"
        />
        <lg-select-box label="Currency" readOnly [items]="currencies" value="IRR" />
        <lg-select-box label="Currency" disabled [items]="currencies" value="IRR" />
        <lg-select-box label="Currency" placeholder="Select" [items]="currencies" [value]="null" />
      </div>
      <output>{{ currency }} · {{ type }} · {{ contact?.code }}</output>
    </section>
    <section>
      <h2>Records</h2>
      <ng-template #row let-contact>
        <div class="line">
          <b>{{ contact.name }}</b><span>{{ contact.balance }}</span>
        </div>
        <small>{{ contact.code }}</small>
      </ng-template>
      <div class="fields">
        <lg-select-box
          label="Customer"
          displayExpr="name"
          searchEnabled
          showClearButton
          dropDownWidth="300"
          [items]="onDevice"
          [searchExpr]="['name', 'code']"
          [itemTemplate]="row"
          [buttons]="[add]"
          [(value)]="contact"
        />
        <lg-select-box
          label="Customer"
          displayExpr="name"
          searchEnabled
          [items]="onServer"
          [searchExpr]="['name', 'code']"
          [itemTemplate]="row"
          [(value)]="contact"
        />
      </div>
    </section>
    <section>
      <h2>Tag box</h2>
      <div class="fields">
        <lg-tag-box label="Currency" required [items]="currencies" [(value)]="several" />
        <lg-tag-box
          label="Contact"
          valueExpr="id"
          displayExpr="name"
          searchEnabled
          showClearButton
          [items]="contacts"
          [(value)]="ids"
        />
        <lg-tag-box label="Currency" readOnly [items]="currencies" [value]="several" />
        <lg-tag-box label="Currency" disabled [items]="currencies" [value]="several" />
      </div>
      <output>{{ several }} · {{ ids }}</output>
    </section>
    <section>
      <h2>Suggestions and other content</h2>
      <div class="fields">
        <lg-autocomplete label="Name" displayExpr="name" [items]="contacts" [(value)]="name" />
        <lg-drop-down-box
          #tree
          label="Category"
          displayExpr="name"
          showClearButton
          placeholder="Select"
          [(value)]="category"
        >
          <ng-template>
            <button type="button" (click)="tree.pick(contacts[0])">{{ contacts[0].name }}</button>
          </ng-template>
        </lg-drop-down-box>
      </div>
      <output>{{ name }} · {{ category?.id }}</output>
    </section>
  `,
  styles: `
    .fields {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(190px, 1fr));
      gap: 6px 12px;
    }
    .line {
      display: flex;
      justify-content: space-between;
      gap: 8px;
    }
    b {
      font-weight: 500;
    }
    small {
      color: var(--lg-ink-3);
    }
  `,
})
export default class SelectsPage {
  protected readonly currencies = ['IRR', 'USD', 'EUR'];
  protected currency = 'IRR';
  protected name = '';
  protected category: (typeof contacts)[0] | null = null;
  /**
   * Three tag boxes show this one value, so a change in the first also appears in the read-only
   * and the disabled one.
   */
  protected several = ['USD', 'EUR'];
  /**
   * Holds ids and not records, since its tag box sets `valueExpr="id"`. They needn't be in the
   * order of the list.
   */
  protected ids = [3, 1];
  protected readonly types = [
    { id: 0, text: 'نقدی' },
    { id: 1, text: 'اعتباری' },
  ];
  /**
   * Here 0 is the id of the first type and thus a real choice, so it must not be treated as an
   * empty value.
   */
  protected type = 0;
  protected readonly contacts = contacts;
  /**
   * Without a `valueExpr` the value is the record itself, so the start value is taken from the
   * same array that the boxes offer. Null stands for no choice.
   */
  protected contact: (typeof contacts)[0] | null = contacts[1];
  /**
   * `as const` keeps the icon and tone as exact literals instead of widening them to string. The
   * click does nothing, as the button is there to be seen.
   */
  protected readonly add = { icon: 'plus', hint: 'New', tone: 'success', click: () => {} } as const;
  /**
   * Has the same contacts and page size as `onServer`, so the two boxes differ in where the
   * searching is done.
   */
  protected readonly onDevice = dataSource({ store: arrayStore(contacts), pageSize: 30 });
  protected readonly onServer = dataSource({
    store: customStore<(typeof contacts)[0]>({
      // Waits 400 ms, then searches name and code as one text, so either may contain the term:
      // 1006 finds the record at index 5. The default empty term matches all 320 records, which
      // makes ten pages of 30 and a last one of 20. `totalCount` is taken before the page is cut,
      // so it tells how many matches there are in all.
      load: async ({ skip = 0, take = 30, searchValue = '' }) => {
        await new Promise((done) => setTimeout(done, 400));
        const found = contacts.filter(({ name, code }) => (name + code).includes(searchValue));
        return { data: found.slice(skip, skip + take), totalCount: found.length };
      },
    }),
    pageSize: 30,
  });
}
