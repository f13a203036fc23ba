/*
 * Describes the calls that prepare invoices for the tax office, send them and follow them up, and
 * those that look up its provinces, cities and offices. Calls on several invoices take a list of
 * ids whose permitted length depends on the call, while corrections to one invoice take a single
 * `id`. The lookups share two answers, one for a page of places and one for a single place.
 */
import { TaxInvoiceStatus } from '../enums';
import { taxIdLength } from '../tax-invoice';
import type { Page } from '../filter';
import { answer, get, post, postAs } from './describe';
import { layout, loadOptions } from './parts';
import { type Schema, Type } from './schema';

const id = Type.Integer();
/**
 * An empty list is refused, so a handler gets at least one id. Duplicates pass and count towards
 * the limit: with `ids(50)`, 51 entries fail even if two are equal.
 */
const ids = (maxItems: number) => Type.Array(id, { minItems: 1, maxItems });
const idList = ids(100);
/** Some of the codes come as their digits. */
const code = Type.Union([Type.Integer(), Type.String({ pattern: '^[0-9]$' })]);
/**
 * The pattern has no anchors, so one character that isn't blank is enough: " a " passes, "   "
 * doesn't. Blanks count towards the length.
 */
const name = (maxLength: number) => Type.String({ pattern: '\\S', maxLength });

/** A province, city or office of the tax office. */
export interface TaxPlace {
  id: number;
  name: string;
}
const places = answer<Page<TaxPlace>>();
const place = answer<TaxPlace>();

/**
 * Either empty or exactly as long as a tax id, without blanks. Were the length 5, "A1B2C" and ""
 * would pass and "A1B2" would not. The backslash is doubled because a template string would
 * otherwise drop it and leave a plain S.
 */
const reference = Type.String({ pattern: `^(\\S{${taxIdLength}})?$` });

/**
 * The members typed `code` may arrive as a number or a string: 7 and "7" both pass, but "12" fails
 * where the integer 12 is accepted. Handlers must cope with both types.
 */
export const taxOffice = {
  'taxCollect/generateCsr': post(
    {
      name: name(64),
      englishName: name(50),
      nationalCode: Type.String({ pattern: '^\\d{1,14}$' }),
      email: Type.String({ pattern: '^[!-?A-~]+@[!-?A-~]+$', maxLength: 100 }),
    },
    answer<string>(),
  ),
  'taxCollect/createTaxInvoices': postAs(idList),
  'taxCollect/delete': postAs(idList),
  'taxCollect/send': postAs(ids(50)),
  /** Asks what has become of those that were sent. */
  'taxCollect/inquiry': postAs(ids(50)),
  'taxCollect/changeInvoiceStatus': post({ idList: ids(50), status: Type.Enum(TaxInvoiceStatus) }),
  'taxCollect/changeInvoiceType': post({ idList, type: code }),
  'taxCollect/changeInvoicePattern': post({ idList, pattern: code }),
  'taxCollect/changeInvoiceSubject': post({ idList, subject: code }),
  'taxCollect/changeSettlementMethod': post({ idList, method: code }),
  'taxCollect/changeReference': post({ id, reference }),
  'taxCollect/changeSerial': post({ id, serial: Type.Number() }),
  'taxCollect/setAdditionalData': post({ id, data: Type.Object({}) }),

  'setting/getTaxDetail': get(),
  'setting/getTaxProvinces': postAs(loadOptions, places),
  'setting/getTaxProvince/:id': get(place),
  'setting/getTaxCities': postAs(loadOptions, places),
  'setting/getTaxCity/:id': get(place),
  'setting/getTaxOffices': postAs(loadOptions, places),
  'setting/getTaxOffice/:id': get(place),
  'setting/getTaxCities2': post(
    {
      provinceCode: Type.Union<Schema<string | number | null>>([Type.String(), Type.Number(), Type.Null()]),
      loadOptions,
    },
    places,
  ),

  'print/taxCollect': post({ loadOptions, ...layout }),
  'export/taxCollect': post({ loadOptions }),
};
