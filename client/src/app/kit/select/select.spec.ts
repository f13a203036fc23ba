/*
 * Drives the select, drop-down and tag boxes as a user would, through DOM events on one host
 * component, and checks what the page shows and what value comes back to the host. `show` builds
 * the host with a test's settings, `type` and `press` send events, and `settle` lets searches and
 * drawing finish. Where a check follows an event without `settle`, the test asserts that the
 * effect is immediate, so adding one there would weaken it. The current fixture is shared by the
 * helpers, and tests that call `show` repeatedly tear it down between rounds.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import type { LoadOptions } from '@common/filter';
import { isolated } from '@common/localization/grouped-figures';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { start } from '@common/texts/start';
import { dataSource } from '@kit/data/data-source';
import { arrayStore, customStore } from '@kit/data/stores';
import { enteredEvent } from '@kit/editors/entered';
import { FieldComponent } from '@kit/editors/field.component';
import * as drawings from '@kit/icons/drawings';
import { addIcons } from '@kit/icons/icon.component';
import { Layers } from '@kit/layers/layers';
import type { DataSource } from '@kit/types';
import { NgSelectComponent } from '@ng-select/ng-select';
import { DropDownBoxComponent } from './drop-down-box.component';
import { LocalizeSelectBoxDirective } from './localize-select-box.directive';
import { SelectBoxComponent } from './select-box.component';
import { TagBoxComponent } from './tag-box.component';

interface Contact {
  id: number;
  name: string;
}
/**
 * The rows are chosen for their edge cases: an id of 0 is falsy, and the Latin 12 is shown as ۱۲.
 * For «رضا», the second row has it as its first whole word and gets distance 1, while the first
 * row merely has a word beginning with it and gets at least 1000.
 */
const contacts: Contact[] = [
  { id: 0, name: 'علی رضایی' },
  { id: 1, name: 'رضا علوی 12' },
  { id: 2, name: 'مریم' },
];

/**
 * The tree, Currency and Contact boxes are bound to the same `one`, so a pick in one of them
 * reaches the others. Tests find boxes by their `title` through `input`, and some by their
 * position in this template, so reordering the boxes breaks those tests.
 */
@Component({
  imports: [DropDownBoxComponent, FieldComponent, LocalizeSelectBoxDirective, SelectBoxComponent, TagBoxComponent],
  template: `
    <lg-select-box title="Type" appLocalizeSelectBox [items]="['Yes', 'No']" value="Yes" />
    <lg-drop-down-box #tree title="Category" displayExpr="name" [(value)]="one">
      <ng-template><button id="pick" (click)="tree.pick(contacts[2])">One</button></ng-template>
    </lg-drop-down-box>
    <lg-drop-down-box title="Account" typing><ng-template>Assets</ng-template></lg-drop-down-box>
    <lg-select-box title="Currency" displayExpr="name" [searchExpr]="['name', 'id']" [items]="items" [(value)]="one" />
    <lg-select-box
      title="Contact"
      [emptyText]="emptyText"
      displayExpr="name"
      searchEnabled
      [items]="items"
      [isMeant]="isMeant"
      [valueExpr]="field"
      [(value)]="one"
    />
    <lg-select-box label="Unit" [items]="['Kilo']" />
    <lg-field label="Category">
      <lg-drop-down-box><ng-template>Tools</ng-template></lg-drop-down-box>
    </lg-field>
    <lg-tag-box
      title="Contacts"
      displayExpr="name"
      searchEnabled
      [items]="items"
      [valueExpr]="field"
      [(value)]="some"
    />
  `,
})
class HostComponent {
  /**
   * Null stands for items that have not been given yet, which a list treats differently from an
   * empty array.
   */
  items: Contact[] | DataSource<Contact> | null = contacts;
  /**
   * With null the whole contact is the value, so tests compare by identity; with 'id' the Contact
   * and Contacts boxes hold bare ids.
   */
  field: string | null = null;
  isMeant = (_: Contact, _text: string) => true;
  emptyText: Message = 'Nothing-Found';
  one: any = null;
  readonly contacts = contacts;
  some: any[] = [];
}

let fixture: ComponentFixture<HostComponent>;
/** The rows of a value are found first, then the field takes them over. */
const settle = async () => {
  // A result that arrives during `whenStable` is drawn by the `detectChanges` of the next turn, so
  // a single turn would leave the page one step behind.
  for (let turn = 0; turn < 3; turn++) {
    // Tests write straight into the host's fields, which by itself marks no view as changed.
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    await fixture.whenStable();
  }
};
/**
 * The order counts: the translator and the icons are in place before the component is created, and
 * the settings are assigned before the first drawing, so the boxes receive them as their initial
 * inputs.
 */
