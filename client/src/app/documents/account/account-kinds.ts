/*
 * Builds the choices for select boxes from enum values and message keys. Both exports are
 * functions, so the names are translated at each call and not once at loading.
 */
import { DetailType, MainAccountType } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { Lookup } from '@kit/types';

/**
 * Object keys are strings, so each id is made a number again to match the enum's values.
 */
const lookup = (names: Record<number, string>): Lookup => ({
  dataSource: Object.entries(names).map(([id, name]) => ({ id: Number(id), name: translator().translate(name) })),
  valueExpr: 'id',
  displayExpr: 'name',
});

/** The kinds of sub-account that the lines of an account can name. */
export const detailTypes = () =>
  lookup({
    [DetailType.Contact]: 'Contact',
    [DetailType.Bank]: 'Bank',
    [DetailType.Cash]: 'Cash',
    [DetailType.PettyCash]: 'PettyCash',
    [DetailType.Product]: 'Product',
    [DetailType.Account]: 'Account',
  });

/**
 * The type for purchases or cost of goods sold goes by the latter name here.
 */
export const accountGroups = () =>
  lookup({
    [MainAccountType.Assets]: 'Assets',
    [MainAccountType.Liabilities]: 'Liabilities',
    [MainAccountType.Equity]: 'Equity',
    [MainAccountType.PurchaseOrCostOfGoodsSold]: 'CostOfGoodsSold',
    [MainAccountType.Sales]: 'Sales',
    [MainAccountType.Revenue]: 'Revenue',
    [MainAccountType.Expenses]: 'Expenses',
    [MainAccountType.OtherAccounts]: 'OtherAccounts',
  });
