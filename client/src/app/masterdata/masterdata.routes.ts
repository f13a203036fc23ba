/*
 * Ties the addresses of the master data pages to their components and to the permissions they
 * name. Each component comes through a dynamic import, so its code is fetched when it is needed
 * and not together with this table. Most kinds of record have a list made with `page` and an
 * editor made with `editorPages`, which takes separate rights for viewing and saving.
 */
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

// Runs as soon as this module is loaded, not when a route is opened. Code that wants the view by
// the name 'contact' therefore depends on this module having been loaded first.
registerView('contact', () =>
  import('./contact/contact-edit-view.component').then((file) => file.ContactEditViewComponent),
);

/**
 * The lists of contacts and share holders name no permission, and neither does viewing a contact;
 * saving a contact does. A new record kind needs its list and its editor pages here, with the same
 * view permission on both, as salesmen, projects, banks and cashes have.
 */
export const masterdataRoutes = [
  page(PageUrl.Contacts, null, () =>
    import('./contact/contacts-list.component').then((file) => file.ContactsListComponent),
  ),
  ...editorPages(PageUrl.Contact, { view: null, save: [Permission.Contact_Save] }, () =>
    import('./contact/contact-fragment.component').then((file) => file.ContactFragmentComponent),
  ),
  page(PageUrl.Salesmen, [Permission.Salesman_View], () =>
    import('./salesman/salesmen.component').then((file) => file.SalesmenComponent),
  ),
  ...editorPages(PageUrl.Salesman, { view: [Permission.Salesman_View], save: [Permission.Salesman_Save] }, () =>
    import('./salesman/salesman-fragment.component').then((file) => file.SalesmanFragmentComponent),
  ),
  page(PageUrl.Projects, [Permission.Project_View], () =>
    import('./project/projects.component').then((file) => file.ProjectsComponent),
  ),
  ...editorPages(PageUrl.Project, { view: [Permission.Project_View], save: [Permission.Project_Save] }, () =>
    import('./project/project-fragment.component').then((file) => file.ProjectFragmentComponent),
  ),
  page(PageUrl.Banks, [Permission.Bank_View], () =>
    import('./bank/banks.component').then((file) => file.BanksComponent),
  ),
  ...editorPages(PageUrl.Bank, { view: [Permission.Bank_View], save: [Permission.Bank_Save] }, () =>
    import('./bank/bank-fragment.component').then((file) => file.BankFragmentComponent),
  ),
  page(PageUrl.Cashes, [Permission.Cash_View], () =>
    import('./cash/cashes.component').then((file) => file.CashesComponent),
  ),
  ...editorPages(PageUrl.Cash, { view: [Permission.Cash_View], save: [Permission.Cash_Save] }, () =>
    import('./cash/cash-fragment.component').then((file) => file.CashFragmentComponent),
  ),
  page(PageUrl.PettyCashes, [Permission.PettyCash_View], () =>
    import('./petty-cash/petty-cashes.component').then((file) => file.PettyCashesComponent),
  ),
  ...editorPages(PageUrl.PettyCash, { view: [Permission.PettyCash_View], save: [Permission.PettyCash_Save] }, () =>
    import('./petty-cash/petty-cash-fragment.component').then((file) => file.PettyCashFragmentComponent),
  ),
  page(PageUrl.ShareHolders, null, () =>
    import('./share-holder/share-holders.component').then((file) => file.ShareHoldersComponent),
  ),
];