async function show(settings: Partial<HostComponent>) {
  useTranslator(new Translator('fa'));
  addIcons(drawings);
  fixture = TestBed.createComponent(HostComponent);
  Object.assign(fixture.componentInstance, settings);
  await settle();
}
/**
 * The first match in the document order wins, so "Category" means the tree box. A name that isn't
 * there gives null in spite of the type.
 */
const input = (name: string): HTMLInputElement => fixture.nativeElement.querySelector(`[aria-label="${name}"]`);
/**
 * The search covers the whole document, not just the fixture, so an empty array means that no box
 * is showing a row.
 */
const options = () => [...document.querySelectorAll('[role=option]')].map((option) => option.textContent!.trim());
/**
 * Replaces the whole text with a single input event, as a paste would; two calls in a row stand
 * for typing on, not for two words.
 */
const type = (name: string, text: string) => {
  input(name).value = text;
  input(name).dispatchEvent(new Event('input', { bubbles: true }));
};
/**
 * Returns false when a handler has prevented the default, which is why the event has to be
 * cancelable.
 */
const press = (name: string, key: string) =>
  input(name).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

// Tests that have destroyed their last fixture themselves pass here too, as a second `destroy`
// does nothing.
afterEach(() => fixture.destroy());

// "Unit" gets its name from the select's own `label`, "Category" from an `lg-field` around the
// box, so both ways from a name to its editor are covered.
it.each([
  ['Unit', 'Kilo'],
  ['Category', 'Tools'],
])('a press on the name "%s" opens its list', async (name, offered) => {
  await show({});
  const labels: HTMLLabelElement[] = [...fixture.nativeElement.querySelectorAll('label')];
  labels.find(({ textContent }) => textContent.includes(name))!.click();
  await settle();
  expect(document.body.textContent).toContain(offered);
});

it('finds words in any order, local digits too, and takes the first row with Enter', async () => {
  await show({});
  type('Contact', 'علوی ۱۲');
  await settle();
  expect(options()).toEqual(['رضا علوی ۱۲']);
  press('Contact', 'Enter');
  await settle();
  // Without a `valueExpr` the value is the very object from the list, so identity is expected and
  // not just equal fields.
  expect(fixture.componentInstance.one).toBe(contacts[1]);
  expect(options()).toEqual([]);
  expect(fixture.nativeElement.textContent).toContain('رضا علوی ۱۲');
});

// This item is not among the contacts. It shows nevertheless, because without a `valueExpr` the
// value is its own item and no list is asked.
it('shows the parts of a chosen code in their order', async () => {
  await show({ one: { id: 3, name: 'تسمه 6-1250-13' } });
  expect(fixture.nativeElement.textContent).toContain(`تسمه ${isolated('۶-۱۲۵۰-۱۳')}`);
});

// The rank comes from `distance`. For "euro", "EUR - Euro" has the word in third place and gets 3,
// "CHE - WIR Euro" in fourth and gets 4. For "irr", the currency code gets 1, while "Birr" has the
// letters inside a word and gets Infinity. The two rows with «ریال» tie at 3 and keep their order
// in the list.
it.each([
  ['EUR', 'EUR - Euro'],
  ['euro', 'EUR - Euro'],
  ['irr', 'IRR - ریال ایران'],
  ['ریال', 'IRR - ریال ایران'],
  ['bir', 'ETB - Ethiopian Birr'],
  ['ایران ریال', 'IRR - ریال ایران'],
])('offers first what is nearest to what was typed: %s', async (text, nearest) => {
  // The order of the names is part of the test: "CHE" stands before "EUR" and «رئال» before
  // «ریال», so a list that filtered without sorting would offer a wrong row first.
  const names = [
    'BRL - رئال برزیل',
    'CHE - WIR Euro',
    'ETB - Ethiopian Birr',
    'EUR - Euro',
    'IRR - ریال ایران',
    'OMR - ریال عمان',
  ];
  await show({ items: names.map((name, id) => ({ id, name })) });
  type('Contact', text);
  await settle();
  expect(options()[0]).toBe(nearest);
});

