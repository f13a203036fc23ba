import { expect, type Page, test } from '@playwright/test';
import { ReceiptTransactionType, ReceiptType } from '../common/enums';
import { call, ownBusiness } from './newcomer';
import { signedOut, speak } from './session';

test.use({ storageState: signedOut });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('asks before it writes over what somebody else has saved, paid or delivered meanwhile', async ({ page }) => {
  const { year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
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
    for (const answer of ['No', 'Yes']) {
      await page.keyboard.press('F8');
      await expect(page.getByRole('dialog').last()).toContainText(question);
      const saved = answer === 'Yes' && page.waitForResponse((response) => response.url().includes(path));
      await press(page, answer);
      if (saved) expect((await saved).status()).toBe(200);
    }
  };

  await page.goto(`/app/${year}/setting-business`);
  await page.getByRole('textbox', { name: 'Website' }).fill('nails.example');
  const { business } = await ask('business/loadBusinessAndYears');
  await ask('business/update', { ...business, phone: '021' });
  await saveAfter('This has been saved meanwhile', 'business/update');

  const draft = await ask('sales/saveDraft', { contact, dateTime, items: [line], number: '77' });
  await page.goto(`/app/${year}/sales-list`);
  const row = page.getByRole('row', { name: '77' });
  await row.getByRole('checkbox').check();
  await ask('sales/saveApproved', await ask(`sales/get/${draft.id}`));
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(page.getByRole('dialog')).toContainText('Changed meanwhile: 77');
  await press(page, 'No');
  await expect(row).toContainText('Approved');

  await page.goto(`/app/${year}/warehouse-receipt?invoiceId=${sale.id}&invoiceType=${sale.invoiceType}`);
  await expect(page.getByRole('combobox', { name: 'Warehouse' })).toHaveAccessibleDescription(/Store/);
  await press(page, 'OK');
  await expect(page.getByText('Nails').first()).toBeVisible();
  const items = [{ product, quantity: 2, warehouse: store }];
  await ask('warehouseReceipt/quick', { dateTime, invoice: sale, items });
  await saveAfter('delivered or corrected meanwhile', 'warehouseReceipt/save');

  await page.goto(`/app/${year}/sales-view/${sale.id}`);
  for (const name of ['Invoice receipt', 'Add receipt', 'Cash desk']) await press(page, name);
  await expect(page.getByRole('group', { name: 'Cash desk' }).locator('.lg-choice-label')).toBeVisible();
  const paid = {
    transactions: [{ type: ReceiptTransactionType.Cash, cash, amount: 200 }],
    items: [{ contact, amount: 200 }],
  };
  await ask('receipt/save', { id: 0, dateTime, receiptType2: ReceiptType.Receive, ...paid, invoice: sale });
  await saveAfter('paid or corrected meanwhile', 'receipt/save');

  const bigLine = { ...line, unitPrice: 500 };
  const big = await ask('sales/saveApproved', { contact, dateTime, items: [bigLine], number: '200' });
  await page.goto(`/app/${year}/installment-agreement`);
  // The number means this sale, not the earlier one over 200.
  await page.getByRole('combobox', { name: 'Invoice' }).fill('200');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Note' }).fill('As agreed');
  await ask('receipt/save', { id: 0, dateTime, receiptType2: ReceiptType.Receive, ...paid, invoice: big });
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
  await expect(page.getByText(/Date must be between/).first()).toBeVisible();

  const { business, basisMark } = await read();
  const { calendar, taxRate, accountingMethod } = business;
  const more = { useInventorySystem: false, inventoryMethod: 0, supportMultiCurrency: true, otherCurrencies: 'USD' };
  const methods = { calendar, tax: taxRate, accountingMethod, taxProducts: false, stateMark: basisMark };
  await ask('business/updateSetting', { ...methods, ...more });
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByRole('combobox', { name: 'Currency' }).click();
  await expect(page.getByRole('option', { name: /USD/ })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.getByRole('navigation').getByText('Warehouse', { exact: true }).click();
  await expect(page.getByText('Wastage', { exact: true })).toBeVisible();
  await expect(page.getByText('Warehouse receipts', { exact: true })).toBeHidden();
  await page.keyboard.press('Escape');

  await endOn(`${new Date().getFullYear() + 1}-03-20`);
  await page.keyboard.press('F8');
  await expect(page).toHaveURL(new RegExp(`/app/${key}y1/receive/\\d+$`));
});
