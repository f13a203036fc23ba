/*
 * Checks receipts, payments, expenses, transfers and cheques as a user types them, mostly by
 * keyboard. Most tests first create a contact with a unique mark, which later finds their own
 * records among those of others. The shared helpers fill a form in the usual order: pick or type a
 * field, add a means of payment, then save and read back the stored record. Tests that need
 * currencies work in a business of their own, so that rates and balances start out known.
 */
import { devices, expect, type Locator, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { openPage, post, signedOut, speak } from './session';
import { today, trade } from './trade';

/** A contact of the demo company whose name nobody else knows. */
async function stranger(page: Page) {
  await speak(page, 'en');
  await openPage(page, 'banks');
  const mark = String(Date.now()).slice(-6) + Math.floor(Math.random() * 900 + 100);
  const [{ category }] = (await post(page, 'contact/activeList', { take: 1 })).data;
  return { mark, contact: await post(page, 'contact/save', { displayName: `Payer ${mark}`, category, active: true }) };
}

const button = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true });
const group = (page: Page, name: string) => page.getByRole('group', { name, exact: true });
/**
 * Only the beginning of the label is compared, as more may follow the word Amount.
 */
const amountIn = (place: Locator) => place.getByRole('textbox', { name: /^Amount/ });
/**
 * Dialogs can lie on each other; the last one in the document is taken as the uppermost.
 */
const top = (page: Page) => page.getByRole('dialog').last();

async function pick(page: Page, select: Locator, name: string): Promise<void> {
  await select.fill(name);
  // Enter takes the option on offer at that moment. Pressed before the list has followed the
  // typing, it could choose somebody else.
  await expect(page.getByRole('listbox').getByRole('option').first()).toContainText(name);
  await page.keyboard.press('Enter');
}

async function type(box: Locator, text: string): Promise<void> {
  await box.fill(text);
  // Leaving the field with Tab makes the form take over the value and work out what depends on it.
  await box.press('Tab');
}

async function add(page: Page, kind: string): Promise<void> {
  // The pattern fits both receipts and payments, so one helper serves the two forms.
  await page.getByRole('button', { name: /^Add (receipt|payment)$/ }).press('Enter');
  await button(top(page), kind).press('Enter');
}

/** Answers the record as the server has stored it. */
async function save(page: Page, how = () => page.keyboard.press('F8')) {
  // The pattern wants /save at the end of the address or before a query, so saveApproved does not
  // match. Waiting begins before the key is pressed, or a quick answer would be missed.
  const [answer] = await Promise.all([page.waitForResponse(/\/save(\?|$)/), how()]);
  // Saving exchange rates shows a similar message; the lookbehind keeps "rates saved." from
  // passing for the record's own.
  await expect(page.getByText(/(?<!rates )saved\.$/i)).toBeVisible();
  return answer.json();
}

async function command(page: Page, name: string): Promise<void> {
  // Cells are counted over the whole table body, so this clicks the fourth cell of the first row.
  // The list must have been narrowed to the wanted cheque before.
  await page.locator('tbody').getByRole('gridcell').nth(3).click();
  await button(page, 'Actions').click();
  await button(top(page), name).click();
}

test('money for several installments pays them after one question', async ({ page }) => {
  const { contact } = await stranger(page);
  const date = await today(page);
  const terms = { date, contact, loan: 3000, formula: 1, annualInterestRate: 0, installmentCount: 3 };
  // Three items share one date object, which does no harm because they are only turned into JSON.
  const agreement = await post(page, 'installment/save', { ...terms, items: Array(3).fill({ date }) });
  await post(page, 'installment/setInProgress', agreement);
  await openPage(page, `installment-agreement-view/${agreement.id}`);
  await button(page, 'Actions').first().click();
  await page.getByRole('menuitem', { name: 'Receipt', exact: true }).click();
  // At no interest the loan of 3,000 falls into three parts of 1,000, so this sum covers all
  // three.
  await type(amountIn(group(page, 'Row 1')), '3000');
  await add(page, 'Cash desk');
  await save(page);
  // The receipt was opened from the first installment, so the question is only about the two
  // others that the money reaches.
  await expect(top(page)).toContainText('Mark installments 2, 3 as received?');
  await button(page, 'Yes').click();
  // The question is gone and the receipt's dialog is left, which Escape then closes.
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('row').filter({ hasText: 'Paid' })).toHaveCount(3);
});