it.each(['ArrowDown', 'Enter', ' '])('opens by "%s" where nothing can be typed', async (key) => {
  await show({});
  // False shows that the box has used the key up, so that a space, for instance, doesn't scroll
  // the page as well.
  expect(press('Category', key)).toBe(false);
  await settle();
  expect(document.querySelector('[role=dialog] #pick')).not.toBeNull();
});

it('opens by a click also in a box that has the keyboard already', async () => {
  await show({});
  // The focus comes first so that the click alone has to open the box.
  input('Account').focus();
  input('Account').click();
  await settle();
  expect(document.querySelector('[role=dialog]')!.textContent).toContain('Assets');
});

it('closes its list on a step back, before the page is left', async () => {
  await show({});
  input('Contact').focus();
  type('Contact', 'مریم');
  await settle();
  expect(options()).toHaveLength(1);
  // True means that the step back was spent on closing the list; the false below means that no
  // layer is left to close, so the next step may leave the page.
  expect(TestBed.inject(Layers).goBack()).toBe(true);
  await settle();
  expect(options()).toEqual([]);
  expect(TestBed.inject(Layers).goBack()).toBe(false);
});

it('goes to the row of typed letters without a search, before the next key', async () => {
  await show({});
  let time = 0;
  for (const [letters, found] of [
    ['رضا', contacts[1]], // The beginning of a name comes before a word in another one.
    ['م', contacts[2]],
    ['0', contacts[0]], // It is known by more than is shown.
  ] as const) {
    // Letters of one entry share a time stamp and are joined to one text, while the next entry
    // comes 5000 milliseconds later and starts afresh. Without the jump, «م» would be added to
    // «رضا».
    vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue((time += 5000));
    for (const letter of letters) press('Currency', letter);
    // The check comes without `settle`, because the value has to be there before another key is
    // pressed. "0" leads to the first contact by its id, which is among the fields of this box's
    // `searchExpr`.
    expect(fixture.componentInstance.one).toBe(found);
  }
});

it('takes the row that letters or arrows have marked when a key or a click leads on from the open list', async () => {
  const byKey = () => press('Currency', 'Tab');
  const byClick = () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  // Each way ends at the third contact. The list opens on the chosen first row, so two arrows lead
  // to the third; «ر» goes to the second row, whose name begins with it, and one arrow leads on
  // from there.
  for (const [keys, leadOn] of [
    [['م'], byKey],
    [['م'], byClick],
    [['ArrowDown', 'ArrowDown'], byKey],
    [['ر', 'ArrowDown'], byClick],
  ] as const) {
    await show({ one: contacts[0] });
    press('Currency', 'ArrowDown');
    await settle();
    expect(options()).toHaveLength(3);
    for (const key of keys) press('Currency', key);
    leadOn();
    await settle();
    expect([fixture.componentInstance.one, options()]).toEqual([contacts[2], []]);
    fixture.destroy();
    // A fresh module gives the next round new services, so that no open layer is carried over.
    TestBed.resetTestingModule();
  }
});

it('shows the row of a value, 0 included, and one that a server knows only by its key', async () => {
  await show({ field: 'id', one: 0 });
  expect(fixture.nativeElement.textContent).toContain('علی رضایی');

  // The store loads no rows, so the value 2 isn't at hand and `find` has to turn to `byKey`. The 0
  // above needs no store, since its row is found in the plain list.
  const byKey = async (id: number) => contacts.find((contact) => contact.id === id);
  const items = dataSource({ store: customStore<Contact>({ load: async () => [], byKey }) });
  fixture.destroy();
  TestBed.resetTestingModule();
  await show({ items, field: 'id', one: 2 });
  expect(fixture.nativeElement.textContent).toContain('مریم');
});

it('waits for the answer when Enter comes before it, and never takes a row of the text before', async () => {
  const asked: (string | undefined)[] = [];
  const load = async ({ searchValue }: LoadOptions) => {
    asked.push(searchValue);
    return contacts.filter(({ name }) => name.includes(searchValue ?? ''));
  };
  await show({ items: dataSource({ store: customStore<Contact>({ load }) }) });
  press('Contact', 'ArrowDown');
  await settle();
  expect(options()).toHaveLength(3);
  type('Contact', 'مر');
  type('Contact', 'مریم');
  press('Contact', 'Enter'); // The pause after the last key is not over.
  await settle();
  // Undefined comes from opening the list. «مر» is never asked for, because the next text replaces
  // it within the pause, and Enter sends the last text instead of taking one of the three rows on
  // show.
  expect(asked).toEqual([undefined, 'مریم']);
  expect(fixture.componentInstance.one).toBe(contacts[2]);
});

