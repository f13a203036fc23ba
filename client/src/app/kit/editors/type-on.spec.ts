import { typeOn } from './type-on';

it.each([
  [{ key: '5' }, 'amount'],
  [{ key: 'Enter' }, 'new'],
  [{ key: ' ' }, 'new'],
  [{ key: 'c', ctrlKey: true }, 'new'],
])('%j on the button of a field is meant for %s', (typed, expected) => {
  document.body.innerHTML =
    '<form lgValidationGroup><input><button id="new" type="button"></button><input id="amount" value="0"></form>';
  const button = document.querySelector('button')!;
  button.addEventListener('keydown', typeOn);
  button.focus();
  button.dispatchEvent(new KeyboardEvent('keydown', typed));
  expect(document.activeElement!.id).toBe(expected);
});
