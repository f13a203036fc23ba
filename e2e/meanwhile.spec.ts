/*
 * Checks that a form left open notices what has been changed on the server in the meantime. Each
 * test makes its own business, and its ask sends calls for that year past the open form, thus
 * playing the other person. The order matters: the form must have loaded before such a call, and
 * is saved or used after it, so that it works from an older state. In the last test a seller with
 * few rights works in a second browser context while the owner changes the terms.
 */
import { expect, type Page, test } from '@playwright/test';
import { DiscountItemType } from '../common/discount-scope';
import { ReceiptTransactionType, ReceiptType } from '../common/enums';
import { Permission } from '../common/permission';
import { call, invite, ownBusiness, settle } from './newcomer';
import { newcomer, signedOut, speak } from './session';

test.use({ storageState: signedOut });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('asks before it writes over what somebody else has saved, paid or delivered meanwhile', async ({ page }) => {
  const { year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  // Takes the first category of a type; the calls below use type 3 for contacts and type 1 for
  // products.
  const root = async (type: number) => (await ask(`category/list/${type}`))[0];
  const contact = await ask('contact/save', { displayName: 'Buyer', category: await root(3) });
  const product = await ask('product/save', { name: 'Nails', category: await root(1) });
  const store = await ask('warehouse/save', { name: 'Store', isDefault: true });
  const cash = await ask('cash/save', { name: 'Till', currency: 'IRR', isDefault: true });
  const dateTime = '2026-03-22T00:00:00';
  const line = { product, quantity: 2, unitPrice: 100 };
  await ask('bill/saveApproved', { contact, dateTime, items: [{ ...line, quantity: 9 }] });
  const sale = await ask('sales/saveApproved', { contact, dateTime, items: [line] });
  await speak(page, 'en');

  /** Saves, and is asked; after a "No" all stands there as before, and a "Yes" saves it. */
  const saveAfter = async (question: string, path: string) => {
    // The No comes first and must leave the form unsaved, or the second F8 would have nothing to
    // ask about.
    for (const answer of ['No', 'Yes']) {
      await page.keyboard.press('F8');
      await expect(page.getByRole('dialog').last()).toContainText(question);
      // The wait has to begin before the button is pressed. After a No it is false, and no answer
      // is awaited.
      const saved = answer === 'Yes' && page.waitForResponse((response) => response.url().includes(path));
      await press(page, answer);
      if (saved) expect((await saved).status()).toBe(200);
    }
  };

  await page.goto(`/app/${year}/setting-business`);
  await page.getByRole('textbox', { name: 'Website' }).fill('nails.example');
  const { business } = await ask('business/loadBusinessAndYears');
  // The form was loaded before this update, so its copy of the business is now the older one.
  // Another field is changed than the one typed into: any save in between counts, not just one to
  // the same field.
  await ask('business/update', { ...business, phone: '021' });
  await saveAfter('This has been saved meanwhile', 'business/update');

  const draft = await ask('sales/saveDraft', { contact, dateTime, items: [line], number: '77' });
  await page.goto(`/app/${year}/sales-list`);
  const row = page.getByRole('row', { name: '77' });
  await row.getByRole('checkbox').check();
  // The inner call runs first, so the draft is approved as the server holds it now, while the list
  // still shows it as a ticked draft.
  await ask('sales/saveApproved', await ask(`sales/get/${draft.id}`));
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(page.getByRole('dialog')).toContainText('Changed meanwhile: 77');
  await press(page, 'No');
  // The sale was not deleted, and the row now shows the state that it got meanwhile.
  await expect(row).toContainText('Approved');

  await page.goto(`/app/${year}/warehouse-receipt?invoiceId=${sale.id}&invoiceType=${sale.invoiceType}`);
  await expect(page.getByRole('combobox', { name: 'Warehouse' })).toHaveAccessibleDescription(/Store/);
  await press(page, 'OK');
  // The lines must have been loaded before the goods are delivered by the call below; otherwise
  // the form would already know of it and have nothing to ask.
  await expect(page.getByText('Nails').first()).toBeVisible();
  const items = [{ product, quantity: 2, warehouse: store }];
  await ask('warehouseReceipt/quick', { dateTime, invoice: sale, items });
  await saveAfter('delivered or corrected meanwhile', 'warehouseReceipt/save');

  await page.goto(`/app/${year}/sales-view/${sale.id}`);
  for (const name of ['Invoice receipt', 'Add receipt', 'Cash desk']) await press(page, name);
  // Waits until the form has filled in a cash desk by itself, since the F8 in saveAfter has to
  // find a complete receipt.
  await expect(page.getByRole('group', { name: 'Cash desk' }).locator('.lg-choice-label')).toBeVisible();
  // The sale is 2 at 100, so 200 pays it in full. The same amounts serve again below as a part
  // payment of the larger sale.
  const paid = {
    transactions: [{ type: ReceiptTransactionType.Cash, cash, amount: 200 }],
    items: [{ contact, amount: 200 }],
  };
  await ask('receipt/save', { id: 0, dateTime, receiptType2: ReceiptType.Receive, ...paid, invoice: sale });
  await saveAfter('paid or corrected meanwhile', 'receipt/save');

  // 2 at 500 make 1000. The number 200 is chosen to equal the amount of the earlier sale, so a
  // search that went by amounts could pick the wrong one.
  const bigLine = { ...line, unitPrice: 500 };
  const big = await ask('sales/saveApproved', { contact, dateTime, items: [bigLine], number: '200' });
  await page.goto(`/app/${year}/installment-agreement`);
  // The number means this sale, not the earlier one over 200.
  await page.getByRole('combobox', { name: 'Invoice' }).fill('200');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Note' }).fill('As agreed');
  await ask('receipt/save', { id: 0, dateTime, receiptType2: ReceiptType.Receive, ...paid, invoice: big });
  // This F8 does not save yet: 200 of the 1000 has been paid since the invoice was chosen, so the
  // form takes it as down payment and works the installments out again. The second F8 saves, and
  // the note typed before must still be there.
  await page.keyboard.press('F8');
  await expect(page.getByText('the installments were worked out again')).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'Down payment' })).toHaveValue('200');
  await page.keyboard.press('F8');
  await expect(page).toHaveURL(/installment-agreement-view/);
  await expect(page.getByText('As agreed')).toBeVisible();
});

