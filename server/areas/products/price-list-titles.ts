import { type Static, Type } from '../../../common/calls/schema';
import { fold } from '../../../common/fold';
import { priceIn, type PriceListName } from '../../../common/price-list';
import { businessAction, type BusinessContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { keepFormerTitles, titleNow } from '../../kinds/former-price-lists';
import { product } from '../../kinds/product';
import { productSetting } from '../../kinds/settings';
import { inClosedYear } from '../../records/define-record';
import { askFirst, textOf } from '../../records/faults';
import type { ReadScope } from '../../records/fields';
import type { RecordKind } from '../../records/record-kind';
import { listed } from '../../texts';
import { priceListPage } from './price-list-page';

const title = Type.String({ maxLength: 100 });
/** `was` is the title that the list had before; a new list has none. */
const priceList = Type.Array(
  Type.Object({ title, was: Type.Optional(title), currency: Type.Optional(Type.String({ maxLength: 3 })) }),
);
/** The titles of all lists before the change: those of which no list is left were deleted. */
const titles = Type.Array(title);

/** Prices, contacts, pages and invoices name a price list by its title, so they follow when it is changed or deleted. */
businessAction(
  'setting/updateProductSetting',
  'admin',
  Type.Object({ priceList: Type.Optional(priceList), titles: Type.Optional(titles) }),
  (context, body) =>
    context.db.transaction(() => {
      // A form that was opened before others have renamed or deleted lists still names them as they were.
      const now = (was?: string) => (was && titleNow(context, was)) || undefined;
      const lists = (body.priceList ?? []).map((list) => ({ ...list, was: now(list.was) }));
      const folded = lists.map(({ title }) => fold(title.trim()));
      const twice = lists.find((_, place) => folded.indexOf(folded[place]) < place);
      if (twice) throw new Refusal(textOf(context.language, 'Price-List-Exists', twice.title));
      const stored = productSetting.read(context).priceList;
      const saved = productSetting.update(context, body);
      // Older data may have two lists of one title. Then the prices stay with the one that keeps the title.
      const kept = new Set(lists.filter(({ was, title }) => was === title).map(({ title }) => title));
      const named = lists.filter(({ was, title }) => was && was !== title && !kept.has(was));
      const titlesNow = [...(body.titles ?? []).flatMap((one) => now(one) ?? []), ...stored.map(({ title }) => title)];
      const before = body.priceList && body.titles ? [...new Set(titlesNow)] : [];
      const deleted = before.filter((one) => !lists.some(({ title, was = title }) => was === one));
      askFirst(body, () => deleted.length && findUses(context, deleted));
      askFirst(body, () => findLostPrices(context, stored, lists));
      const titles = new Map(deleted.map((one) => [one, '']));
      for (const { was, title } of named) titles.set(was!, title);
      follow(context, titles);
      if (body.priceList) keepFormerTitles(context, titles, lists);
      return saved;
    }),
  inClosedYear,
);

type Named = { id: number; priceList: string };
type Prices = { title: string; price: number; currency: string }[];
const namingKinds = [contact, priceListPage] as RecordKind[];

const pricedProducts = ({ db }: BusinessContext) =>
  db
    .all<Named>(`SELECT id, priceList FROM product WHERE priceList <> '[]'`)
    .map(({ id, priceList }) => ({ id, prices: JSON.parse(priceList) as Prices }));
const namingRecords = ({ db }: BusinessContext, { name }: RecordKind) =>
  db.all<Named>(`SELECT id, priceList FROM "${name}" WHERE priceList <> ''`);

/** The question before lists are deleted, if anything has a price in them or goes by them. */
function findUses(context: BusinessContext, titles: string[]): string {
  const isPriced = ({ prices }: { prices: Prices }) =>
    prices.some(({ title, price }) => price > 0 && titles.includes(title));
  const uses = [
    pricedProducts(context).filter(isPriced).length,
    ...namingKinds.map(
      (kind) => namingRecords(context, kind).filter(({ priceList }) => titles.includes(priceList)).length,
    ),
  ];
  const { language } = context;
  return uses.some(Boolean) ? textOf(language, 'Price-List-In-Use', listed(language, titles), ...uses) : '';
}

/** The question before lists get another currency, if products have prices in them: none is converted. */
function findLostPrices(context: BusinessContext, stored: PriceListName[], lists: Static<typeof priceList>): string {
  const products = pricedProducts(context);
  const hasPrice = (prices: Prices, list: PriceListName) => (priceIn(prices, list)?.price ?? 0) > 0;
  const changed = lists.flatMap(({ title, was = title, currency = '' }) => {
    const old = stored.find((one) => one.title === was);
    if (!old || old.currency === currency) return [];
    const losing = products.filter(
      ({ prices }) => hasPrice(prices, old) && !hasPrice(prices, { title: was, currency }),
    );
    return losing.length ? { was, losing } : [];
  });
  if (changed.length === 0) return '';
  const { size } = new Set(changed.flatMap(({ losing }) => losing));
  const titles = changed.map(({ was }) => was);
  return textOf(context.language, 'Price-List-Changes-Currency', listed(context.language, titles), size);
}

/** Gives all that names a price list its new title. A deleted one has none: its prices go, and the sales price holds. */
function follow(context: BusinessContext, titles: Map<string, string>): void {
  if (titles.size === 0) return;
  for (const { id, prices } of pricedProducts(context)) {
    if (!prices.some(({ title }) => titles.has(title))) continue;
    const left = prices.filter(({ title }) => titles.get(title) !== '');
    product.update(context.db, id, {
      priceList: left.map((price) => ({ ...price, title: titles.get(price.title) ?? price.title })),
    });
  }
  for (const kind of namingKinds) {
    for (const { id, priceList } of namingRecords(context, kind)) {
      if (titles.has(priceList)) kind.update(context.db, id, { priceList: titles.get(priceList) });
    }
  }
  // There may be thousands of them, and two lists may have swapped their titles.
  context.db.run(
    `UPDATE invoice SET priceList = (SELECT value FROM json_each(?1) WHERE key = priceList)
     WHERE priceList IN (SELECT key FROM json_each(?1))`,
    JSON.stringify(Object.fromEntries(titles)),
  );
}

/** Finds the price of a product in the list of a title. */
export function pricesIn(scope: Pick<ReadScope, 'db' | 'business'>, title: string) {
  const now = titleNow(scope, title);
  const list = productSetting.read(scope).priceList.find((one) => one.title === now);
  return ({ priceList }: { priceList: Prices }) => list && priceIn(priceList, list);
}
