/*
 * Each kind of printable record gets a test that saves a form under a fresh name, opens a screen
 * where that kind is printed, picks the form and expects a PDF. A table pairs the kinds with one
 * of three ways of printing and with the address to open, and the loop at the end turns its
 * entries into tests. All three ways end in the same choice of a form by its name.
 */
import { expect, test, type Page } from '@playwright/test';
import { PrintFormType } from '../common/print/form-type';
import type { Translator } from '../common/localization/translator';
import { createNew } from '../common/print/template-kinds';
import { call } from './newcomer';
import { demoYear, ownWord, speak } from './session';

// A form that was designed for a kind of record is offered wherever such records are printed.

const english = { translate: (text: string) => text } as Translator;
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Chooses the form in the popup before the print, and confirms it. */
async function choose(page: Page, form: string, confirm: string): Promise<void> {
  const popup = page.getByRole('dialog', { name: 'Print settings' });
  await popup.getByRole('combobox', { name: 'Template' }).click();
  await page.getByRole('option', { name: form }).click();
  // A list's own button can bear the same name as the one that confirms, so the last match on the
  // page is pressed.
  await button(page, confirm).last().click();
}
const onPage = async (page: Page, form: string) => {
  await button(page, 'Print').last().click();
  await choose(page, form, 'OK');
};
const onList = async (page: Page, form: string) => {
  await page.getByRole('row').nth(3).getByRole('checkbox').check();
  await button(page, 'More').first().click();
  await button(page, 'Print').click();
  await choose(page, form, 'Print');
};
const asLabels = async (page: Page, form: string) => {
  await page.getByRole('checkbox', { name: 'Template' }).check();
  await page.getByRole('combobox', { name: 'Template' }).click();
  await page.getByRole('option', { name: form }).click();
  await page.getByRole('row').nth(3).getByRole('checkbox').first().check();
  await button(page, 'Print').click();
};

/** Where each kind is printed: a page, with the list and the field that name the record which it shows. */
const screens: Record<PrintFormType, [print: typeof onPage, path: string, list?: string, id?: string]> = {
  [PrintFormType.Invoice]: [onPage, 'sales-view/', 'sales/list'],
  [PrintFormType.WarehouseReceipt]: [onPage, 'warehouse-receipt/', 'warehouseReceipt/list'],
  [PrintFormType.Document]: [onPage, 'document/', 'document/list'],
  [PrintFormType.InstallmentAgreement]: [onPage, 'installment-agreement-view/', 'installment/list'],
  [PrintFormType.Receipt]: [onPage, 'receive/', 'receipt/list'],
  // In the payment that brought it, a cheque has a button of its own.
  [PrintFormType.Check]: [onPage, 'pay/', 'paidCheck/list', 'sourceId'],
  [PrintFormType.Contact]: [onList, 'contacts'],
  [PrintFormType.Product]: [onList, 'products'],
  [PrintFormType.ProductBarcode]: [asLabels, 'barcode-labels'],
};

for (const [type, [print, path, list, field = 'id']] of Object.entries(screens)) {
  test(`the form that was designed for a ${type} prints one`, async ({ page }) => {
    await speak(page, 'en');
    const year = await demoYear(page);
    const form = `Our ${ownWord()}`;
    // The translator hands texts back unchanged, so the form needs no language; the name is set
    // after the spread and therefore wins.
    const template = { ...createNew(type as PrintFormType, english), name: form };
    const { id } = await call(page, 'formDesigner/save', template, year);
    const records = list ? (await call(page, list, { take: 50 }, year)).data : [];
    // The first record whose field is filled gives the address: of two cheques with sourceId null
    // and 12, the second leads to pay/12. Kinds without a list open the bare path.
    await page.goto(`/app/${year}/${path}${records.find((one: any) => one[field])?.[field] ?? ''}`);

    // Listening starts before the click and is awaited only afterwards, or a quick answer could be
    // missed.
    const answer = page.waitForResponse((one) => one.url().includes('/api/print/'));
    await print(page, form);
    expect((await answer).request().postData()).toContain(String(id));
    expect((await answer).headers()['content-type']).toBe('application/pdf');
    await call(page, `formDesigner/delete/${id}`, undefined, year, 'DELETE');
  });
}
