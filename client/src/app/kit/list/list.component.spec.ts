/*
 * Drives the list through a host page with a three-row store, using real DOM events and reading
 * back what is drawn. The store records what it is asked for, so a test can tell a fresh load from
 * a change made in the list itself. Tests set it up through `show` and wait for the fixture to be
 * stable before they look.
 */
import { Component, provideZoneChangeDetection, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideKit } from '@kit/provide-kit';
import { dataSource } from '../data/data-source';
import { customStore } from '../data/stores';
import { ListComponent } from './list.component';

@Component({
  imports: [ListComponent],
  template: `
    <lg-list
      allowDelete
      selection="single"
      [dataSource]="source"
      [searchValue]="word"
      (selectionChange)="chosen = $event[0].id"
    >
      <ng-template let-item let-index="index">{{ index + 1 }} {{ item.name }}</ng-template>
    </lg-list>
  `,
})
class Page {
  asked: unknown[] = [];
  word = '';
  chosen = 0;
  readonly source = dataSource({
    pageSize: 3,
    store: customStore({
      load: async (options) => {
        this.asked.push(options);
        const found = ['Ann', 'Bob', 'Cid'].map((name, place) => ({ id: place + 1, name }));
        // A search drops Ann, so Bob moves up to place 0. The total exceeds the rows given, so a
        // deletion shows in both: two rows left, and 8 of 9.
        return { data: found.slice(options.searchValue ? 1 : 0), totalCount: 9 };
      },
    }),
  });
  readonly list = viewChild.required(ListComponent);
}

describe('lg-list', () => {
  async function show() {
    TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit()] });
    const fixture = TestBed.createComponent(Page);
    fixture.autoDetectChanges();
    await fixture.whenStable();
    // Queried anew at each call, since a search replaces the elements.
    const items = () => [...fixture.nativeElement.querySelectorAll('[role=option]')] as HTMLElement[];
    return { fixture, page: fixture.componentInstance, items };
  }

  it('takes a deleted item away by its key, without asking anybody', async () => {
    const { fixture, page, items } = await show();
    page.list().remove(2);
    await fixture.whenStable();
    expect(items().map((item) => item.textContent!.trim())).toEqual(['1 Ann', '2 Cid']);
    expect([page.asked.length, page.source.totalCount()]).toEqual([1, 8]);
  });

  it('selects what the arrow keys lead to, and searches what it is told', async () => {
    const { fixture, page, items } = await show();
    items()[0].click();
    // The arrow moves focus from place 0 to 1, and in single selection that alone picks Bob, whose
    // id is 2.
    items()[0].dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
    await fixture.whenStable();
    expect([page.chosen, items()[1].ariaSelected, page.list().focusedItem.name]).toEqual([2, 'true', 'Bob']);
    page.word = 'b';
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    expect(page.asked.at(-1)).toEqual({ skip: 0, take: 3, searchValue: 'b' });
  });

  it('goes on with the keyboard of an item that gives way to what a search finds, also on a phone', async () => {
    document.body.classList.add('app-mobile');
    const { fixture, page, items } = await show();
    items()[0].focus();
    page.word = 'b';
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    // Ann's element held the focus and is gone; the list hands it to the item now at the current
    // place.
    expect(document.activeElement).toBe(items()[0]);
    document.body.classList.remove('app-mobile');
  });

  it('brings out the commands of a swiped item, until a swipe over them or a tap elsewhere', async () => {
    const { fixture, page, items } = await show();
    const item = items()[1];
    // The browser's own method throws for a pointer id that no real pointer has.
    item.setPointerCapture = () => {};
    const swipe = async (place: Element, way: number) => {
      const send = (type: string, clientX: number) =>
        place.dispatchEvent(new PointerEvent(type, { clientX, pointerType: 'touch', bubbles: true }));
      send('pointerdown', 200);
      for (const type of ['pointermove', 'pointerup']) send(type, 200 + way);
      await fixture.whenStable();
      return item.querySelector('.commands button');
    };
    // One command is 80 pixels wide: 70 is past the 60 that bring it out, but short of sweeping
    // the item away.
    const command = await swipe(item, -70);
    expect(command!.textContent).toContain('Delete');
    // A move towards the end counts as distance 0, which puts the commands away.
    expect(await swipe(command!, 70)).toBeNull();
    expect(await swipe(item, -70)).not.toBeNull();
    expect(await swipe(items()[0], 0)).toBeNull();
    const again = (await swipe(item, -70)) as HTMLElement;
    // Clears the mark that the swipe left, which would otherwise swallow the click below.
    again.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    again.click();
    expect(page.list().focusedItem.name).toBe('Bob');
  });
});