test('a form that stays open goes by the year and the business as others have made them meanwhile', async ({
  page,
}) => {
  const { key, year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  const read = () => ask('business/loadBusinessAndYears');
  const endOn = async (endDate: string) => {
    // The year is read again on each call, because its stateMark goes back with the save and has
    // to be the current one. Name and start stay as they are; just the end moves.
    const [{ name, startDate, stateMark }] = (await read()).financialYears;
    const dates = { startDate, endDate: `${endDate}T00:00:00` };
    await ask('financialYear/updateSetting', { name, ...dates, allowEditOpeningBalance: false, stateMark });
  };
  const contact = await ask('contact/save', { displayName: 'Buyer', category: (await ask('category/list/3'))[0] });
  await ask('cash/save', { name: 'Till', currency: 'IRR', isDefault: true });
  await endOn('2026-03-22');
  await speak(page, 'en');
  await page.goto(`/app/${year}/receive?contact=${contact.id}`);
  await page
    .getByRole('group', { name: 'Row 1' })
    .getByRole('textbox', { name: /^Amount/ })
    .fill('500');
  await press(page, 'Add receipt');
  await press(page, 'Cash desk');
  await page.keyboard.press('F8');
  // The year now ends on 2026-03-22 and the form's date lies outside it, so the receipt is refused
  // and the form stays open.
  await expect(page.getByText(/Date must be between/).first()).toBeVisible();

  const { business, basisMark } = await read();
  const { calendar, taxRate, accountingMethod } = business;
  const more = { useInventorySystem: false, inventoryMethod: 0, supportMultiCurrency: true, otherCurrencies: 'USD' };
  // The settings are saved against the basisMark from the reading just above, sent as stateMark.
  const methods = { calendar, tax: taxRate, accountingMethod, taxProducts: false, stateMark: basisMark };
  await ask('business/updateSetting', { ...methods, ...more });
  // The window gets no real change of focus in the test, so the event is sent by hand; it makes
  // the open page fetch the business again without a reload.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByRole('combobox', { name: 'Currency' }).click();
  await expect(page.getByRole('option', { name: /USD/ })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.getByRole('navigation').getByText('Warehouse', { exact: true }).click();
  // Wastage shows that the menu is open. Without that check the next line would also pass on a
  // closed menu, since an absent element counts as hidden.
  await expect(page.getByText('Wastage', { exact: true })).toBeVisible();
  await expect(page.getByText('Warehouse receipts', { exact: true })).toBeHidden();
  await page.keyboard.press('Escape');

  // Counted from the clock, so that the year takes in today whenever the test runs: during 2026 it
  // ends on 2027-03-20. The same form, still open, must then save.
  await endOn(`${new Date().getFullYear() + 1}-03-20`);
  await page.keyboard.press('F8');
  await expect(page).toHaveURL(new RegExp(`/app/${key}y1/receive/\\d+$`));
});

test('a seller who may set neither prices nor discounts sells on the terms that others have changed meanwhile', async ({
  page,
  browser,
}) => {
  const { key, year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  await ask('contact/save', { displayName: 'Buyer', category: (await ask('category/list/3'))[0] });
  const tea = { name: 'Tea', category: (await ask('category/list/1'))[0], salesPrice: 1000 };
  // The id and code are kept, so that the later save changes this product and does not add a
  // second Tea.
  const { id, code } = await ask('product/save', tea);
  const days = { validFrom: '2026-03-21T00:00:00', validTo: '2099-01-01T00:00:00' };
  const festival = { title: 'Festival', type: DiscountItemType.AllProducts, percent: 10, amount: 0, oneTime: false };
  const rule = await ask('discountItem/save', { id: 0, ...festival, ...days });

  const person = newcomer();
  // A context of its own keeps the seller's session apart from the owner's, so both stay signed in
  // side by side.
  const seller = await (await browser.newContext({ storageState: signedOut })).newPage();
  await settle(seller, person);
  const { SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, Discount_Items_View } = Permission;
  // Neither a right to change prices nor one to give discounts freely is among these; the seller
  // may see the discount rules and approve sales.
  const permissions = [SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, Discount_Items_View];
  await invite(page, key, person, { userType: 2, permissions });
  await call(seller, 'business/setInvitationResult', { accepted: true }, key);
  await speak(seller, 'en');

  const lines = seller.getByRole('grid', { name: 'Invoice lines' }).locator('tbody tr');
  const pick = async (name: string) => {
    await seller.keyboard.type(name);
    // Enter takes a suggestion, so it has to wait until the first one fits the typed name.
    await expect(seller.getByRole('option').first()).toContainText(name);
    await seller.keyboard.press('Enter');
  };
  const enterTea = async () => {
    await lines.first().locator('td').nth(1).click();
    await pick('Tea');
    // The focus moves on once the product has been taken; typing or pressing a key earlier could
    // go to the wrong place.
    await expect(seller.getByRole('textbox', { name: 'Description' })).toBeFocused();
  };
  const approve = async () => {
    await seller.keyboard.press('F8');
    await press(seller, 'Approved');
  };
  const total = seller.locator('app-invoice-totals dd').last();

  await seller.goto(`/app/${year}/sales`);
  await expect(seller.getByRole('combobox', { name: 'Customer' })).toBeFocused();
  await pick('Buyer');
  await enterTea();
  await press(seller, 'Discount');
  await expect(seller.getByRole('checkbox', { name: 'Festival' })).toBeChecked();
  await press(seller, 'OK');
  // 10 percent off 1000 leaves 900.
  await expect(total).toHaveText('900');

  await ask('discountItem/delete', [rule.id]);
  await approve();
  await expect(seller.getByRole('alert')).toContainText('no longer given');
  // The refused sale stays open, and its total goes back to the full price, as the rule is gone.
  await expect(total).toHaveText('1,000');
  await ask('product/save', { ...tea, id, code, salesPrice: 1100 });
  await approve();
  await expect(seller.getByRole('alert')).toContainText('not allowed to change prices');
  // The line still carries the old 1000, which now counts as a changed price. Removing it and
  // entering Tea again brings the 1100, and the sale can be approved.
  await lines.first().getByRole('button').last().click();
  await enterTea();
  await expect(total).toHaveText('1,100');
  await approve();
  await expect(seller).toHaveURL(/sales-view/);
});
