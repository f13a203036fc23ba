import type { Texts } from './texts';

/** Texts of the control kit. */
export const kit = {
  Bold: ['پررنگ', 'Bold'],
  Clear: ['پاک کردن', 'Clear'],
  'Clear-Filters': ['پاک کردن پالایش‌ها', 'Clear filters'],
  Contains: ['شامل', 'Contains'],
  Except: ['به‌جز', 'Except'],
  'Filtered-Sum': ['جمع این پالایش', 'Total of this filter'],
  'Found-Count': ['{0} مورد پیدا شد', '{0} found'],
  Italic: ['مورب', 'Italic'],
  'Load-Failed': ['اطلاعات دریافت نشد.', 'The data could not be loaded.'],
  'Nothing-Found': ['چیزی پیدا نشد.', 'Nothing found.'],
  'Nothing-Recorded': ['هنوز چیزی ثبت نشده است.', 'Nothing has been recorded yet.'],
  'Nothing-To-Display': ['موردی برای نمایش نیست.', 'Nothing to show.'],
  'Rows-Per-Page': ['ردیف در صفحه', 'Rows per page'],
  'Rows-x-To-y-Of-z': ['{0} تا {1} از {2}', '{0} to {1} of {2}'],
  Underline: ['زیرخط', 'Underline'],
} satisfies Texts;
