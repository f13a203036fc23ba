/*
 * Answers the calls for the tax office's provinces, cities and offices from lists built once, on
 * loading, out of the shared provinces. A city's id is its province's id times 1000 plus its place
 * counted from 1: the second city of province 7 is 7002, so reordering the cities changes their
 * ids.
 */
import type { TaxPlace } from '../../../common/calls/tax-office';
import { provinces } from '../../../common/provinces';
import { businessQuery, businessRead } from '../../http/calls';
import { pageOf } from '../../http/page';
import { notFound } from '../../http/refusal';
import { taxpayerOf } from '../../outside/tax-office';

// The tax office's lists: fixed, and the same for every business.

const cities = provinces.flatMap((province) =>
  province.cities.map((name, place) => ({ id: province.id * 1000 + place + 1, name, provinceId: province.id })),
);
const named = (places: TaxPlace[]) => places.map(({ id, name }) => ({ id, name }));
const offices = provinces.map(({ id, name }) => ({ id, name: `ادارهٔ کل امور مالیاتی ${name}` }));

for (const [all, one, places] of [
  ['setting/getTaxProvinces', 'setting/getTaxProvince/:id', named(provinces)],
  ['setting/getTaxCities', 'setting/getTaxCity/:id', named(cities)],
  ['setting/getTaxOffices', 'setting/getTaxOffice/:id', offices],
] as const) {
  businessQuery(all, null, (_, options) => pageOf(places, options));
  businessRead(one, null, ({ params }) => {
    // An id that isn't a number becomes NaN, which equals nothing, and so ends as not found.
    const place = places.find(({ id }) => id === Number(params['id']));
    if (!place) throw notFound('Page-Not-Found');
    return place;
  });
}

businessQuery('setting/getTaxCities2', null, (_, { provinceCode, loadOptions }) => {
  const here = cities.filter(({ provinceId }) => provinceId === Number(provinceCode));
  return pageOf(named(here), loadOptions);
});

businessRead('setting/getTaxDetail', null, ({ business }) => taxpayerOf(business));