test('a receipt by cash and cheque is typed, and the cheque goes to the bank, back, and on to a vendor', async ({
  page,
}) => {
  const { mark, contact } = await stranger(page);
  // Any contact but the new one will do: it is put in first so that correcting it can be tested.
  const [wrong] = (await post(page, 'contact/activeList', { filter: ['id', '<>', contact.id], take: 1 })).data;
  await openPage(page, `receive?contact=${wrong.id}`);
  const who = page.getByRole('combobox', { name: 'Contact' });
  await expect(who).toHaveAccessibleDescription(new RegExp(wrong.code));
  // Filling the contact from the address must not count as a change by the user.
  await expect(page.getByText('Not saved')).toBeHidden();
  await expect(amountIn(group(page, 'Row 1'))).toBeFocused();
  // A line break in typed text is pressed as Enter, which moves on to the next field.
  await page.keyboard.type('5000\n');
  await expect(button(page, 'Add receipt')).toBeFocused();
  await add(page, 'Cash desk');
  await expect(group(page, 'Cash desk').getByRole('combobox')).toBeFocused();
  // The first Enter accepts the cash desk already chosen, then 2000 replaces the proposed amount.
  await page.keyboard.type('\n2000\n');
  // Only 2,000 of the 5,000 is accounted for, so the receipt cannot be saved yet.
  await expect(button(page, 'Save')).toBeDisabled();
  await expect(button(page, 'Add receipt')).toBeFocused();
  await add(page, 'Check');
  // The new part is offered the remainder: 5,000 − 2,000 = 3,000.
  await expect(amountIn(group(page, 'Check'))).toHaveValue('3,000');
  // The cheque follows when the contact is corrected.
  await pick(page, who, mark);
  // A cheque needs its number, so F8 leads to that field instead of saving, and the typing below
  // lands there.
  await page.keyboard.press('F8');
  await expect(group(page, 'Check').getByLabel('Number')).toBeFocused();
  await page.keyboard.type(mark);
  const receipt = await save(page);
  // The payer has to be the corrected contact, not the one the form was opened with.
  expect(receipt.transactions).toMatchObject([
    { amount: 2000 },
    { check: { number: mark, payer: { id: contact.id } } },
  ]);
  await expect(group(page, 'Check').getByLabel('Number')).toBeFocused();
  await expect(page.getByText('Not saved')).toBeHidden();
  await page.keyboard.type('\n\n');
  await expect(button(page, 'Save')).toBeFocused();

  await openPage(page, `received-checks?n=${mark}`);
  // A locator is looked up anew at each use, so this one stays good after the list is opened again
  // further down.
  const row = page.getByRole('row', { name: new RegExp(`Payer ${mark}`) });
  await command(page, 'Deposit check');
  await pick(page, top(page).getByRole('combobox', { name: 'Deposit bank' }), '0001');
  await button(top(page), 'OK').click();
  await expect(row).toContainText('In collection');
  await command(page, 'Clear received check');
  await top(page).getByLabel('Date').press('Enter');
  await expect(row).toContainText('Cleared');
  await command(page, 'View transactions');
  // Three documents have touched the cheque so far: its receipt, the deposit and the clearing.
  await expect(top(page).locator('app-document-list-view')).toHaveCount(3);

  await openPage(page, `receive/${receipt.id}`);
  // Once the cheque has cleared, the receipt may no longer change its amount or drop it.
  await expect(amountIn(group(page, 'Check'))).not.toBeEditable();
  await expect(button(group(page, 'Check'), 'Delete')).toBeHidden();

  await openPage(page, `received-checks?n=${mark}`);
  // A cleared cheque has to be open again before it can be handed on to a vendor.
  await command(page, 'Set check back to open');
  await button(page, 'Yes').click();
  await expect(row).not.toContainText('Cleared');

  await openPage(page, `pay?contact=${contact.id}`);
  await add(page, 'Endorsed check');
  await top(page).getByRole('textbox').fill(mark);
  await page.keyboard.press('Enter');
  // Nobody typed this amount; the row took it from the endorsed cheque.
  await expect(amountIn(group(page, 'Row 1'))).toHaveValue('3,000');
  await save(page);

  await openPage(page, `received-checks?n=${mark}`);
  await command(page, 'Take back endorsed check');
  // The dialog already names the contact to whom the cheque was passed.
  await expect(top(page).getByRole('combobox', { name: 'Contact' })).toHaveAccessibleDescription(new RegExp(mark));
  await top(page).getByLabel('Note').fill('Bounced');
  await button(top(page), 'OK').click();
  await expect(row).toContainText('Returned');
});

