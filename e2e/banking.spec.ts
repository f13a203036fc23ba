/*
 * Takes a business of its own through online banking and inquiries, in English. The first test
 * prepares a contact, a bank account and money through the API, connects the account, pays a
 * contact and a bill, and then compares the statement with the books. Its steps build on each
 * other: the payment recorded with the transfer is what the statement later matches, and the fee
 * that has no match is recorded from there. The second test follows the price of an inquiry in the
 * balance of tokens.
 */
import { expect, type Locator, type Page, type Route, test } from '@playwright/test';
import { ReceiptTransactionType, ReceiptType } from '../common/enums';
import { call, ownBusiness } from './newcomer';
import { signedOut, speak } from './session';

test.use({ storageState: signedOut });

const button = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true });
/**
 * Matches the start of the name, for boxes whose name goes on after the label.
 */
const box = (place: Page | Locator, name: string) => place.getByRole('textbox', { name: new RegExp(`^${name}`) });
/**
 * Dialogs stack up, and the last in the page is taken as the one on top. It is looked up at each
 * use, so the same call means another dialog once one opens or closes.
 */
const top = (page: Page) => page.getByRole('dialog').last();

test('an account is connected, pays a contact and a bill, and its statement leads to the books', async ({ page }) => {
  test.slow();
  const { year } = await ownBusiness(page);
  const post = (path: string, body?: object) => call(page, path, body, year);
  const [category] = await post('category/list/3');
  const contact = await post('contact/save', { displayName: 'Sara Rad', category });
  const bank = await post('bank/save', { name: 'Mellat', currency: 'IRR', accountNumber: '4410' });
  // The item and the transaction carry the same 9,000,000, so the receipt balances and the bank
  // account has money to pay from.
  const money = {
    items: [{ contact, amount: 9e6 }],
    transactions: [{ type: ReceiptTransactionType.Bank, bank, amount: 9e6 }],
  };
  await post('receipt/save', { dateTime: '2026-03-21T00:00:00', receiptType2: ReceiptType.Receive, ...money });
  await speak(page, 'en');
  await page.goto(`/app/${year}/banking`);

  await expect(button(page, 'Bank statement')).toBeDisabled();
  await button(page, 'Connect to bank').click();
  const [login] = await Promise.all([page.waitForEvent('popup'), top(page).getByText('Mellat').click()]);
  await button(login, 'Allow').click();
  // Accepts 1:00:00 or anything within 59 minutes, so a connection of one hour that has just
  // begun.
  await expect(page.getByRole('timer')).toHaveText(/^(1:00|59):/);

  await button(page, 'Transfer within the bank').click();
  await button(page, 'Select contact').click();
  await top(page).getByText('Sara Rad').click();
  await button(top(page), 'Add').click();
  await top(page).getByRole('combobox').fill('Mellat');
  // The answer to the first save is lost, and the number corrected before the next.
  const lose = async (route: Route) => {
    // The server stores the number before the connection breaks, so the page takes for failed what
    // was in fact saved.
    await route.fetch();
    await route.abort('connectionreset');
  };
  await page.route('**/contact/updateBankAccounts*', lose, { times: 1 });
  await box(top(page), 'Account number').fill('554');
  // Closing with a number typed asks first, and "No" keeps the dialog with its text.
  await page.keyboard.press('Escape');
  await button(top(page), 'No').click();
  await button(top(page), 'Save').click();
  await expect(page.locator('.lg-notice.error')).toContainText('gave no answer');
  await box(top(page), 'Account number').fill('555');
  await button(top(page), 'Save').click();
  // Exactly one number may exist: 555 has to replace the stored 554, not join it.
  await expect(button(top(page), 'Edit')).toHaveCount(1);
  await top(page).getByRole('button', { name: /555/ }).click();
  // Changed by hand after the choice of 555, so the confirmation must show what the box holds now,
  // 556.
  await box(page, 'Account number').fill('556');
  await box(page, 'Amount').fill('1000');
  await box(page, 'Note').fill('Rent');
  await page.getByRole('switch', { name: 'Record in the books' }).click();
  await button(page, 'OK').click();
  await expect(top(page)).toContainText(/Sara Rad.*556.*1,000/);
  await expect(top(page)).not.toContainText('555');
  // A second click on the button mustn't pay twice. The list below may return up to five payments,
  // and the comparison accepts exactly one.
  await button(top(page), 'OK').dblclick();
  await expect(top(page)).toContainText('Payment');
  expect((await post('payment/list', { take: 5 })).data).toMatchObject([{ amount: 1000, description: 'Rent' }]);
  await page.reload();

  await button(page, 'Bill lookup').click();
  await button(page, 'Gas bill').click();
  await box(page, 'Subscription number').fill('12345678');
  await page.keyboard.press('Enter');
  await button(page, 'Pay').click();
  await expect(box(page, 'Note')).toHaveValue(/^Gas bill payment - 12345678 - \(From /);
  await page.getByRole('switch', { name: 'Record in the books' }).click();
  const payId = await box(page, 'Payment ID').inputValue();
  // The added zero has to survive up to the confirmation, which it wouldn't if the ID were handled
  // as a number.
  await box(page, 'Payment ID').fill(`0${payId}`);
  await button(page, 'Pay').click();
  await expect(top(page)).toContainText(`0${payId}`);
  await expect(top(page)).not.toContainText('Amount');
  await button(top(page), 'OK').click();
  await expect(top(page)).toContainText('The transfer was made.');
  await page.reload();

  await button(page, 'Bank statement').click();
  await page.getByRole('checkbox', { name: 'Match with the books' }).check();
  const line = (text: string) => page.getByRole('listitem').filter({ hasText: text });
  await expect(button(line('Transfer within the bank'), 'Payment: Rent')).toBeVisible();
  await button(line('Service fee'), 'Not found in the books').click();
  const [editor] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('menuitem', { name: 'Record payment', exact: true }).click(),
  ]);
  const amount = box(editor, 'Amount').first();
  // The amount is carried over from the line of the statement.
  await expect(amount).toHaveValue('120,000');
  await editor.getByRole('combobox', { name: 'Contact' }).click();
  await editor.getByRole('option', { name: 'Sara Rad' }).click();
  await editor.keyboard.press('F8');
  // The address ends in an id only once the payment is stored, so the reload has to wait for it.
  await expect(editor).toHaveURL(/\/pay\/\d+$/);

  // Loaded again, the editor shows the stored payment; neither it nor the statement offers the line again.
  await editor.reload();
  await expect(amount).toHaveValue('120,000');
  // Stands for coming back to this tab, upon which the statement looks up its matches again.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(line('Service fee').getByRole('button')).toHaveText('Payment: Service fee');
});