it('begins with the first row when an arrow opens the list, and takes it with Enter, not with Tab', async () => {
  // A row that is marked merely because the list was opened is no choice yet: Tab passes it by,
  // while Enter confirms it.
  for (const [key, taken] of [
    ['Tab', null],
    ['Enter', contacts[0]],
  ] as const) {
    await show({ items: null });
    press('Contact', 'ArrowDown');
    await settle();
    fixture.componentInstance.items = dataSource({ store: customStore<Contact>({ load: async () => contacts }) });
    await settle();
    press('Contact', key);
    await settle();
    expect([fixture.componentInstance.one, options()]).toEqual([taken, []]);
    fixture.destroy();
    TestBed.resetTestingModule();
  }
});

it('takes the row that is meant now when the keys come in one go', async () => {
  await show({ one: contacts[0] });
  input('Contact').focus();
  type('Contact', 'رضا علوی');
  await settle();
  // Nothing settles between this text and Enter, so the rows drawn are still those of «رضا علوی».
  // Taking the marked row would give the second contact.
  type('Contact', 'مریم');
  press('Contact', 'Enter');
  await settle();
  expect(fixture.componentInstance.one).toBe(contacts[2]);
});

/** Clicks a button that saves: one whose key is F8, or that of another form. */
const clickSave = (attribute: string, value: string) => {
  const button = document.createElement('button');
  button.setAttribute(attribute, value);
  fixture.nativeElement.append(button);
  // A browser sends these three in this order, and the box may react to the first of them, before
  // the click that saves.
  for (const type of ['pointerdown', 'mousedown', 'click'])
    button.dispatchEvent(new MouseEvent(type, { bubbles: true }));
};

it.each([
  ['by its key', ['Text-Awaits-Choice'], () => press('Contact', 'F8')],
  ['by a click', ['Text-Awaits-Choice'], () => clickSave('aria-keyshortcuts', 'F8')],
  ['in another form', ['Text-Fits-Nothing'], () => clickSave('type', 'submit')],
])('gives the page what is typed ahead of a save %s, which waits when nothing was found', async (_, told, save) => {
  await show({ one: contacts[0] });
  const heard = vi.fn();
  for (const type of ['keydown', 'click']) fixture.nativeElement.addEventListener(type, heard);
  type('Contact', 'کسی');
  await settle();
  save();
  // No call means that the event was held back before it reached the page, so nothing could be
  // saved with the old choice while an unmatched text stood in the box.
  expect([heard.mock.calls.length, fixture.componentInstance.one]).toEqual([0, contacts[0]]);
  const notices = [...document.querySelectorAll('.lg-notice.warning')];
  expect(notices.map(({ textContent }) => textContent!.trim())).toEqual(told);
  for (const notice of notices) notice.remove();
  type('Contact', 'مریم');
  await settle();
  save();
  // Without `settle` in between, this shows that the new value has reached the host by the time
  // the save is through.
  expect([heard.mock.calls.length, fixture.componentInstance.one]).toEqual([1, contacts[2]]);
});

it('takes the row that is meant by a typed text also when somebody presses elsewhere, unless Escape came first', async () => {
  await show({ one: contacts[0] });
  const leave = () => document.body.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }));
  type('Contact', 'مریم');
  await settle();
  press('Contact', 'Escape');
  leave();
  expect(fixture.componentInstance.one).toBe(contacts[0]);
  type('Contact', 'مریم');
  await settle();
  leave();
  expect(fixture.componentInstance.one).toBe(contacts[2]);
});

it('says that a typed text is in no row to who leads on from it, until it has a use, and keeps the choice', async () => {
  await show({ one: contacts[0], emptyText: 'No-Employee-Found' });
  // The third select in the template is Contact, after Type and Currency.
  const [, , box] = fixture.debugElement.queryAll(By.directive(SelectBoxComponent));
  const leave = () => document.body.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }));
  for (const goOn of [() => press('Contact', 'Tab'), leave]) {
    type('Contact', 'nobody');
    await settle();
    goOn();
    const notice = await vi.waitUntil(() => document.querySelector('.lg-notice.warning'));
    expect(notice.textContent!.trim()).toBe('Text-Fits-Nothing No-Employee-Found');
    box.componentInstance.closeList();
    // The notice has to be gone before the next round, or `waitUntil` would find the old one at
    // once and prove nothing.
    expect(notice.isConnected).toBe(false);
  }
  expect(fixture.componentInstance.one).toBe(contacts[0]);
});

