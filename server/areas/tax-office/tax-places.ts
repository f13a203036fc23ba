import { loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { provinces } from '../../../common/provinces';
import { businessQuery, businessRead } from '../../http/calls';
import { pageOf } from '../../http/page';
import { notFound } from '../../http/refusal';
import { taxpayerOf } from '../../outside/tax-office';

/** The tax office's lists: fixed, and the same for every business. */
interface Place {
  id: number;
  name: string;
}

const cities = provinces.flatMap((province) =>
  province.cities.map((name, place) => ({ id: province.id * 1000 + place + 1, name, provinceId: province.id })),
);
const lists: Record<'Province' | 'City' | 'Office', Place[]> = {
  Province: provinces.map(({ id, name }) => ({ id, name })),
  City: cities.map(({ id, name }) => ({ id, name })),
  Office: provinces.map(({ id, name }) => ({ id, name: `ادارهٔ کل امور مالیاتی ${name}` })),
};

for (const [name, plural] of [
  ['Province', 'Provinces'],
  ['City', 'Cities'],
  ['Office', 'Offices'],
] as const) {
  businessQuery(`setting/getTax${plural}`, null, loadOptions, (_, body) => pageOf(lists[name], body));
  businessRead(`setting/getTax${name}/:id`, null, ({ params }) => {
    const place = lists[name].find(({ id }) => id === Number(params['id']));
    if (!place) throw notFound('Page-Not-Found');
    return place;
  });
}

businessQuery(
  'setting/getTaxCities2',
  null,
  Type.Object({ provinceCode: Type.Union([Type.String(), Type.Number(), Type.Null()]), loadOptions }),
  (_, { provinceCode, loadOptions }) => {
    const here = cities.filter(({ provinceId }) => provinceId === Number(provinceCode));
    return pageOf(
      here.map(({ id, name }) => ({ id, name })),
      loadOptions,
    );
  },
);

businessRead('setting/getTaxDetail', null, ({ business }) => taxpayerOf(business));
