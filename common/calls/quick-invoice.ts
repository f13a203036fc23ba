import { post } from './describe';
import { gridOptions } from './parts';

export const quickInvoice = { 'export/discountItems': post({ gridOptions }) };