it('takes it as soon as the rows have come, when somebody presses elsewhere before', async () => {
  await show({ one: contacts[0] });
  type('Contact', 'مریم');
  document.body.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }));
  // The press finds no rows for the text yet, so the old value stays; the intention is remembered
  // and carried out when they arrive.
  expect(fixture.componentInstance.one).toBe(contacts[0]);
  await settle();
  expect(fixture.componentInstance.one).toBe(contacts[2]);
});

it('marks the row to which the pointer moves, not the one on which it rests', async () => {
  await show({});
  type('Contact', 'ر');
  await settle();
  const send = (type: string, row: number) =>
    document.querySelectorAll('[role=option]')[row].dispatchEvent(new MouseEvent(type, { bubbles: true }));
  const marked = () => document.querySelector('.ng-option-marked')?.textContent?.trim();
  const [first, second] = options();
  // A browser also sends `mouseover` when a list opens under a resting pointer. If that marked a
  // row, Enter would take whatever happens to lie under the mouse.
  send('mouseover', 1);
  await settle();
  expect(marked()).toBe(first);
  send('mousemove', 1);
  await settle();
  expect(marked()).toBe(second);
});

it('seeks a typed text again in rows that have come anew', async () => {
  await show({});
  type('Contact', 'مریم');
  await settle();
  // A new array makes a new `Choices`, which starts with all its rows unsearched. Unless the text
  // is sought again, Enter would take the first contact.
  fixture.componentInstance.items = [...contacts];
  await settle();
  press('Contact', 'Enter');
  await settle();
  expect(fixture.componentInstance.one).toBe(contacts[2]);
});

it('keeps the row that the arrows have reached when the rows come anew, and those to which somebody has scrolled', async () => {
  // Each call makes new objects with the same ids, so a row can be recognised again by its key but
  // not by identity.
  const many = () => Array.from({ length: 80 }, (_, id) => ({ id, name: `Item ${id}` }));
  const paged = () => dataSource({ store: arrayStore(many()), pageSize: 30, searchExpr: ['name'] });
  for (const [renew, text] of [
    [many, ''],
    [paged, 'Item'],
  ] as const) {
    await show({ items: renew(), one: null });
    if (text) type('Contact', text);
    else press('Contact', 'ArrowDown');
    await settle();
    for (let row = 0; row < 4; row++) press('Contact', 'ArrowDown');
    const list: NgSelectComponent = fixture.debugElement.queryAll(By.directive(NgSelectComponent))[2].componentInstance;
    // Stands for scrolling to the end, which draws the second portion: 30 rows become 60.
    list.scrollToEnd.emit({ start: 0, end: 0 });
    await settle();
    const items = (fixture.componentInstance.items = renew());
    await settle();
    // New rows would start with 30 again; the number already drawn is handed to the search, which
    // for the data source means ceil(60 / 30) = 2 pages.
    expect(options()).toHaveLength(60);
    press('Contact', 'Enter');
    await settle();
    // Four arrows from row 0 lead to row 4, and the value has to be the new object at that place,
    // not the one it replaced.
    expect(fixture.componentInstance.one).toBe((Array.isArray(items) ? items : items.items())[4]);
    fixture.destroy();
    TestBed.resetTestingModule();
  }
});

it('waits for the rows in a list that was opened before they came', async () => {
  await show({ items: null });
  press('Contact', 'ArrowDown');
  await settle();
  expect(document.querySelector('.ng-option')!.textContent).toBe('Loading');
  fixture.componentInstance.items = dataSource({ store: customStore<Contact>({ load: async () => contacts }) });
  await settle();
  expect(options()).toEqual(['علی رضایی', 'رضا علوی ۱۲', 'مریم']);
});

it('leads with arrow keys through the rows that are still to come', async () => {
  const load = async ({ searchValue }: LoadOptions) => contacts.filter(({ name }) => name.includes(searchValue ?? ''));
  await show({ items: dataSource({ store: customStore<Contact>({ load }) }) });
  press('Contact', 'ArrowDown');
  await settle();
  type('Contact', 'رضا');
  for (const key of ['ArrowDown', 'Enter']) {
    press('Contact', key);
    await settle();
  }
  // The server returns the first two contacts for «رضا» in its own order. Had the early arrow been
  // lost, Enter would have taken the first of them.
  expect(fixture.componentInstance.one).toBe(contacts[1]);
});

