interface FormField {
  title: string;
  /** The names of a choice, and the value of the first; the others follow it. */
  names?: string[];
  first?: number;
}

/** What the tax office's form calls the data of a taxpayer. It is Persian in either language. */
export const taxpayerForm = {
  year: { title: 'سال' },
  season: { title: 'فصل', names: ['بهار', 'تابستان', 'پاییز', 'زمستان'], first: 1 },
  companyNameField: { title: 'نام مودی' },
  oldEconomicNoField: { title: 'کد اقتصادی قدیم' },
  newEconomicNoField: { title: 'کد اقتصادی جدید' },
  nationalCodeField: { title: 'کد ملی/شناسه' },
  taxPayerTypeField: { title: 'نوع مودی', names: ['حقیقی', 'حقوقی'], first: 1 },
  postalCodeField: { title: 'کد پستی' },
  telCodeField: { title: 'پیش شماره تلفن' },
  telNoField: { title: 'تلفن' },
  faxNoField: { title: 'دورنگار' },
  registrationNoField: { title: 'شمارهٔ ثبت' },
  address: { title: 'نشانی' },
  shahrCode: { title: 'کد شهر' },
  edareKolCode: { title: 'کد اداره کل امور مالیاتی' },
  userName: { title: 'نام کاربری' },
  sabteNam: {
    title: 'وضعیت ثبت نام کد اقتصادی',
    names: ['نام کاربری دارم', 'کد رهگیری دارم', 'پیش ثبت نام کد اقتصادی نکرده ام'],
    first: 0,
  },
  moadyName: { title: 'نام و نام خانوادگی مودی اصلی/ مدیرعامل' },
  mobileNo: { title: 'موبایل' },
  tabeiat: {
    title: 'تابعیت',
    names: ['شرکت ایرانی / مودی اصلی حقیقی ایرانی', 'شرکت خارجی / /مودی اصلی حقیقی خارجی'],
    first: 0,
  },
} satisfies Record<string, FormField>;

/** A field's title and its value as the form shows it. */
export function shownInForm(field: keyof typeof taxpayerForm, value: string | number): [title: string, value: string] {
  const { title, names, first = 0 }: FormField = taxpayerForm[field];
  return [title, names?.[Number(value) - first] ?? String(value)];
}
