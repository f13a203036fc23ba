import { type SettingKey, settingKeys } from '../setting-keys';
import { answer, get, post, postAs, postEmpty } from './describe';
import { day, line, stateMark } from './parts';
import { type Schema, Type } from './schema';

/** A group of settings, as its model sends it. */
const group = postAs(Type.Object({}) as Schema<any>);

/** A note that invoices offer again. */
export interface RepeatedNote {
  title: string;
  value: string;
}

/** With both of them a program of somebody else's reaches the business. */
export interface ApiKeys {
  apiKey: string;
  loginToken: string;
}

const keys = Type.Array(Type.Union<Schema<SettingKey>>(settingKeys.map((one) => Type.Literal(one))), {
  maxItems: settingKeys.length,
});

const texts = Type.Array(Type.String({ maxLength: 500_000 }));

export const settings = {
  'setting/getCurrencyTable': get(),
  'setting/setCurrencyTable': post({ items: Type.Array(Type.Object({ rate: Type.Unknown() })) }),
  'setting/getInvoiceSetting': get(),
  'setting/updateInvoiceSetting': group,
  'setting/getStocktakingSetting': get(answer<{ hasSpecialCharactersInBarcodes: boolean }>()),
  'setting/getWarehouseSetting': get(),
  'setting/updateWarehouseSetting': group,
  'setting/getProductSetting': get(),
  'setting/updateProductSetting': group,
  'setting/updateBarcodeTemplates': postAs(Type.Array(Type.String())),
  'setting/getInvoiceRepeatedNoteList': get(answer<RepeatedNote[]>()),
  'setting/setInvoiceRepeatedNoteList': postAs(Type.Array(Type.Object({}) as Schema<any> as Schema<RepeatedNote>)),
  'setting/getAccountSettings': get(),
  'setting/updateAccountSettings': group,
  /** What the accounts are until the business chooses others. */
  'setting/getDefaultAccountSettings': get(),
  'setting/getPrintSetting': get(),
  'setting/updatePrintSetting': group,
  'setting/getSmsSetting2': get(),
  'setting/updateSmsSetting2': group,
  'setting/saveSmsTemplates': postAs(Type.Array(Type.Object({}) as Schema<any>)),
  'setting/getTaxCollectSetting': get(),
  'setting/updateTaxCollectSetting': group,
  /** Lists that screens keep as JSON under keys of their own; an entry for each key, in their order. */
  'setting/getSettings': post({ keys }, answer<{ value: string }[]>()),
  'setting/setSettings': post({
    keys,
    values: texts,
    /** The trees of folders as the page knew them: what others have changed in them since stays. */
    treesBefore: Type.Optional(texts),
  }),
  'setting/getApiKey': get(answer<ApiKeys>()),
  'setting/resetApiKey': get(answer<ApiKeys>()),

  /** Answers the gateway's page that connects the business, and then leads to the return address. */
  'payPing/getAttachUrl': post({ returnUrl: line(1000) }, answer<{ url: string }>()),
  'payPing/detach': postEmpty(),

  'financialYear/list': get(),
  'financialYear/getCurrent': get(),
  /** The days of the first and the last document: the year can't be cut shorter. */
  'financialYear/getDocumentsDateRange':
    get(answer<{ min: string | null; max: string | null; allowEditOpeningBalance: boolean }>()),
  'financialYear/updateSetting': post({
    startDate: day,
    endDate: day,
    name: line(40, 1),
    allowEditOpeningBalance: Type.Boolean(),
    stateMark,
  }),
  /** Answers the year to go on with. */
  'financialYear/deleteYear': postEmpty(),

  // Repairs over one year. On sound books they change nothing.
  'updater/updateInvoiceDocument': postEmpty(),
  'updater/updateInvoiceWarehouse': postEmpty(),
  'updater/updateWarehouseReceipt': postEmpty(),
  'updater/updateQuantity': postEmpty(),
  'updater/createWarehouseReceipts': post({ warehouseId: Type.Integer() }),
  'updater/updateReceipts': postEmpty(),
};
