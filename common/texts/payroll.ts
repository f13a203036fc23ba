import type { Texts } from './texts';

/** Texts of the area payroll. */
export const payroll = {
  Bonus: ['عیدی و پاداش', 'Bonus'],
  ChildrenAllowance: ['حق اولاد', 'Child allowance'],
  'Copy-Brings-Former-Employees': [
    'در این رونوشت دیگر علامت «کارمند» ندارد: {0}',
    'No longer marked as “Employee” in this copy: {0}',
  ],
  EmployeePortionOfInsurance: ['بیمهٔ سهم کارمند', 'Employee insurance'],
  EmployeesLoan: ['وام کارکنان', 'Employee loans'],
  EmployerPaidLeave: ['بازخرید مرخصی', 'Unused leave pay'],
  EmployerPortionOfInsurance: ['بیمهٔ سهم کارفرما', 'Employer insurance'],
  HouseholdAllowance: ['حق مسکن و خواربار', 'Housing and food allowance'],
  InsurancePayable: ['بیمهٔ پرداختنی', 'Insurance payable'],
  MissionAllowance: ['حق مأموریت', 'Travel allowance'],
  'Net-Pay': ['خالص پرداختی', 'Net pay'],
  'No-Employee-Found': ['شخصی با علامت «کارمند» پیدا نشد', 'No contact marked as “Employee” found'],
  OtherAllowances: ['سایر مزایا', 'Other allowances'],
  OvernightAllowance: ['شب‌کاری', 'Night work allowance'],
  Overtime: ['اضافه‌کاری', 'Overtime'],
  'Pay-Slip': ['فیش حقوق', 'Pay slip'],
  'Payroll-Form': ['فیش حقوق', 'Pay slips'],
  PayrollTaxesPayable: ['مالیات حقوق پرداختنی', 'Payroll tax payable'],
  'Print-Note': ['چاپ یادداشت', 'Print note'],
  'Salary-Account-Apart': [
    'آنچه روی این حساب ثبت شود، در ماندهٔ کارمند نمی‌آید؛ آن را با «{0}» تسویه کنید.',
    'What is booked on this account does not count in the employee’s balance. Settle it by “{0}”.',
  ],
  'Salary-Account-Seen': [
    'آنچه روی این حساب ثبت شود، در ماندهٔ کارمند می‌آید و هر کس که گزارش بدهکاران و بستانکاران را دارد آن را می‌بیند.',
    'What is booked on this account counts in the employee’s balance, which everybody with the report of debtors and creditors sees.',
  ],
  'Salary-Add-Account': ['افزودن حساب', 'Add account'],
  'Salary-Amounts-Are-Left-Out': [
    'مبلغ‌های این ستون‌ها از حقوق کنار گذاشته می‌شود: {0}. ادامه می‌دهید؟',
    'The amounts in these columns will be left out of the pay: {0}. Go on?',
  ],
  'Salary-Copy-Of-Last-Year': [
    'برای شروع از حقوق سال پیش، به همان سال بروید و در این فهرست «رونوشت» را بزنید.',
    'To begin with last year’s payroll, switch to that year and choose “Copy” in this list.',
  ],
  'Salary-Deductions': ['کسورات', 'Deductions'],
  'Salary-Earnings': ['حقوق و مزایا', 'Earnings'],
  'Salary-Employee-Repeated': ['بیش از یک ردیف دارند: {0}', 'In more than one row: {0}'],
  'Salary-Is-Recorded': [
    'با شرح «{0}» پیش از این هم برای این افراد حقوق ثبت شده است: {1}',
    'Recorded as “{0}” before, too: {1}',
  ],
  'Salary-Loan-Account-Dropped': [
    'حساب وام برداشته شد، چون تفصیلی آن شخص نیست.',
    'The loan account was left out: it is not kept by contact.',
  ],
  'Salary-Loan-Is-Paid-Back': [
    '{0} در حساب «{2}» تنها {1} بدهکار است. وامی که با پرداخت عادی داده شده، در حساب خود شخص است و با این کسر کم نمی‌شود.',
    '{0} owes only {1} on the account “{2}”. A loan given by an ordinary payment stands on the contact’s own account, which this deduction does not reduce.',
  ],
  'Salary-Needs-Rows': ['دست‌کم یک کارمند با مبلغ وارد کنید.', 'Enter at least one employee with an amount.'],
  'Salary-Other-Accounts': ['بیمه، مالیات و پرداخت', 'Insurance, tax and pay'],
  'Salary-Owed-Account': ['بدهی کارمند', 'Owed by the employee'],
  'Salary-Payable-Account': ['خالص پرداختنی', 'Net pay payable'],
  'Salary-Row-Needs-Amount': ['برای کارمند دست‌کم یک مبلغ وارد کنید.', 'Enter at least one amount for the employee.'],
  'Salary-Row-Needs-Contact': [
    'کارمند را انتخاب کنید: شخصی که در مشخصاتش «کارمند» علامت دارد.',
    'Select the employee: a contact who is marked as “Employee”.',
  ],
  SeveranceCompensation: ['سنوات', 'Severance pay'],
  ShiftWorkAllowance: ['نوبت‌کاری', 'Shift allowance'],
  Wages: ['حقوق پایه', 'Base salary'],
} satisfies Texts;
