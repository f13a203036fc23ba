import type { Texts } from './texts';

/** Texts of the area quick-invoice. */
export const quickInvoice = {
  'Add-Folder': ['پوشهٔ جدید', 'New folder'],
  Advanced: ['پیشرفته', 'Advanced'],
  'All-Contacts': ['همهٔ اشخاص', 'All contacts'],
  'All-Products': ['همهٔ کالاها', 'All products'],
  'Contact-Category': ['دسته‌بندی اشخاص', 'Contact category'],
  'Enter-Folder': ['نام پوشه', 'Folder name'],
  Folder: ['پوشه', 'Folder'],
  'One-Time': ['یک‌بارمصرف', 'One time'],
  'Product-Category': ['دسته‌بندی کالا', 'Product category'],
  'Quick-Access-Add': [
    'کالاهای پرفروش را در پوشه‌ها بچینید تا سریع‌تر پیدا شوند.',
    'Put your best sellers into folders to find them faster.',
  ],
  'Quick-Access-Empty': ['اینجا هنوز چیزی نیست', 'Nothing here yet'],
  'Use-Count': ['دفعات استفاده', 'Times used'],
  'Use-Date': ['تاریخ استفاده', 'Date used'],
} satisfies Texts;