test('a list of cheques stands on the same tab again after a look at a payer’s card', async ({ page }) => {
  await speak(page, 'en');
  await openPage(page, 'received-checks');
  await page.getByRole('tab', { name: 'Cleared' }).click();
  await page.locator('tbody').getByRole('link').first().click();
  await expect(page).toHaveURL(/contact-card/);
  // F10 goes back from the card to the list, which must remember its tab.
  await page.keyboard.press('F10');
  await expect(page.getByRole('tab', { name: 'Cleared', selected: true })).toBeVisible();
});

test('the average due date is that of the cheques chosen for it alone', async ({ page }) => {
  await speak(page, 'en');
  await openPage(page, 'received-checks');
  const rows = page.locator('tbody tr');
  // The first row is selected as soon as the list opens. Waiting for that makes sure it is there
  // to be wrongly counted.
  await expect(rows.first()).toHaveAttribute('aria-selected', 'true');
  await button(page, 'Average due date').click();
  await page.keyboard.press('Enter');
  // Places count from zero, so these are the second and third rows. Were the first row's selection
  // carried over, the dialog would list three cheques and not two.
  for (const place of [1, 2]) await rows.nth(place).getByRole('checkbox').click();
  await button(page, 'OK').click();
  await expect(page.getByRole('dialog').locator('tbody tr')).toHaveCount(2);
});

test('an expense is found item by item, viewed, copied and deleted', async ({ page }) => {
  const { mark } = await stranger(page);
  await openPage(page, 'expense');
  await type(page.getByLabel('Description').first(), mark);
  for (const [place, account] of ['اجاره', 'تلفن و اینترنت'].entries()) {
    // The form starts with one row, so a row is added only from the second account on.
    if (place) await button(page, 'Add row').click();
    await type(group(page, `Row ${place + 1}`).getByRole('combobox'), account);
    await type(amountIn(group(page, `Row ${place + 1}`)), '700');
  }
  await add(page, 'Bank');
  // The save waits until the bank has its description with a four-digit code, the sign that an
  // account has been filled in.
  await expect(group(page, 'Bank').getByRole('combobox')).toHaveAccessibleDescription(/\d{4}/);
  const { id } = await save(page);

  await openPage(page, `expense/${id}?action=copy`);
  // Two items of 700 make 1,400, and the copy brings the bank's part along.
  await expect(amountIn(group(page, 'Bank'))).toHaveValue('1,400');
  // The rows repeat the old description, and follow the new one.
  await page.getByLabel('Description').first().fill(`${mark} again`);
  const copy = await save(page);
  // A new id shows that the copy became a record of its own and did not overwrite the original.
  expect(copy.id).not.toBe(id);
  expect(copy.items.map(({ description }: any) => description)).toEqual(Array(2).fill(`${mark} again`));
  // An expense is not an ordinary payment, so opening its id there ends at the list of payments.
  await openPage(page, `pay/${id}`);
  await expect(page).toHaveURL(/pay-list$/);

  await openPage(page, 'expenses');
  await page.getByRole('tab', { name: 'Items' }).click();
  await page.getByRole('textbox', { name: /Description/ }).fill(mark);
  const rows = page.locator('tbody').getByRole('row');
  // The original and its copy have two items each, which gives four rows.
  await expect(rows).toHaveCount(4);
  await rows.nth(1).getByRole('checkbox').click();
  await button(page, 'View').click();
  await expect(top(page).getByRole('heading', { name: 'Expense' })).toBeVisible();
  // Two items and the bank's part carry an amount each.
  await expect(amountIn(top(page))).toHaveCount(3);
  await page.keyboard.press('Escape');
  await button(page, 'Delete').click();
  await button(page, 'Yes').click();
  // One item was ticked, but its whole expense is deleted: 4 − 2 = 2 rows remain.
  await expect(rows).toHaveCount(2);
});

