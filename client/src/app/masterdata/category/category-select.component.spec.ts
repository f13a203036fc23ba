/*
 * Drives the real select and the tree in its popup against a hand-made CategoryService. Goods is
 * the chosen category while Pipes gets the focus, so each save shows which of the two a popup
 * worked on. A name is refused once and then corrected, first for an edit and then for a new
 * category. Finally the OK button has to make the new category the choice.
 */
import { TestBed } from '@angular/core/testing';
import { CategoryType } from '@common/enums';
import { Permission } from '@common/permission';
import { CategoryService } from '@core/api/category.service';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { Category } from '@core/models/category';
import { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { provideKit } from '@kit/provide-kit';
import { defer, of, throwError } from 'rxjs';
import { CategorySelectComponent } from './category-select.component';

it('saves a corrected name for the node on which its popup was opened, and takes a new one for the choice', async () => {
  const stored = [
    { id: 1, name: 'Goods', parentId: 0 },
    { id: 2, name: 'Pipes', parentId: 1 },
  ];
  const sent: unknown[] = [];
  let isRefused = false;
  // The defer makes an answer at subscription, so isRefused is read when a save runs and an
  // exception in the callback becomes a failure of the request.
  const request = <T>(answer: () => T) =>
    new HttpRequest<T>(
      defer(() => of(answer())),
      (failure) => throwError(() => failure),
    );
  const service = {
    list: () => request(() => stored.map((json) => new Category(json))),
    get: (...[, , , id]: unknown[]) => request(() => new Category(stored.find((one) => one.id === id))),
    save: (...[, , , { id, parentId, name }]: Parameters<CategoryService['save']>) =>
      request(() => {
        // Noted before the refusal, so that the refused attempt stands in the outcome too.
        sent.push([id, parentId, name]);
        if (isRefused) throw new HttpFailure(400, 'Exists');
        // A new category comes with id 0 and gets 3, the next after the two stored ones.
        return new Category({ id: id || 3, parentId, name });
      }),
    assignParents: CategoryService.prototype.assignParents,
  };
  TestBed.configureTestingModule({ providers: [provideKit(), { provide: CategoryService, useValue: service }] });
  const member = new BusinessUser({ business: { key: 'B1' }, permissions: [Permission.Category_Save] });
  TestBed.inject(SessionService).setCurrentBusinessUser(member, new FinancialYear({ key: 'B1y1' }));
  const fixture = TestBed.createComponent(CategorySelectComponent);
  fixture.componentRef.setInput('type', CategoryType.Product);
  fixture.componentRef.setInput('category', new Category(stored[0]));
  // The text is sought in the whole markup of an element, so an icon's name such as 'plus' is
  // found as well as visible words.
  const find = (selector: string, text = '') =>
    [...document.querySelectorAll<HTMLElement>(selector)].find((one) => one.outerHTML.includes(text))!;
  const settle = async () => {
    fixture.detectChanges();
    await fixture.whenStable();
    fixture.detectChanges();
  };
  const submit = async (name: string) => {
    const box = find('form input') as HTMLInputElement;
    box.value = name;
    for (const type of ['input', 'change']) box.dispatchEvent(new Event(type, { bubbles: true }));
    find('form').dispatchEvent(new Event('submit', { cancelable: true }));
    await settle();
  };
  await settle();
  find('lg-drop-down-box input').click();
  await settle();
  find('[role=treeitem]', 'Pipes').focus();
  await settle();
  const outcomes = [];
  for (const button of ['edit', 'plus']) {
    find('.commands lg-button', button).querySelector('button')!.click();
    await settle();
    isRefused = true;
    await submit('Tap');
    isRefused = false;
    await submit('Taps');
    // splice(0) hands over what was sent and empties the array for the next round.
    outcomes.push(sent.splice(0));
  }
  expect(outcomes).toEqual([
    [
      [2, 1, 'Tap'],
      [2, 1, 'Taps'],
    ],
    [
      [0, 2, 'Tap'],
      [0, 2, 'Taps'],
    ],
  ]);
  // The tree's focus has moved to the new category by now, and OK takes the focused one rather
  // than Goods.
  find('.answers lg-button', 'F8').querySelector('button')!.click();
  expect(fixture.componentInstance.category).toMatchObject({ id: 3, name: 'Taps' });
});
