/*
 * Sets up a buyer and products over the server's API for tests that need something to sell. The
 * page is opened first and the posts go through it; the records the server already has serve as
 * patterns for the new ones.
 */
import type { Page } from '@playwright/test';
import { openPage, post, speak } from './session';

/** A customer, and products at 1,000 with 10 % tax, sold by the box of ten; nobody else knows their names. */
export async function trade(page: Page, count: number) {
  await speak(page, 'en');
  await openPage(page, 'banks');
  // Six digits of the clock in milliseconds and a number from 100 to 999 make nine digits:
  // 1700000123456 and 407 give 123456407.
  const mark = String(Date.now()).slice(-6) + Math.floor(Math.random() * 900 + 100);
  const first = async (area: string) => (await post(page, `${area}/activeList`, { take: 1 })).data[0];
  const { category } = await first('contact');
  const contact = await post(page, 'contact/save', { displayName: `Buyer ${mark}`, category, active: true });
  const like = { ...(await first('product')), id: 0, code: '', priceList: [], imageKey: '' };
  const sold = { mainUnit: 'box', subUnit: 'piece', conversionFactor: 10, salesPrice: 1000, salesTax: 10 };
  const products: any[] = [];
  // Eight letters are the limit: a count of 12 would still give 8 products.
  for (const letter of 'abcdefgh'.slice(0, count)) {
    const names = { name: `Bolt ${mark}${letter}`, barcode: `${mark}${products.length}`, salesInfo: '' };
    // The order of the spreads matters: the copied product comes first, so that the prices, units
    // and names override it.
    products.push(await post(page, 'product/save', { ...like, ...sold, ...names }));
  }
  return { contact, products };
}

/**
 * The Swedish format is year-month-day, as in 2026-05-01, and the day is that of the browser's
 * time zone.
 */
export const today = (page: Page) => page.evaluate(() => `${new Date().toLocaleDateString('sv')}T00:00:00`);