test('a receipt says whose money it holds once its invoice has got another customer', async ({ page }) => {
  // Both contacts are made through the same page, so they are created one after the other and not
  // at once.
  const [former, next] = [await stranger(page), await stranger(page)];
  const { products } = await trade(page, 1);
  const dateTime = await today(page);
  const items = [{ product: products[0], quantity: 1, unitPrice: 5000 }];
  const sale = await post(page, 'sales/saveApproved', { contact: former.contact, dateTime, items });
  const cash = await post(page, 'cash/save', { name: `Till ${former.mark}`, currency: sale.currency });
  const transactions = [{ type: 1, cash, amount: 1000 }];
  const { id } = await post(page, 'receipt/save', { invoice: sale, receiptType2: 1, dateTime, transactions });
  // The invoice is saved again with only its contact changed. The receipt above was booked before
  // that and still belongs to the former customer.
  await post(page, 'sales/saveApproved', { ...sale, contact: next.contact });

  await openPage(page, `receive/${id}`);
  const booked = page.getByText(`Booked on the account of “Payer ${former.mark}”; saving moves it`);
  await expect(booked).toContainText(`Payer ${next.mark}`);
  // Saving without any edit is enough to move the money to the invoice's present customer.
  expect((await save(page)).items).toMatchObject([{ contact: { id: next.contact.id } }]);
  await expect(booked).toBeHidden();
});

test('the next receipt finds the balance that the last one has left', async ({ page }) => {
  const { mark } = await stranger(page);
  await openPage(page, 'receive');
  const row = group(page, 'Row 1');
  await pick(page, row.getByRole('combobox', { name: 'Contact' }), mark);
  await type(amountIn(row), '4321');
  await add(page, 'Cash desk');
  await expect(group(page, 'Cash desk').getByRole('combobox')).toHaveAccessibleDescription(/\d{4}/);
  await save(page);
  // F4 starts an empty receipt in the same page, without a reload, so a balance remembered from
  // before the save would show up here.
  await page.keyboard.press('F4');
  await expect(amountIn(row)).toHaveValue('0');
  await pick(page, row.getByRole('combobox', { name: 'Contact' }), mark);
  // The amount just received is now offered as the contact's balance.
  await expect(row.getByRole('button', { name: /^4,321/ })).toBeVisible();
});

test('a transfer is typed by keys alone, and going back corrects its bank, not its amount', async ({ page }) => {
  const { mark } = await stranger(page);
  const [wrong, right, target] = ['Wrong', 'Right', 'Target'].map((name) => `${name}${mark}`);
  for (const name of [wrong, right, target]) await post(page, 'bank/save', { name, currency: 'IRR' });
  await openPage(page, 'transfer');
  const from = page.getByRole('region', { name: 'From', exact: true });
  await expect(from.getByRole('combobox')).toBeFocused();
  // Each Enter confirms a field and moves on: source bank, amount, target bank, then the Save
  // button.
  await page.keyboard.type(`${wrong}\n5000000\n${target}\n`);
  await expect(button(page, 'Save')).toBeFocused();
  // Shift+Tab steps back from the amount to the bank before it.
  await amountIn(from).press('Shift+Tab');
  await page.keyboard.type(`${right}\n`);
  await expect(amountIn(from)).toBeFocused();
  // The amount was typed while the wrong bank was chosen and has to survive the correction on both
  // sides.
  const sides = { fromBank: { name: right }, fromAmount: 5e6, toBank: { name: target }, toAmount: 5e6 };
  expect(await save(page)).toMatchObject(sides);
});

