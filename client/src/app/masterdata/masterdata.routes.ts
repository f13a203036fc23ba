import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { editorPages } from '@shared/unsaved-changes/editor-pages';
import { UnsavedChangesGuard } from '@shared/unsaved-changes/unsaved-changes.guard';

export const masterdataRoutes = [
  page(PageUrl.Contacts, null, () =>
    import('./contact/contacts-list.component').then((file) => file.ContactsListComponent),
  ),
  page(PageUrl.Banks, [Permission.Bank_View], () =>
    import('./bank/banks.component').then((file) => file.BanksComponent),
  ),
  ...editorPages(PageUrl.Bank, { view: [Permission.Bank_View], save: [Permission.Bank_Save] }, () =>
    import('./bank/bank-page.component').then((file) => file.BankPageComponent),
  ),
  page(PageUrl.Cashes, [Permission.Cash_View], () =>
    import('./cash/cashes.component').then((file) => file.CashesComponent),
  ),
  ...editorPages(PageUrl.Cash, { view: [Permission.Cash_View], save: [Permission.Cash_Save] }, () =>
    import('./cash/cash-page.component').then((file) => file.CashPageComponent),
  ),
  page(PageUrl.PettyCashes, [Permission.PettyCash_View], () =>
    import('./petty-cash/petty-cashes.component').then((file) => file.PettyCashesComponent),
  ),
  ...editorPages(PageUrl.PettyCash, { view: [Permission.PettyCash_View], save: [Permission.PettyCash_Save] }, () =>
    import('./petty-cash/petty-cash-page.component').then((file) => file.PettyCashPageComponent),
  ),
  page(
    PageUrl.ShareHolders,
    null,
    () => import('./share-holder/share-holders.component').then((file) => file.ShareHoldersComponent),
    { canDeactivate: [UnsavedChangesGuard] },
  ),
];
