/*
 * Checks where the focus goes when a key is typed on a button between two fields, and what is
 * selected in a field that is entered.
 */
import { enterField, typeOn } from './type-on';

it.each([
  [{ key: '5' }, 'bank', 'amount'],
  [{ key: '5' }, 'amount', 'bank'],
  [{ key: 'Enter' }, 'bank', 'new'],
  [{ key: ' ' }, 'bank', 'new'],
  [{ key: 'c', ctrlKey: true }, 'bank', 'new'],
])('%j on the button of a field, reached from %s, is meant for %s', (typed, from, expected) => {
  document.body.innerHTML =
    '<form lgValidationGroup><input id="bank"><button id="new" type="button"></button><input id="amount" value="0"></form>';
  const button = document.querySelector('button')!;
  button.addEventListener('keydown', typeOn);
  // The order of these two calls matters: the second raises a focusin that names the first place
  // as the one left.
  document.getElementById(from)!.focus();
  button.focus();
  button.dispatchEvent(new KeyboardEvent('keydown', typed));
  expect(document.activeElement!.id).toBe(expected);
});

// "old" has three letters: 0 to 3 selects it all, 3 to 3 is a caret behind it.
it.each([
  ['<input value="old">', 0],
  ['<textarea>old</textarea>', 3],
])('enters %s so that typing replaces a value, but goes on behind a text', (field, start) => {
  document.body.innerHTML = field;
  const place = document.body.firstElementChild as HTMLInputElement;
  enterField(place);
  expect([place.selectionStart, place.selectionEnd]).toEqual([start, 3]);
});
