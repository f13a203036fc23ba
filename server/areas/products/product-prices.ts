/*
 * Reads and changes the prices of many products in one call. The reading calls look products up by
 * code, barcode or id. The changing call takes either prices typed for each product or one
 * percentage and amount for all, and runs each form in one transaction. Both forms gather the
 * names of products whose price differs from the one the sender saw, and ask about them together
 * after the loop. Typed prices are carried over to the present titles of the price lists before
 * they are compared or stored.
 */
import { barcodesIn } from '../../../common/barcodes';
import { fold } from '../../../common/fold';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { priceIn } from '../../../common/price-list';
import { Permission } from '../../../common/permission';
import { comparedCode } from '../../../common/product-codes';
import { businessAction, businessQuery, type BusinessContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { underTitlesNow } from '../../kinds/former-price-lists';
import { product } from '../../kinds/product';
import { listedNow, productSetting } from '../../kinds/settings';
import { inClosedYear } from '../../records/define-record';
import { stillThere } from '../../records/deleted';
import { askFirst, askOfRest, textOf } from '../../records/faults';
import type { Row } from '../../records/fields';
import { oneOf } from '../../records/limits';
import { askIfAlike } from '../../records/once';
import { listed } from '../../texts';

/** Prices of several products at once, for editors that hold codes or ids of their lines. */

const byCodes = (context: BusinessContext, codes: string[]) =>
  product.all(context, oneOf([...new Set(codes)].map((code) => ['code', '=', code])));

// Goes through the lists as the business has them now: a price of 0, or one in a currency that its
// list no longer has, stays out of the answer.
businessQuery('product/getPriceList', null, (context, { productCode }) => {
  return listedNow(context, product.findByCode(context, productCode).priceList);
});
// Keyed by code because the answer has an entry for each product found, not for each code sent:
// repeated codes give one entry.
businessQuery('product/getPriceLists', null, (context, { codes }) =>
  byCodes(context, codes).map(({ code, priceList }) => ({ key: code, value: listedNow(context, priceList) })),
);
businessQuery('product/getListWithPriceList', null, (context, { idList }) =>
  product.all(context, oneOf(idList.map((id) => ['id', '=', id]))),
);

/**
 * The products that the rows of a spreadsheet name, be it by the accounting code or the maker's, and in whatever capitals.
 * There may be thousands of these, so the products are read once.
 */
businessQuery('product/findByCodesOrBarcodes', null, (context, sent) => {
  // Blank codes are dropped, or an empty cell would match each product without a maker's code.
  const codes = new Set(sent.codes.map(comparedCode).filter(Boolean));
  const barcodes = new Set(sent.barcodes.map((text) => fold(text.trim())));
  // Where several products share a code, the active ones come first and then the lower id, an
  // order that the answer keeps.
  const named = context.db
    .all<{ id: number; code: string; productCode: string; barcode: string }>(
      'SELECT id, code, productCode, barcode FROM product ORDER BY active DESC, id',
    )
    .filter(
      ({ code, productCode, barcode }) =>
        [code, productCode].some((one) => codes.has(comparedCode(one))) ||
        barcodesIn(barcode).some((one) => barcodes.has(fold(one))),
    )
    .map(({ id }) => id);
  const rows = product.rows(context, [...product.seen(context, named)]);
  // Products that are not among the rows read for this caller are left out without an error.
  return named.flatMap((id) => rows.get(id) ?? []);
});

type Prices = Pick<Row<typeof product.fields>, 'salesPrice' | 'purchaseCost' | 'priceList'>;

/** Whether the prices that somebody has typed over are still those of the product. */
function isAsBefore(stored: Prices, { priceList = [], ...own }: Partial<Prices>): boolean {
  // Compares just the fields that were sent. A list price of 0 agrees with a product that has no
  // price in that list.
  const fields = Object.keys(own) as (keyof typeof own)[];
  return (
    fields.every((field) => own[field] === stored[field]) &&
    priceList.every((before) => before.price === (priceIn(stored.priceList, before)?.price ?? 0))
  );
}

/** Of the prices that were sent those that were typed: `replaced` names them, as they were before. */
const typedAlone = (replaced: Partial<Prices>, sent: Partial<Prices>): Partial<Prices> => ({
  ...(replaced.salesPrice !== undefined && { salesPrice: sent.salesPrice }),
  ...(replaced.purchaseCost !== undefined && { purchaseCost: sent.purchaseCost }),
  priceList: (sent.priceList ?? []).filter((price) => priceIn(replaced.priceList ?? [], price)),
});

/** Puts prices into the lists of a product, whose other lists stay. */
const withLists = ({ priceList: stored }: Prices, { priceList = [], ...own }: Partial<Prices>): Partial<Prices> => ({
  ...own,
  ...(priceList.length > 0 && { priceList: [...stored.filter((one) => !priceIn(priceList, one)), ...priceList] }),
});

/**
 * What one product was given. An entry with the id alone comes from a request that didn't say
 * which prices it replaced.
 */
type Typed = Partial<Prices> & { id: number };

/** Prices that are typed once more after a lost answer replace those that the lost request has written. */
function followTyped(body: { idList: number[]; replaced?: Partial<Prices>[] }, lost: Typed[] | null) {
  // Say 900 was replaced by 955, the answer was lost, and 960 is typed with 900 still named as the
  // price before. Here that 900 becomes 955, which is what is stored, so nobody is asked about a
  // change that was the sender's own.
  const replaced = body.replaced?.map(({ priceList = [], ...own }, place) => {
    const written = lost?.find(({ id }) => id === body.idList[place]);
    const lists = priceList.map((before) => priceIn(written?.priceList ?? [], before) ?? before);
    return { ...typedAlone(own, { ...own, ...written }), priceList: lists };
  });
  return { ...body, ...(replaced && { replaced }) };
}

// The body decides the form: `salesPrices` means typed prices, otherwise a relative change. Just
// the relative one is declared as adding, because sending it twice moves the prices twice, while
// typed prices come out the same.
businessAction(
  'product/changePrice',
  Permission.Product_Update_Price,
  (context, body) => {
    const { idList } = body;
    const changedMeanwhile: string[] = [];
    // To be called after the loop, so that one question names all the products gathered.
    const askOfChanged = () => {
      const names = listed(context.language, changedMeanwhile);
      askFirst(body, () => names && textOf(context.language, 'Prices-Changed-Meanwhile', names));
    };
    if ('salesPrices' in body) {
      const { salesPrices, purchaseCosts, priceLists, replaced } = body;
      // An optional array that is missing is stood in for by the ids, whose length agrees by
      // itself.
      const all = [salesPrices, purchaseCosts, priceLists ?? idList, replaced ?? idList];
      if (all.some(({ length }) => length !== idList.length)) throw new Refusal('Invalid-Data');
      const lists = productSetting.read(context).priceList;
      const gone = new Set<string>();
      // Renaming comes before the filter, as an old title would not be found among the present
      // lists. Titles that lead to no list are remembered for the question below.
      const inListsNow = (prices: Prices['priceList'] = []) =>
        underTitlesNow(context, prices).filter((price) => {
          const isListed = priceIn(lists, price) !== undefined;
          if (!isListed) gone.add(price.title);
          return isListed;
        });
      return context.db.transaction(() => {
        const there = stillThere(context, body, idList);
        const written = idList.flatMap((id, place): Typed[] => {
          // Leaves out a deleted product without shifting the places of the others.
          if (!there.has(id)) return [];
          const stored = product.get(context, id);
          // A null means that the lists of this product are not to be touched.
          const priceList = priceLists?.[place] ?? undefined;
          const sent = { salesPrice: salesPrices[place], purchaseCost: purchaseCosts[place], priceList };
          const before = replaced?.[place];
          // Without the earlier prices nobody can tell which were typed, so all that were sent are
          // stored and nothing is compared.
          if (!before) {
            product.save(context, { id, ...sent });
            return [{ id }];
          }
          // Has to precede the renaming: both sides still bear the titles that the form knew, and
          // match by them.
          const typed = typedAlone(before, sent);
          typed.priceList = inListsNow(typed.priceList);
          if (!isAsBefore(stored, { ...before, priceList: inListsNow(before.priceList) })) {
            changedMeanwhile.push(stored.name);
          }
          // A saved list replaces the stored one as a whole, so the untouched prices are put back
          // in. Stored A 5 and B 7 with B 9 typed give A 5 and B 9.
          product.save(context, { id, ...withLists(stored, typed) });
          return [{ id, ...typed }];
        });
        // Asked inside the transaction, so that a question thrown here takes the saves above back.
        askOfRest(
          body,
          gone.size > 0 && textOf(context.language, 'Price-Lists-Gone', listed(context.language, [...gone])),
        );
        askOfChanged();
        return written;
      });
    }
    const { sales, percent, amount, rounding, seen } = body;
    const field = sales ? 'salesPrice' : 'purchaseCost';
    const precision = currencyPrecision(context.business.currency);
    // A rounding of 2 gives steps of 100, so 1234 becomes 1200, and 0 gives whole numbers. Below 0
    // no rounding takes place, and the 1 merely keeps the division valid.
    const unit = rounding < 0 ? 1 : 10 ** rounding;
    const tooLow: string[] = [];
    // What makes two changes alike. The ids are sorted so that their order doesn't matter, and the
    // rounding is left out, so a repeat with another rounding still counts.
    const alike = [[...idList].sort(), sales, percent, amount];
    const change = () => {
      for (const id of stillThere(context, body, idList)) {
        const { name, [field]: before } = product.get(context, id);
        // The prices seen stand in the order of the ids sent, not of the set that is walked here.
        if (seen && seen[idList.indexOf(id)] !== before) changedMeanwhile.push(name);
        // A product without a price has none after a decrease either.
        const price = !before && amount < 0 ? 0 : round(before * (1 + percent) + amount, precision);
        // The loop goes on after a price below zero, so that the refusal can name all such
        // products. A price of 100 less 120 gives -20 and lands here.
        if (price < 0) tooLow.push(name);
        // A price that rounding would bring to nothing stays as it is.
        else product.save(context, { id, [field]: (rounding >= 0 && Math.round(price / unit) * unit) || price });
      }
      // The refusal goes before the question. Thrown within the transaction, it also undoes the
      // products already saved.
      if (tooLow.length === 0) return askOfChanged();
      throw new Refusal(textOf(context.language, 'Prices-Below-Zero', tooLow.length, listed(context.language, tooLow)));
    };
    return context.db.transaction(() => askIfAlike(context, context.db, 'changePrice', body, alike, change));
  },
  // The call asks by itself where a price is no longer the one that was seen.
  { ...inClosedYear, adds: (body) => 'percent' in body, follow: followTyped, loggedAs: () => [] },
);
