/*
 * Tests what layers, popups, popovers and menus do with focus, clicks and typed text. The first
 * three work on `Layers` directly with bare elements, the others go through components, `nameOf`
 * or `Menus`. `Layers` hooks its listeners to the document in its constructor, so injecting it is
 * what makes it follow focus and clicks. The body is shared by the tests, so what they append by
 * hand has to go again at the end.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { madeText } from '@common/localization/message';
import { Translator, useTranslator } from '@common/localization/translator';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { Layers } from './layers';
import { Menus } from './menus';
import { nameOf } from './place';
import { PopoverDirective } from './popover.directive';
import { PopupComponent } from './popup.component';

// The lower layer closes first, so the place next in line for the upper one, the button in the
// sheet, is gone when the upper one closes. The focus must then fall through to the opener.
it('gives the focus back over a layer that went before, and tells that nobody has come there', () => {
  const layers = TestBed.inject(Layers);
  const button = () => document.createElement('button');
  const opener = button();
  document.body.append(opener);
  const given: boolean[] = [];
  // Runs while `focus()` is still at work, the only time at which `givesBack` is true.
  opener.addEventListener('focus', () => given.push(layers.givesBack));
  opener.focus();

  const open = () => {
    const element = document.createElement('div');
    element.append(button());
    const leave = layers.add({ element, modal: true, close: () => true });
    // The focus has to move in before the next `add`, which notes the active element as the place
    // to return to.
    element.querySelector('button')!.focus();
    return leave;
  };
  const leaveSheet = open();
  const leavePopup = open();
  // The popup has the focus at this point, so closing the sheet moves nothing.
  leaveSheet();
  leavePopup();
  // False comes from the plain `focus()` at the start, true from the return. The popup's places
  // were the sheet's button and the opener, and only the opener is still connected.
  expect([document.activeElement, given]).toEqual([opener, [false, true]]);
  opener.remove();
});

it('gives the focus back to a button that was out of use while its work ran', async () => {
  const layers = TestBed.inject(Layers);
  const opener = document.body.appendChild(document.createElement('button'));
  // Here only such a button loses the focus while it is disabled; in a browser every one does.
  opener.tabIndex = 0;
  const work = () => {
    opener.disabled = true;
    // A `focusout` from a disabled button does not clear the place that `Layers` remembers, so the
    // button must be disabled before it is blurred.
    opener.blur();
    expect(document.activeElement).toBe(document.body);
  };
  opener.focus();
  work();
  opener.disabled = false;
  // The return comes from a mutation observer and then a timeout, so it cannot be seen at once.
  await expect.poll(() => document.activeElement).toBe(opener);

  work();
  const element = document.createElement('div');
  element.tabIndex = -1;
  // Nobody has the focus here, so `add` takes the remembered place, the opener, instead of the
  // body.
  const leave = layers.add({ element, modal: true, close: () => true });
  element.focus();
  opener.disabled = false;
  // Closing gives the focus back synchronously, so this case needs no polling.
  leave();
  expect(document.activeElement).toBe(opener);
  opener.remove();
});

it('gives the second click of a double-click to nothing that the first has brought or uncovered', () => {
  const layers = TestBed.inject(Layers);
  const heard: string[] = [];
  const button = (name: string, act = () => {}) => {
    const element = document.createElement('button');
    element.addEventListener('click', () => (heard.push(name), act()));
    return element;
  };
  // `detail` is the count of the click within a series: 2 stands for the second click of a
  // double-click.
  const click = (element: HTMLElement, detail = 1, clientX = 0) =>
    element.dispatchEvent(new MouseEvent('click', { detail, clientX, bubbles: true }));
  const [question, page] = [document.createElement('div'), document.createElement('div')];
  let leave = () => {};
  const opener = button('open', () => (leave = layers.add({ element: question, modal: true, close: () => true })));
  const yes = button('yes', () => leave());
  question.append(yes);
  page.append(opener);
  document.body.append(page);

  click(opener);
  // The first click went to the page and this one meets the question at the same spot, so it is
  // stopped before the button hears it.
  click(yes, 2);
  click(yes);
  // The same the other way round: the question got the first click and is gone, and the page lies
  // bare.
  click(opener, 2);
  expect(heard).toEqual(['open', 'yes']);
  // A quick tap beside the first one is another.
  click(opener);
  // 60 pixels are more than the 24 that `Layers` allows, so this counts as a first click despite
  // its `detail`.
  click(yes, 2, 60);
  expect(heard).toEqual(['open', 'yes', 'open', 'yes']);
  page.remove();

  // A row opens the page of its record, which stands behind the same outlet.
  const frame = document.body.appendChild(document.createElement('div'));
  const pages = ['list', 'record'].map((name) => {
    const next = document.createElement('div');
    next.append(button(name));
    return next;
  });
  // Both pages stand in one frame, so only their place right after the outlet tells them apart.
  // The second click has `detail` 2 and is dropped.
  pages.forEach((next, place) => {
    frame.replaceChildren(document.createElement('router-outlet'), next);
    click(next.querySelector('button')!, place + 1);
  });
  expect(heard.slice(4)).toEqual(['list']);
  frame.remove();
});

@Component({
  imports: [PopupComponent, TextBoxComponent],
  template: '<lg-popup><lg-text-box title="Serial-Number" value="D-104" /></lg-popup>',
})
class HostComponent {}

it('opens a window with the text of its first field selected, so that a scan replaces it', async () => {
  useTranslator(new Translator('en'));
  TestBed.createComponent(HostComponent).detectChanges();
  await Promise.resolve();
  const { value, selectionStart, selectionEnd } = document.activeElement as HTMLInputElement;
  // The text has five characters, so 0 to 5 is all of it.
  expect([value, selectionStart, selectionEnd]).toEqual(['D-104', 0, 5]);
});

@Component({
  imports: [PopoverDirective, TextBoxComponent],
  template: `
    <button [lgPopover]="ends">Range</button>
    <ng-template #ends><lg-text-box title="From" [(value)]="from" /></ng-template>
  `,
})
class RangeComponent {
  from = '';
}

it('hands on what is being typed in a box that a click elsewhere closes', () => {
  const fixture = TestBed.createComponent(RangeComponent);
  fixture.detectChanges();
  fixture.nativeElement.querySelector('button').click();
  fixture.detectChanges();
  const input = document.querySelector<HTMLInputElement>('lg-text-box input')!;
  input.focus();
  // Setting the value fires no event, so the text is in the input alone until the press outside
  // closes the box.
  input.value = '100';
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  expect([fixture.componentInstance.from, document.querySelector('lg-popover')]).toEqual(['100', null]);
});

it('names what a field opens after its label, not after a button in the field', () => {
  const field = document.body.appendChild(document.createElement('div'));
  field.innerHTML = `<label id="category"> Category <i>*</i></label>
    <div><button aria-label="Clear"></button><input aria-labelledby="category" /></div>`;
  // The expected name also lacks the spaces and the asterisk of the label.
  expect(nameOf(field.querySelector('div'))).toBe('Category');
  field.remove();
});

it.each([
  [true, 2],
  [undefined, 1],
])('takes more than one choice in a menu only from entries that leave it open: %s', (staysOpen, taken) => {
  const action = vi.fn();
  TestBed.inject(Menus).open([{ text: madeText('City'), staysOpen, action }], new MouseEvent('contextmenu'));
  // The button is looked up anew each time: after an ordinary entry the menu is gone, and the
  // second round clicks nothing.
  for (let click = 0; click < 2; click++) document.querySelector<HTMLElement>('.lg-menu button')?.click();
  expect(action).toHaveBeenCalledTimes(taken);
});
