/*
 * Builds, once when the module loads, the tree of accounts that a new business gets. Small helper
 * functions make the nodes: some make leaves that take entries, one makes headings that hold other
 * nodes, and one marks a top heading with its main type. Arguments are evaluated before the call
 * that receives them, so the nested calls below put the tree together from the leaves upwards. The
 * result is plain data without ids, codes or links to parents: a node's place is known only from
 * the path taken to it and from its position among its siblings.
 */
import { AccountType, DetailType, MainAccountType } from './enums';
import { payroll } from './texts/payroll';

/** An account of the chart that a new business starts with, above the accounts that belong to it. */
export interface ChartAccount {
  /** Persian, English. */
  name: [fa: string, en: string];
  /**
   * General, which is 0, means that the account has no role of its own; headings and many leaves
   * share it. Any other role may stand on one account only, so looking up an account by its role
   * is unambiguous just as long as the role isn't General.
   */
  accountType: AccountType;
  /**
   * Account marks a heading. On a leaf this is the kind of record that an entry must name besides
   * the account: Contact for accounts receivable, Product for inventory, Nothing for land.
   */
  detailType: DetailType;
  /** The payroll form finds it by its name. */
  forPayroll?: boolean;
  /**
   * Empty on a leaf but never missing, so a walk through the tree can recurse without a check. The
   * order counts, as it is that of the financial statements.
   */
  children: ChartAccount[];
}
/**
 * The root of one of the trees in the chart. There is one for each member of `MainAccountType`,
 * and the nodes below a root are plain `ChartAccount`s.
 */
export interface ChartGroup extends ChartAccount {
  /**
   * Stands on the root only. Land, for example, lies two headings below it and doesn't itself say
   * that it is an asset, so code that walks down has to carry this value along.
   */
  mainAccountType: MainAccountType;
}

/**
 * Several of these names exist in `AccountType` too, with other numbers: Bank is 2 here and 3
 * there, Cash is 3 here and 1 there. That is why the roles are written out in full below. The line
 * must stay above the chart, because the helpers read these constants while the chart is being
 * built; further down they would not be initialized yet and loading the module would throw.
 */
const { Nothing, Contact, Bank, Cash, PettyCash, Product } = DetailType;

/** An account that takes entries. */
function account(fa: string, en: string, detailType = Nothing, accountType = AccountType.General): ChartAccount {
  // With the names alone, as for land, this gives detail type 0, role 0 and no children. Each call
  // makes its own empty array, so adding a child to one leaf of the chart doesn't add it to the
  // others.
  return { name: [fa, en], accountType, detailType, children: [] };
}

/**
 * A leaf whose names come from the payroll texts instead of being typed here, so that chart and
 * texts can't drift apart. The key is checked by the compiler: renaming one in the texts breaks
 * the build rather than the lookup. There is no parameter for a role, so these accounts are always
 * General and can be told apart by name only.
 */
function payrollAccount(key: keyof typeof payroll, detailType = Nothing): ChartAccount {
  // Persian comes first, as in `ChartAccount.name`. Both are strings, so the compiler would not
  // notice if they were swapped.
  const [fa, en] = payroll[key];
  // For EmployeesLoan with Contact this gives detail type 1, role 0 and the payroll mark. On other
  // accounts the mark is missing, not false.
  return { ...account(fa, en, detailType), forPayroll: true };
}

/** An account that only sums up those below it. */
function heading(fa: string, en: string, ...children: ChartAccount[]): ChartAccount {
  // The children keep the order in which they were passed. The detail type is set here and can't
  // be chosen by the caller, so a heading can't be mistaken for an account that asks for a contact
  // or a product.
  return { name: [fa, en], accountType: AccountType.General, detailType: DetailType.Account, children };
}

/**
 * Takes a finished heading and makes it a root. The heading's own names, role and children become
 * those of the group; no further level is added to the tree.
 */
function group(mainAccountType: MainAccountType, top: ChartAccount): ChartGroup {
  // The copy is shallow: the heading itself stays unchanged, but its array of children is shared
  // with the new object. This does no harm here, as nothing else holds on to the heading.
  return { ...top, mainAccountType };
}

/**
 * The chart of accounts of a new business: trade, services and light production, in the order of the financial
 * statements. Every role of `AccountType` stands in it once.
 */
