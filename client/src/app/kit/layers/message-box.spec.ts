/*
 * Checks message boxes from the service's call down to the drawn dialog. A root component lends
 * its view container, `show` opens a box and waits until it is drawn, and further helpers press
 * buttons or send keys. Callbacks write into `heard`, so its order tells in which order they ran.
 * Dialogs are looked up in the whole document, so each test closes what it opened.
 */
import { Component, inject, ViewContainerRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { madeText } from '@common/localization/message';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { start } from '@common/texts/start';
import { addIcons } from '@kit/icons/icon.component';
import * as startDrawings from '@kit/icons/start-drawings';
import { MessageBoxService, type MessageBoxOptions } from './message-box.service';

@Component({ template: `<button>before</button>` })
class RootComponent {
  constructor() {
    inject(MessageBoxService).setRootViewContainerRef(inject(ViewContainerRef));
  }
}

describe('message box', () => {
  let heard: string[];
  let root: HTMLElement;

  async function show(options: MessageBoxOptions) {
    TestBed.inject(MessageBoxService).show({
      ...options,
      // Counted at the moment of the call: 0 left after a single box shows that it was destroyed
      // before the callback ran.
      onClose: () => heard.push(`closed, ${boxes().length} left`),
    });
    await TestBed.inject(MessageBoxService).load();
    await fixture.whenStable();
  }
  const boxes = () => [...document.querySelectorAll<HTMLElement>('[role=dialog]')];
  const buttons = () => [...boxes().at(-1)!.querySelectorAll('button')];
  const press = (text: string) =>
    buttons()
      .find((button) => button.textContent!.trim() === text)!
      .click();
  const escape = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));
  let fixture: ReturnType<typeof TestBed.createComponent<RootComponent>>;

  beforeEach(() => {
    heard = [];
    registerTexts(start);
    useTranslator(new Translator('en'));
    addIcons(startDrawings);
    fixture = TestBed.createComponent(RootComponent);
    fixture.autoDetectChanges();
    root = fixture.nativeElement;
    document.body.append(root);
  });

  it('is a notice with one button when only a text is given', async () => {
    await show({ text: madeText('Row {0}: <b>no account</b>') });
    expect(boxes()[0].querySelector('h2')!.textContent).toBe('Information');
    expect(boxes()[0].querySelector('p')!.textContent).toBe('Row {0}: <b>no account</b>');
    expect(buttons().map((button) => button.textContent!.trim())).toEqual(['OK']);
    press('OK');
  });

  it('goes, calls the answer back, and tells last that it has gone', async () => {
    root.querySelector('button')!.focus();
    await show({ type: 2, text: 'Save', onYes: () => heard.push(`yes, ${boxes().length} open`) });
    await show({ type: 2, text: 'Delete' });
    // Each press goes to the last box still open. No closes Delete, which has no `onNo`, and
    // leaves 1; Yes then reaches Save, whose `onYes` already counts 0.
    press('No');
    press('Yes');
    expect(heard).toEqual(['closed, 1 left', 'yes, 0 open', 'closed, 0 left']);
    expect(document.activeElement!.textContent).toBe('before');
  });

  it('takes Escape for the declining answer', async () => {
    await show({ type: 3, onCancel: () => heard.push('cancel') });
    escape();
    expect(heard).toEqual(['cancel', 'closed, 0 left']);
  });

  it('lets Enter acknowledge a notice, but answer no question', async () => {
    const enter = (repeat = false) =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true }));
    await show({ type: 2, onYes: () => heard.push('yes'), onNo: () => heard.push('no') });
    await show({ text: 'Document-Saved', onOK: () => heard.push('OK') });
    // The notice lies above the question. A repeated key is ignored, the first fresh Enter closes
    // the notice, and the second finds only the question, which ignores it for having two answers.
    enter(true);
    expect(heard).toEqual([]);
    enter();
    enter();
    expect(heard).toEqual(['OK', 'closed, 1 left']);
    press('No');
  });

  /** Presses keys one after the other, the first so many milliseconds after now. */
  const type = (pause: number, ...keys: string[]) => {
    for (const key of keys) {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
      // `timeStamp` is read-only, so an own property covers it. The box compares it with the last
      // key it held back: 600 ahead passes the limit of 500, 100 does not.
      Object.defineProperty(event, 'timeStamp', { value: performance.now() + pause });
      // A synthetic keydown activates no button, so the click is made here, unless the box has
      // cancelled the key.
      if (document.activeElement!.dispatchEvent(event) && key === 'Enter')
        (document.activeElement as HTMLElement).click();
    }
  };

  // In the name row Enter is not cancelled, as it too comes 600 ahead; but A has moved the focus
  // to the window, so the click meets no button.
  it.each([
    ['no answer from who types on without looking up', 100, ['Tab', 'Enter'], 0],
    ['no answer from who types a name', 600, ['Tab', 'A', 'Enter'], 0],
    ['the answer of who has seen the question', 600, ['Tab', 'Enter'], 1],
  ])('takes %s', async (_, pause, keys, answers) => {
    await show({ type: 2, onYes: () => heard.push('yes') });
    // The browser moves the focus by a real Tab only.
    buttons()[0].focus();
    type(pause, ...keys);
    expect(heard.filter((text) => text === 'yes')).toHaveLength(answers);
    escape();
  });

  it('shows markup without what could run', async () => {
    await show({ html: '<b>bold</b><img src="x" onerror="alert(1)"><a href="javascript:alert(1)">link</a>' });
    const markup = boxes()[0].querySelector('b')!.parentElement!.innerHTML;
    expect(markup).toContain('<b>bold</b>');
    // Angular's sanitizer keeps the link but puts `unsafe:` before its address, so the pattern
    // looks for `javascript:` right after the quote.
    expect(markup).not.toMatch(/onerror|"javascript:/);
    press('OK');
  });
});
