/** What other areas may use. */
import './texts';

export { BankFragmentComponent } from './bank/bank-fragment.component';
export { BankListViewComponent } from './bank/bank-list-view.component';
export { BankSelectComponent } from './bank/bank-select.component';
export { CashFragmentComponent } from './cash/cash-fragment.component';
export { CashListViewComponent } from './cash/cash-list-view.component';
export { CashSelectComponent } from './cash/cash-select.component';
export { ContactListViewComponent } from './contact/contact-list-view.component';
export { ContactSelectComponent } from './contact/contact-select.component';
export { PettyCashFragmentComponent } from './petty-cash/petty-cash-fragment.component';
export { PettyCashListViewComponent } from './petty-cash/petty-cash-list-view.component';
export { PettyCashSelectComponent } from './petty-cash/petty-cash-select.component';
export { SalesmanListViewComponent } from './salesman/salesman-list-view.component';
export { SalesmanSelectComponent } from './salesman/salesman-select.component';
