import { Type } from '../../../common/calls/schema';
import { fold } from '../../../common/fold';
import { businessAction, type BusinessContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { product } from '../../kinds/product';
import { productSetting } from '../../kinds/settings';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import type { RecordKind } from '../../records/record-kind';
import { priceListPage } from './price-list-page';

const title = Type.String({ maxLength: 100 });
/** `was` is the title that the list had before; a new list has none. */
const priceList = Type.Array(Type.Object({ title, was: Type.Optional(title) }));

/** Prices, contacts and pages name a price list by its title, so they are changed along with it. */
businessAction(
  'setting/updateProductSetting',
  'admin',
  Type.Object({ priceList: Type.Optional(priceList) }),
  (context, body) =>
    context.db.transaction(() => {
      const lists = body.priceList ?? [];
      const titles = lists.map(({ title }) => fold(title.trim()));
      const twice = lists.find((_, place) => titles.indexOf(titles[place]) < place);
      if (twice) throw new Refusal(textOf(context.language, 'Price-List-Exists', twice.title));
      productSetting.update(context, body);
      // Older data may have two lists of one title. Then the prices stay with the one that keeps the title.
      const kept = new Set(lists.filter(({ was, title }) => was === title).map(({ title }) => title));
      const named = lists.filter(({ was, title }) => was && was !== title && !kept.has(was));
      if (named.length > 0) rename(context, new Map(named.map(({ was, title }) => [was!, title])));
    }),
  inClosedYear,
);

type Named = { id: number; priceList: string };

function rename({ db }: BusinessContext, titles: Map<string, string>): void {
  for (const { id, priceList } of db.all<Named>(`SELECT id, priceList FROM product WHERE priceList <> '[]'`)) {
    const prices = JSON.parse(priceList) as { title: string; price: number; currency: string }[];
    if (!prices.some(({ title }) => titles.has(title))) continue;
    for (const price of prices) price.title = titles.get(price.title) ?? price.title;
    product.update(db, id, { priceList: prices });
  }
  for (const kind of [contact, priceListPage] as RecordKind[]) {
    for (const { id, priceList } of db.all<Named>(`SELECT id, priceList FROM "${kind.name}" WHERE priceList <> ''`)) {
      if (titles.has(priceList)) kind.update(db, id, { priceList: titles.get(priceList) });
    }
  }
}
