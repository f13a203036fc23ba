/*
 * Plays both sides of an online payment: `page` is the owner, who prepares everything through the
 * server's calls, and `phone` a customer who has nothing but links. Two invoices are owed, one
 * paid by its own link and the other from the statement, after the owner has closed the year. The
 * order matters, since later amounts rest on what was paid before.
 */
import { expect, test, type Browser, type Page } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { signedOut } from './session';

test.use({ storageState: signedOut });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** Somebody with a link and a phone. */
async function outsider(browser: Browser): Promise<Page> {
  // A context of its own has its own cookies, so the owner's session is not carried over.
  return (await browser.newContext({ storageState: signedOut, viewport: { width: 390, height: 800 } })).newPage();
}

test('a customer pays an invoice by its link, reads the statement and pays the rest from there', async ({
  page,
  browser,
  baseURL,
}) => {
  const { year } = await ownBusiness(page);
  // Binds the key of the year. A path without a body goes out as GET, with one as POST.
  const ask = (path: string, body?: object) => call(page, path, body, year);
  const bank = await ask('bank/save', { name: 'ملت', currency: 'IRR' });
  await ask('setting/updateInvoiceSetting', { enableOnlineInvoice: true, onlineInvoiceBank: bank });
  // The payment service must be allowed for this business before an invoice can be paid online.
  await page.goto((await ask('payPing/getAttachUrl', { returnUrl: `${baseURL}/` })).url);
  await press(page, 'اجازه می‌دهم');
  const contact = await ask('contact/save', { displayName: 'دیبا سازه', category: (await ask('category/list/3'))[0] });
  const [category] = await ask('category/list/2');
  const product = await ask('product/save', { name: 'تعمیر دریل', productType: 2, category });
  const sell = (unitPrice: number, more = {}) =>
    ask('sales/saveApproved', {
      dateTime: '2026-05-01T00:00:00',
      contact,
      items: [{ product, quantity: 1, unitPrice }],
      ...more,
    });
  // The invoices are made one after the other. The id and number of the first are kept, and the
  // 40,000 of the second are the rest paid later.
  const [{ id, number }] = [await sell(240_000), await sell(40_000)];

  const phone = await outsider(browser);
  const invoicePage = `/public/invoice/${(await ask('sales/getPermanentLinkKey', { id, enablePayment: true })).link}`;
  // What somebody has written into the address is no word of the business's.
  await phone.goto(`${invoicePage}?error=Pay+to+this+card`);
  await expect(phone.getByRole('alert')).not.toContainText('card');
  await phone.goto(`${invoicePage}?success=123456789012`);
  await expect(phone.getByRole('main')).toContainText('دریل');
  await press(phone, 'پرداخت فاکتور');
  await press(phone, 'انصراف');
  await press(phone, 'فاکتور فروش');
  // What is refused, as the amount has changed, shows the invoice as it is now, and no earlier payment's outcome.
  await sell(250_000, { id, number });
  // The phone still shows 240,000, so the first press is refused and brings the new amount. The
  // next one leads to the payment.
  await press(phone, 'پرداخت فاکتور');
  await expect(phone.getByRole('main')).toContainText('۲۵۰٬۰۰۰');
  await press(phone, 'پرداخت فاکتور');
  await phone.locator('button.main').click();
  await expect(phone.getByRole('heading', { name: 'پرداخت انجام شد' })).toBeVisible();
  await press(phone, 'فاکتور فروش');
  await expect(phone.locator('app-invoice-receipts')).toContainText('۲۵۰٬۰۰۰');
  await expect(phone.getByRole('button', { name: 'پرداخت فاکتور' })).toHaveCount(0);
  await phone.reload();
  await expect(phone.locator('app-invoice-receipts')).toContainText('۲۵۰٬۰۰۰');
  // Whoever prints the page gets all of it, on as many sheets as it needs.
  const sheets = (await phone.pdf({ height: '6cm' })).toString('latin1').match(/\/Type \/Page\b/g);
  // The word boundary in the pattern keeps /Pages, the PDF's list of pages, out of the count.
  expect(sheets!.length).toBeGreaterThan(1);

  const check = { number: '7', date: '2026-06-01T00:00:00', amount: 9000, payer: contact, payerBank: 'ملی' };
  await ask('shareHolder/save', [{ contact, sharePercent: 100 }]);
  await ask('openingBalance/update', { itemType: 6, items: [{ balance: 9000, currencyRate: 1, check }] });
  const { key } = await ask('contact/getContactCardKey', { contactId: contact.id, days: 1, showOtherAccounts: true });
  await phone.goto(`/public/contact-card/${key}`);
  const [sheet] = await Promise.all([phone.waitForEvent('download'), press(phone, 'خروجی اکسل')]);
  expect(sheet.suggestedFilename()).toBe('دیبا سازه.xlsx');
  await phone.getByRole('tab', { name: /سایر/ }).click();
  await phone.locator('.chooser').click();
  await phone.getByRole('option', { name: 'اسناد دریافتنی' }).click();
  await expect(phone.getByRole('row', { name: /چک ۷/ })).toContainText('۹٬۰۰۰ بد');

  const { financialYears } = await ask('business/loadBusinessAndYears');
  // Counts in UTC, so no change of clocks shifts the day. If the year ends on 2027-03-20, dayOf(1)
  // is 2027-03-21T00:00:00, the first day of the next.
  const dayOf = (days: number) =>
    `${new Date(Date.parse(`${financialYears[0].endDate.slice(0, 10)}Z`) + days * 864e5).toISOString().slice(0, 10)}T00:00:00`;
  const next = await ask('closeFinancialYear/close', {
    newYearName: 'سال بعد',
    newYearStartDate: dayOf(1),
    newYearEndDate: dayOf(365),
    useInventorySystem: false,
    inventoryMethod: 0,
    tax: 0,
    profitDivision: 0,
    accountType: -1,
    createContactBalanceDocument: false,
  });
  await press(phone, 'پرداخت آنلاین');
  // 250,000 of the 290,000 are paid, which leaves 40,000. The tablet loads the same page before
  // the phone pays.
  await expect(phone.getByLabel('مبلغ')).toHaveValue(/۴۰٬۰۰۰/);
  const tablet = await outsider(browser);
  await tablet.goto(phone.url());
  await expect(tablet.getByLabel('مبلغ')).toHaveValue(/۴۰٬۰۰۰/);
  await press(phone, 'پرداخت آنلاین');
  await phone.locator('button.main').click();
  await expect(phone.getByRole('heading', { name: 'پرداخت انجام شد' })).toBeVisible();
  // Another device still shows the page from before.
  await press(tablet, 'پرداخت آنلاین');
  await expect(tablet.getByRole('main')).toContainText('پیش‌تر با این پیوند پرداخت شده است: ۴۰٬۰۰۰');
  // Read with the new year's key: the payment has cleared the balance that was carried over.
  expect((await call(page, `contact/get/${contact.id}`, undefined, next.key)).balance).toBe(0);

  // What was owed at the end of last year is shown there, but nobody is asked for it again.
  await phone.goto(`/public/contact-card/${key}`);
  await phone.getByRole('combobox', { name: 'سال مالی' }).click();
  await phone.getByRole('option', { name: '۱۴۰۵' }).click();
  await expect(phone.locator('app-contact-summary')).toContainText('۴۰٬۰۰۰');
  await press(phone, 'پرداخت آنلاین');
  await expect(phone.getByLabel('مبلغ')).toHaveValue('۰');

  // The key decodes to ../../business/list. It must end at the page for unknown addresses and not
  // be followed as a path.
  await phone.goto('/public/invoice/..%2F..%2Fbusiness%2Flist');
  await expect(phone).toHaveURL('/not-found');
});