it('leaves the choice to the user when the first row is not meant by the text', async () => {
  await show({ isMeant: ({ name }, text) => name.startsWith(text) });
  type('Contact', '12');
  await settle();
  press('Contact', 'Enter');
  await settle();
  // The row holds "12" but doesn't begin with it, so Enter takes nothing and leaves the list open.
  // The arrow that follows marks the row, and a marked row may be taken whatever `isMeant` says.
  expect([fixture.componentInstance.one, options()]).toEqual([null, ['رضا علوی ۱۲']]);
  press('Contact', 'ArrowDown');
  press('Contact', 'Enter');
  await settle();
  expect(fixture.componentInstance.one).toBe(contacts[1]);
});

it('leads a grid on after an Enter that took a row, not when the list closes after one that found none', async () => {
  await show({});
  const led = vi.fn();
  fixture.nativeElement.addEventListener(enteredEvent, led);
  // The calls add up over both rounds, so the 1 also proves that the first round led nowhere.
  for (const [text, times] of [
    ['nobody', 0],
    ['مریم', 1],
  ] as const) {
    type('Contact', text);
    await settle();
    press('Contact', 'Enter');
    document.body.click();
    await settle();
    expect([options(), led.mock.calls.length]).toEqual([[], times]);
  }
});

it('takes none of the old rows when Enter waits for an answer that fails', async () => {
  const load = async ({ searchValue }: LoadOptions) => (searchValue ? Promise.reject(new Error('away')) : contacts);
  await show({ items: dataSource({ store: customStore<Contact>({ load }) }) });
  press('Contact', 'ArrowDown');
  await settle();
  type('Contact', 'مریم');
  press('Contact', 'Enter');
  await settle();
  expect(fixture.componentInstance.one).toBeNull();
});

it('lists several values in the order of picking and drops the last with Backspace', async () => {
  await show({ field: 'id', some: [2], items: dataSource({ store: arrayStore(contacts), searchExpr: ['name'] }) });
  // Who seeks a chosen one again doesn't take it out.
  for (let time = 0; time < 2; time++) {
    type('Contacts', 'علی');
    await settle();
    press('Contacts', 'Enter');
    await settle();
    expect(fixture.componentInstance.some).toEqual([2, 0]);
  }
  press('Contacts', 'Escape');
  // Backspace takes out a value only when the box holds no text. The two presses then remove 0 and
  // 2, the last picked one first.
  type('Contacts', '');
  press('Contacts', 'Backspace');
  press('Contacts', 'Backspace');
  await settle();
  expect(fixture.componentInstance.some).toEqual([]);
});

it('takes another value for a text that is typed again, and lets a command pass once it names only chosen ones', async () => {
  await show({ field: 'id' });
  type('Contacts', 'رضا');
  await settle();
  const commands: string[] = [];
  // Notes just the keys that reach the body without their default prevented, so an Enter that the
  // box didn't use up would appear in the list as well.
  const hear = ({ key, defaultPrevented }: KeyboardEvent) => void (defaultPrevented || commands.push(key));
  document.body.addEventListener('keydown', hear);
  onTestFinished(() => document.body.removeEventListener('keydown', hear));
  // The nearest contact, 1, is taken first, then 0 as the next that fits and isn't chosen; the
  // third time none is left and the values stay.
  for (const expected of [[1], [1, 0], [1, 0]]) {
    // The rows of the empty box are still to come.
    type('Contacts', 'رضا');
    press('Contacts', 'Enter');
    expect(fixture.componentInstance.some).toEqual(expected);
  }
  type('Contacts', 'رضا');
  await settle();
  press('Contacts', 'F8');
  await settle();
  expect([fixture.componentInstance.some, commands, input('Contacts').value]).toEqual([[1, 0], ['F8'], '']);
});

it('drops down any content, which gives the value', async () => {
  await show({});
  press('Category', 'ArrowDown');
  await settle();
  document.getElementById('pick')!.click();
  await settle();
  expect(fixture.componentInstance.one).toBe(contacts[2]);
  expect(input('Category').value).toBe('مریم');
  // The content is drawn only while the box is open, so its absence shows that `pick` has closed
  // it.
  expect(document.getElementById('pick')).toBeNull();
});

it('shows items that are message keys in the language of the screen', async () => {
  // The texts are registered before the first drawing, so that 'Yes' can be translated in it; the
  // tests above expect bare keys such as 'Loading'.
  registerTexts(start);
  await show({});
  expect(fixture.nativeElement.querySelector('lg-select-box').textContent).toContain('بله');
});