test.describe('in two currencies', () => {
  test.use({ storageState: signedOut });

  test('a balance is paid in dollars, and a transfer keeps what the statement says has come in', async ({ page }) => {
    const { year } = await ownBusiness(page, { supportMultiCurrency: true, otherCurrencies: 'USD' });
    const ask = (path: string, body?: object) => call(page, path, body, year);
    const [category] = await ask('category/list/3');
    const contact = await ask('contact/save', { displayName: 'Ali', category });
    const bank = await ask('bank/save', { name: 'Rials', currency: 'IRR' });
    for (const name of ['Dollars', 'Reserve']) await ask('bank/save', { name, currency: 'USD' });
    // The contact is paid 5,000,000 rials and so owes that much; the dollar receipt below settles
    // this debt.
    const lent = { items: [{ contact, amount: 5e6 }], transactions: [{ type: 3, bank, amount: 5e6 }] };
    await ask('payment/save', { dateTime: '2026-05-01T00:00:00', receiptType2: 2, ...lent });
    await speak(page, 'en');

    await page.goto(`/app/${year}/receive?contact=${contact.id}`);
    // The date is in the Persian calendar and means 22 May 2026, after the payment and before the
    // statement.
    await type(page.getByRole('textbox', { name: 'Date' }), '1405/03/01');
    await page.getByRole('combobox', { name: 'Currency' }).click();
    await page.getByRole('option', { name: /USD/ }).click();
    // The new business has no dollar rate yet, so choosing the currency asks for one at once.
    await expect(top(page)).toContainText('There is no rate for USD');
    await type(top(page).getByRole('textbox').first(), '500000');
    await button(top(page), 'Save').click();
    await expect(page.getByText('with other currencies, at the day’s rates')).toBeVisible();
    // 5,000,000 rials at 500,000 to the dollar are 10.00 dollars; clicking the balance takes it
    // over as the amount.
    await page.getByRole('button', { name: /^10.00 Dr/ }).click();
    await expect(amountIn(group(page, 'Row 1'))).toHaveValue('10.00');
    await add(page, 'Check');
    await group(page, 'Check').getByLabel('Number').fill('1');
    const { transactions, items } = await save(page);
    // A receipt in dollars brings the balance of a debt made in rials to exactly zero.
    expect([transactions[0].check.currency, items[0].contact.balance]).toEqual(['USD', 0]);

    const statement = { dateTime: '2026-06-01T00:00:00', amount: 1_000_123, description: 'In', reference: '9', bank };
    // btoa throws on characters beyond Latin-1, so Persian text could not be passed this way. Its
    // output may contain signs with a meaning in addresses, hence the second encoding.
    await page.goto(`/app/${year}/transfer?st_data=${encodeURIComponent(btoa(JSON.stringify(statement)))}`);
    const [from, to] = ['From', 'To'].map((name) => page.getByRole('region', { name, exact: true }));
    await pick(page, from.getByRole('combobox'), 'Dollars');
    // 1,000,123 / 500,000 is 2.000246, shown as 2.00. Reckoned back, that would be 1,000,000, so
    // the amount that came in must stay as the statement has it.
    await expect(amountIn(from)).toHaveValue('2.00');
    await expect(amountIn(to)).toHaveValue('1,000,123');
    await save(page);
    // The statement is still in the address, so the reload starts the same transfer afresh.
    await page.reload();
    await pick(page, from.getByRole('combobox'), 'Reserve');
    await expect(amountIn(to)).toHaveValue('1,000,123');
    await type(amountIn(from), '3');
    // Typing an amount by hand does change the other side: 3 × 500,000 = 1,500,000.
    await expect(amountIn(to)).toHaveValue('1,500,000');

    await button(page, 'Exchange rates').click();
    await type(top(page).getByRole('textbox').first(), '600000');
    await top(page)
      .getByRole('button', { name: /^(OK|Save)$/ })
      .click();
    // The new rate is applied to the amount already typed: 3 × 600,000 = 1,800,000.
    await expect(amountIn(to)).toHaveValue('1,800,000');
    // The reference of the statement is kept even though its amount has been replaced.
    expect(await save(page)).toMatchObject({ fromCurrencyRate: 600_000, toAmount: 1_800_000, toReference: '9' });
  });

  test('a stored sum in rials comes back whole from other currencies, and what is typed there stays', async ({
    page,
  }) => {
    const { year } = await ownBusiness(page, { supportMultiCurrency: true, otherCurrencies: 'USD,IRT' });
    const ask = (path: string, body?: object) => call(page, path, body, year);
    await ask('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 620_000 }] });
    const [category] = await ask('category/list/3');
    const contact = await ask('contact/save', { displayName: 'Ali', category });
    const bank = await ask('bank/save', { name: 'Rials', currency: 'IRR' });
    // The odd sum is chosen so that it cannot be divided by ten without a remainder.
    const paid = { items: [{ contact, amount: 4_000_005 }], transactions: [{ type: 3, bank, amount: 4_000_005 }] };
    const { id } = await ask('receipt/save', { dateTime: '2026-05-01T00:00:00', receiptType2: 1, ...paid });
    await speak(page, 'en');
    await page.goto(`/app/${year}/receive/${id}`);
    const amount = amountIn(group(page, 'Row 1'));
    // Each turn starts from the currency the last one left, so the order of the calls below is
    // part of the test.
    const turnTo = async (currency: RegExp, expected: string) => {
      await page.getByRole('combobox', { name: 'Currency' }).click();
      await page.getByRole('option', { name: currency }).click();
      await expect(amount).toHaveValue(expected);
    };
    // 4,000,005 / 10 is 400,000.5, rounded to 400,001.
    await turnTo(/IRT/, '400,001');
    // The figure is kept and only gets decimals; the dollar rate set above is not applied to it.
    await turnTo(/USD/, '400,001.00');
    // Multiplying the rounded figure would give 4,000,010. The stored sum has to come back
    // instead.
    await turnTo(/IRR/, '4,000,005');
    await turnTo(/USD/, '4,000,005.00');
    await type(amount, '400000');
    // The typed 400,000 stays. Going back to the stored sum would show 400,001 here, as in the
    // first turn.
    await turnTo(/IRT/, '400,000');
  });
});

test.describe('on a phone', () => {
  // Only these four settings are taken: the device also names a default browser, which Playwright
  // does not accept inside a describe group.
  const { viewport, userAgent, isMobile, hasTouch } = devices['Pixel 7'];
  test.use({ viewport, userAgent, isMobile, hasTouch });

  test('a cheque is written and cleared', async ({ page }) => {
    const { mark, contact } = await stranger(page);
    await openPage(page, `pay?contact=${contact.id}`);
    const amount = amountIn(group(page, 'Row 1'));
    // A place that is not visible has no box, and the test then fails here.
    const fromTop = async (place: Locator) => (await place.boundingBox())!.y;
    // The second figure takes the place of the first, and neither is typed out of sight.
    for (const keys of [
      ['5', 'OK'],
      ['8', '0', 'OK'],
    ]) {
      await amount.tap();
      // The field must end up more than 48 pixels above the display of the keypad, so that it
      // stays in sight. Polling leaves time for the scrolling.
      await expect
        .poll(async () => (await fromTop(top(page).getByRole('status'))) - (await fromTop(amount)))
        .toBeGreaterThan(48);
      for (const key of keys) await button(top(page), key).tap();
    }
    await button(page, 'Add payment').tap();
    await button(top(page), 'Check').tap();
    await group(page, 'Check').getByLabel('Number').fill(mark);
    // A phone has no F8 key, so the button is tapped instead.
    const { transactions } = await save(page, () => button(page, 'Save').tap());
    // The amount is 80 and not 580, since the second entry replaced the 5. The bank was never
    // chosen and is the default one.
    expect(transactions[0].check).toMatchObject({
      amount: 80,
      payee: contact.displayName,
      payBank: { isDefault: true },
    });

    await openPage(page, 'paid-checks');
    await page.getByRole('textbox', { name: 'Search' }).fill(mark);
    const row = page.locator('app-paid-check-list-view');
    // The search must leave one cheque before the tap, or another could be cleared.
    await expect(row).toHaveCount(1);
    await row.tap();
    await button(top(page), 'Clear paid check').tap();
    await button(page, 'OK').tap();
    await expect(row).toContainText('Cleared');
  });
});