test('an inquiry takes a masked number and costs its tokens', async ({ page }) => {
  const { year } = await ownBusiness(page);
  await speak(page, 'en');
  await page.goto(`/app/${year}/inquiry`);
  const credit = page.locator('app-app-header').getByText(/\d+ tokens/);
  // Reads the leading number only: "30 tokens" gives 30, and after the inquiry 28 is expected.
  const before = parseInt(await credit.innerText());
  await page.getByRole('button', { name: 'Card number to IBAN' }).click();
  // Typed key by key, so that the mask takes part. Eight digits of sixteen are refused, and as the
  // final balance is only two lower, the attempt cost nothing.
  await box(page, 'Card number').pressSequentially('60379911');
  await page.keyboard.press('Enter');
  await expect(box(page, 'Card number')).toHaveAttribute('aria-invalid', 'true');
  // Puts the cursor behind the digits already there, so the other eight complete the number.
  await page.keyboard.press('End');
  await page.keyboard.type('11111112');
  await page.keyboard.press('Enter');
  await expect(page.getByText(/^IR\d\d0170000000000111111111$/)).toBeVisible();
  await expect(credit).toHaveText(`${before - 2} tokens`);
  await page.reload();
  // After a reload the balance comes from the server, so the price was really charged and not just
  // shown.
  await expect(credit).toHaveText(`${before - 2} tokens`);
});
