import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { UnsavedChangesGuard } from '@shared/unsaved-changes/unsaved-changes.guard';

/** A record's address stands before that of a new one, whose rights the navigation goes by. */
export const masterdataRoutes = [
  page(PageUrl.Contacts, null, () =>
    import('./contact/contacts-list.component').then((file) => file.ContactsListComponent),
  ),
  page(PageUrl.Banks, [Permission.Bank_View], () =>
    import('./bank/banks.component').then((file) => file.BanksComponent),
  ),
  page(`${PageUrl.Bank}/:id`, [Permission.Bank_View], () =>
    import('./bank/bank-page.component').then((file) => file.BankPageComponent),
  ),
  page(PageUrl.Bank, [Permission.Bank_Save], () =>
    import('./bank/bank-page.component').then((file) => file.BankPageComponent),
  ),
  page(PageUrl.Cashes, [Permission.Cash_View], () =>
    import('./cash/cashes.component').then((file) => file.CashesComponent),
  ),
  page(`${PageUrl.Cash}/:id`, [Permission.Cash_View], () =>
    import('./cash/cash-page.component').then((file) => file.CashPageComponent),
  ),
  page(PageUrl.Cash, [Permission.Cash_Save], () =>
    import('./cash/cash-page.component').then((file) => file.CashPageComponent),
  ),
  page(PageUrl.PettyCashes, [Permission.PettyCash_View], () =>
    import('./petty-cash/petty-cashes.component').then((file) => file.PettyCashesComponent),
  ),
  page(`${PageUrl.PettyCash}/:id`, [Permission.PettyCash_View], () =>
    import('./petty-cash/petty-cash-page.component').then((file) => file.PettyCashPageComponent),
  ),
  page(PageUrl.PettyCash, [Permission.PettyCash_Save], () =>
    import('./petty-cash/petty-cash-page.component').then((file) => file.PettyCashPageComponent),
  ),
  page(
    PageUrl.ShareHolders,
    null,
    () => import('./share-holder/share-holders.component').then((file) => file.ShareHoldersComponent),
    { canDeactivate: [UnsavedChangesGuard] },
  ),
];
