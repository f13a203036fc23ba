// What other areas take from here.
export { BusinessFragmentComponent } from './business/business-fragment.component';
export { FinancialFragmentComponent } from './business/financial-fragment.component';
export { createNavigationLinks, type NavigationItem } from './frame/navigation';
