// Whoever imports this file has every text of the screens, and knows how numbers, amounts and dates are written.
import { banking } from '../texts/banking';
import { dashboard } from '../texts/dashboard';
import { documents } from '../texts/documents';
import { frame } from '../texts/frame';
import { general } from '../texts/general';
import { installments } from '../texts/installments';
import { invoices } from '../texts/invoices';
import { kit } from '../texts/kit';
import { masterdata } from '../texts/masterdata';
import { newcomers } from '../texts/newcomers';
import { payroll } from '../texts/payroll';
import { printing } from '../texts/printing';
import { products } from '../texts/products';
import { publicPages } from '../texts/public';
import { quickInvoice } from '../texts/quick-invoice';
import { reports } from '../texts/reports';
import { settings } from '../texts/settings';
import { sms } from '../texts/sms';
import { start } from '../texts/start';
import { taxOffice } from '../texts/tax-office';
import { treasury } from '../texts/treasury';
import { warehouse } from '../texts/warehouse';
import { yearEnd } from '../texts/year-end';
import './locale';
import { registerTexts } from './texts';

/**
 * An import alone doesn't bring an area to the registration below: a new one needs its entry in
 * this list as well. The areas are registered in the order of the entries.
 */
export const areas = [
  banking,
  dashboard,
  documents,
  frame,
  general,
  installments,
  invoices,
  kit,
  masterdata,
  newcomers,
  payroll,
  printing,
  products,
  publicPages,
  quickInvoice,
  reports,
  settings,
  sms,
  start,
  taxOffice,
  treasury,
  warehouse,
  yearEnd,
];
// Runs once, when the module is first loaded, and after the imports above have been evaluated,
// './locale' among them. As forEach hands over the index and the whole array behind each area, a
// second parameter added to registerTexts would receive the index here.
areas.forEach(registerTexts);