export const chartOfAccounts: ChartGroup[] = [
  group(
    MainAccountType.Assets,
    heading(
      'دارایی‌ها',
      'Assets',
      heading(
        'دارایی‌های جاری',
        'Current assets',
        account('صندوق', 'Cash on hand', Cash, AccountType.Cash),
        account('تنخواه‌گردان', 'Petty cash', PettyCash, AccountType.PettyCash),
        account('بانک', 'Bank accounts', Bank, AccountType.Bank),
        account('وجوه در راه', 'Cash in transit'),
        account('سپرده‌های کوتاه‌مدت بانکی', 'Short-term bank deposits'),
        account('حساب‌های دریافتنی', 'Accounts receivable', Contact, AccountType.AccountsReceivable),
        account('اسناد دریافتنی', 'Notes receivable', Contact, AccountType.NotesReceivable),
        account('اسناد در جریان وصول', 'Checks in collection', Contact, AccountType.ChecksInCollection),
        account('موجودی کالا', 'Inventory', Product, AccountType.Inventory),
        account('مالیات بر ارزش افزودهٔ خرید', 'VAT on purchases', Nothing, AccountType.PurchaseVat),
        account('پیش‌پرداخت خرید کالا و خدمات', 'Prepayments to suppliers', Contact),
        account('پیش‌پرداخت مالیات', 'Prepaid tax'),
        account('پیش‌پرداخت هزینه‌ها', 'Prepaid expenses'),
        payrollAccount('EmployeesLoan', Contact),
        account('سپردهٔ بیمه نزد کارفرمایان', 'Insurance deposits with clients', Contact),
      ),
      heading(
        'دارایی‌های غیرجاری',
        'Non-current assets',
        account('زمین', 'Land'),
        account('ساختمان', 'Buildings'),
        account('وسایل نقلیه', 'Vehicles'),
        account('اثاثه و منصوبات', 'Furniture and fixtures'),
        account('رایانه و تجهیزات', 'Computers and equipment'),
        account('ماشین‌آلات و ابزار', 'Machinery and tools'),
        account('استهلاک انباشتهٔ ساختمان', 'Accumulated depreciation of buildings'),
        account('استهلاک انباشتهٔ وسایل نقلیه', 'Accumulated depreciation of vehicles'),
        account('استهلاک انباشتهٔ اثاثه و تجهیزات', 'Accumulated depreciation of furniture and equipment'),
        account('استهلاک انباشتهٔ ماشین‌آلات', 'Accumulated depreciation of machinery'),
        account('نرم‌افزار و دارایی‌های نامشهود', 'Software and other intangible assets'),
        account('سرقفلی', 'Goodwill'),
        account('سرمایه‌گذاری‌های بلندمدت', 'Long-term investments'),
        account('ودیعه‌ها و سپرده‌ها', 'Deposits paid', Contact),
      ),
    ),
  ),
  group(
    MainAccountType.Liabilities,
    heading(
      'بدهی‌ها',
      'Liabilities',
      heading(
        'بدهی‌های جاری',
        'Current liabilities',
        account('حساب‌های پرداختنی', 'Accounts payable', Contact, AccountType.AccountsPayable),
        account('اسناد پرداختنی', 'Notes payable', Nothing, AccountType.NotesPayable),
        account('مالیات بر ارزش افزودهٔ فروش', 'VAT on sales', Nothing, AccountType.SalesVat),
        account('مالیات بر درآمد پرداختنی', 'Income tax payable', Nothing, AccountType.IncomeTax),
        account('پیش‌دریافت از مشتریان', 'Advances from customers', Contact),
        account('حقوق و دستمزد پرداختنی', 'Salaries payable', Contact),
        payrollAccount('InsurancePayable'),
        payrollAccount('PayrollTaxesPayable'),
        account('مالیات تکلیفی پرداختنی', 'Withholding tax payable'),
        account('هزینه‌های تحقق‌یافتهٔ پرداخت‌نشده', 'Accrued expenses'),
        account('سود سهام پرداختنی', 'Dividends payable', Contact),
        account('تسهیلات کوتاه‌مدت بانکی', 'Short-term bank loans'),
      ),
      heading(
        'بدهی‌های غیرجاری',
        'Non-current liabilities',
        account('تسهیلات بلندمدت بانکی', 'Long-term bank loans'),
        account('ذخیرهٔ مزایای پایان خدمت کارکنان', 'Provision for end-of-service benefits'),
      ),
    ),
  ),
  group(
    MainAccountType.Equity,
    heading(
      'حقوق صاحبان سهام',
      'Equity',
      heading(
        'سرمایه',
        'Capital',
        account('سرمایهٔ اولیه', 'Opening capital', Contact, AccountType.OpeningCapital),
        account('افزایش یا کاهش سرمایه', 'Capital adjustment', Nothing, AccountType.CapitalAdjustment),
        account('برداشت', 'Withdrawals', Contact, AccountType.Withdrawals),
      ),
      heading(
        'اندوخته‌ها و سود',
        'Reserves and earnings',
        account('اندوختهٔ قانونی', 'Legal reserve', Nothing, AccountType.LegalReserve),
        account('سهم سود و زیان', 'Share of profit and loss', Contact, AccountType.ProfitAndLoss),
        account('سود (زیان) انباشته', 'Retained earnings', Nothing, AccountType.RetainedEarnings),
      ),
    ),
  ),
  group(
    MainAccountType.PurchaseOrCostOfGoodsSold,
    heading(
      'بهای تمام‌شدهٔ کالای فروش‌رفته',
      'Cost of goods sold',
      account('خرید کالا', 'Purchases', Product, AccountType.Purchase),
      account('برگشت از خرید', 'Purchase returns', Product, AccountType.PurchaseReturns),
      account('تخفیفات خرید', 'Purchase discounts', Nothing, AccountType.PurchaseDiscounts),
      account('بهای کالای فروش‌رفته', 'Cost of sales', Product, AccountType.CostOfGoodsSold),
    ),
  ),
  group(
    MainAccountType.Sales,
    heading(
      'فروش',
      'Sales',
      account('فروش کالا', 'Sales of goods', Product, AccountType.Sales),
      account('برگشت از فروش', 'Sales returns', Product, AccountType.SalesReturns),
      account('تخفیفات فروش', 'Sales discounts', Nothing, AccountType.SalesDiscounts),
    ),
  ),
  group(
    MainAccountType.Revenue,
    heading(
      'درآمدها',
      'Revenue',
      heading(
        'درآمدهای عملیاتی',
        'Operating revenue',
        account('درآمد ارائهٔ خدمات', 'Service revenue', Product, AccountType.ServiceRevenue),
        account('برگشت از فروش خدمات', 'Returns of services sold', Product, AccountType.ServiceReturns),
        account('درآمد حمل کالا', 'Freight revenue', Nothing, AccountType.FreightRevenue),
        account('درآمد اضافات انبار', 'Inventory surplus', Nothing, AccountType.InventoryAdjustmentIncome),
      ),
      heading(
        'درآمدهای غیرعملیاتی',
        'Other revenue',
        account('سود سپرده‌های بانکی', 'Interest income'),
        account('سود تسعیر ارز', 'Foreign exchange gains', Nothing, AccountType.ExchangeGain),
        account('سود اقساط', 'Installment interest', Nothing, AccountType.InstallmentRevenue),
        account('سود فروش دارایی‌ها', 'Gains on disposal of assets'),
        account('درآمد اجاره', 'Rental income'),
        account('درآمدهای متفرقه', 'Miscellaneous income', Nothing, AccountType.OtherRevenue),
      ),
    ),
  ),
  group(
    MainAccountType.Expenses,
    heading(
      'هزینه‌ها',
      'Expenses',
      heading(
        'هزینه‌های پرسنلی',
        'Personnel expenses',
        payrollAccount('Wages'),
        payrollAccount('Overtime'),
        payrollAccount('OvernightAllowance'),
        payrollAccount('ShiftWorkAllowance'),
        payrollAccount('MissionAllowance'),
        payrollAccount('HouseholdAllowance'),
        payrollAccount('ChildrenAllowance'),
        payrollAccount('Bonus'),
        payrollAccount('SeveranceCompensation'),
        payrollAccount('OtherAllowances'),
        payrollAccount('EmployerPaidLeave'),
        payrollAccount('EmployerPortionOfInsurance'),
        account('ایاب و ذهاب کارکنان', 'Staff transport'),
      ),
      heading(
        'هزینه‌های اداری و عمومی',
        'General and administrative expenses',
        account('اجاره', 'Rent'),
        account('آب، برق و گاز', 'Water, electricity and gas'),
        account('تلفن و اینترنت', 'Telephone and internet'),
        account('ملزومات و نوشت‌افزار', 'Office supplies'),
        account('پذیرایی و آبدارخانه', 'Refreshments'),
        account('تعمیر و نگهداری', 'Repairs and maintenance'),
        account('بیمهٔ دارایی‌ها', 'Property insurance'),
        account('حق‌الزحمهٔ حسابداری و مشاوره', 'Accounting and consulting fees'),
        account('عوارض و مالیات‌ها', 'Duties and taxes'),
        account('هزینهٔ استهلاک', 'Depreciation'),
        account('هزینه‌های متفرقه', 'Miscellaneous expenses'),
      ),
      heading(
        'هزینه‌های توزیع و فروش',
        'Selling and distribution expenses',
        account('حمل کالا', 'Freight', Nothing, AccountType.FreightExpense),
        account('تبلیغات و بازاریابی', 'Advertising and marketing'),
        account('پورسانت فروش', 'Sales commissions'),
        account('بسته‌بندی', 'Packaging'),
        account('خرید خدمات', 'Purchase of services', Product, AccountType.ServicePurchase),
        account('برگشت از خرید خدمات', 'Returns of services purchased', Product, AccountType.ServicePurchaseReturns),
        account(
          'کسری و ضایعات انبار',
          'Inventory shortage and wastage',
          Nothing,
          AccountType.InventoryAdjustmentExpense,
        ),
      ),
      heading(
        'هزینه‌های مالی',
        'Financial expenses',
        account('کارمزد بانکی', 'Bank fees', Nothing, AccountType.BankFees),
        account('سود تسهیلات بانکی', 'Interest on loans'),
        account('زیان تسعیر ارز', 'Foreign exchange losses', Nothing, AccountType.ExchangeLoss),
        account('جریمهٔ دیرکرد', 'Late payment penalties'),
      ),
    ),
  ),
  group(
    MainAccountType.OtherAccounts,
    heading(
      'سایر حساب‌ها',
      'Other accounts',
      account('تعدیل موجودی کالا', 'Inventory adjustment', Nothing, AccountType.InventoryAdjustment),
      account('خلاصهٔ سود و زیان', 'Income summary', Nothing, AccountType.IncomeSummary),
      account('حساب‌های انتظامی', 'Memorandum accounts'),
      account('طرف حساب‌های انتظامی', 'Memorandum accounts, contra'),
    ),
  ),
];
