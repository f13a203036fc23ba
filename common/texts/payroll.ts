import type { Texts } from './texts';

/** Texts of the area payroll. */
export const payroll = {
  'Agreement-Basis': ['قرارداد بر پایهٔ', 'Based on'],
  'Agreement-Borrower': ['وام‌گیرنده', 'Borrower'],
  'Agreement-Ended-In-Closed-Year': [
    'این قرارداد در سال مالی بسته‌شده تسویه یا لغو شده است و دوباره به جریان نمی‌افتد.',
    'This agreement was settled or canceled in a closed fiscal year and cannot be reopened.',
  ],
  'Agreement-Ends-Before-Its-Day': [
    'قرارداد نمی‌تواند پیش از تاریخ خودش تسویه یا لغو شود.',
    'An agreement cannot be settled or canceled before its own date.',
  ],
  'Agreement-Follows-Invoices': [
    'ماندهٔ فاکتورها تغییر کرده است و اقساط دوباره محاسبه شد. قرارداد را ذخیره کنید.',
    'What the invoices owe has changed, so the installments were worked out again. Save the agreement.',
  ],
  'Agreement-Has-One-Contact': [
    'فاکتورهای یک قرارداد باید برای یک شخص و با یک واحد پول باشند.',
    'The invoices of an agreement must have one contact and one currency.',
  ],
  'Agreement-Has-Paid-Installments': [
    'این قرارداد قسط دریافت‌شده دارد. ابتدا دریافت‌ها را حذف کنید.',
    'This agreement has paid installments. Take those payments back first.',
  ],
  'Agreement-Invoices-Have-Changed': [
    'ماندهٔ فاکتورها دیگر با مبلغ وام برابر نیست. قرارداد را دوباره برای ویرایش باز و ذخیره کنید.',
    'What the invoices owe is no longer the loan amount. Open the agreement for editing again and save it.',
  ],
  'Agreement-Lender': ['وام‌دهنده', 'Lender'],
  'Agreement-Needs-Unpaid-Invoice': [
    'فاکتور {0} فاکتور فروش تأییدشده و پرداخت‌نشده نیست. آن را از قرارداد بردارید.',
    'Invoice {0} is not an approved, unpaid sales invoice. Take it out of the agreement.',
  ],
  'Agreement-Not-Found': [
    'این قرارداد پیدا نشد. شاید حذف شده باشد.',
    'This agreement was not found. It may have been deleted.',
  ],
  'Agreement-Of-Closed-Year': [
    'این قرارداد در سال مالی بسته‌شده نوشته شده است و حذف یا پیش‌نویس نمی‌شود.',
    'This agreement was made in a closed fiscal year. It cannot be deleted or made a draft.',
  ],
  'Agreement-State-Has-Changed': [
    'وضعیت قرارداد تغییر کرده است. آن را دوباره باز کنید.',
    'The agreement’s status has changed. Open it again.',
  ],
  Agreements: ['قراردادها', 'Agreements'],
  Bonus: ['عیدی و پاداش', 'Bonus'],
  'Calculation-Method': ['روش محاسبه', 'Calculation method'],
  'Change-Invoice-Pattern': ['تغییر الگو', 'Change pattern'],
  'Change-Invoice-Subject': ['تغییر موضوع', 'Change subject'],
  'Change-Invoice-Type': ['تغییر نوع', 'Change type'],
  'Change-Reference': ['تغییر مرجع', 'Change reference'],
  'Change-Serial': ['تغییر سریال', 'Change serial'],
  'Change-Settlement-Method': ['تغییر روش تسویه', 'Change settlement'],
  'Change-Status': ['تغییر وضعیت', 'Change status'],
  'Check-Number': ['شمارهٔ چک', 'Check number'],
  ChildrenAllowance: ['حق اولاد', 'Child allowance'],
  'Delete-Receipt': ['حذف دریافت', 'Delete receipt'],
  EmployeePortionOfInsurance: ['بیمهٔ سهم کارمند', 'Employee insurance'],
  EmployeesLoan: ['وام کارکنان', 'Employee loans'],
  EmployerPaidLeave: ['بازخرید مرخصی', 'Unused leave pay'],
  EmployerPortionOfInsurance: ['بیمهٔ سهم کارفرما', 'Employer insurance'],
  'Formula-1': ['اقساط مساوی، سود بر ماندهٔ وام', 'Equal installments, interest on the balance'],
  'Formula-2': ['سود ساده بر کل وام', 'Simple interest on the whole loan'],
  HouseholdAllowance: ['حق مسکن و خواربار', 'Housing and food allowance'],
  'Installment-Agreement-SMS': [
    '{0}\nبرای دیدن و پرداخت اقساط: {1}\n{2}',
    '{0}\nSee and pay your installments: {1}\n{2}',
  ],
  'Installment-Check-Has-Moved-On': [
    'روی چک قسط {0} عملیاتی ثبت شده است. ابتدا آن را در فهرست چک‌ها برگردانید.',
    'The check of installment {0} has moved on. Take that back in the list of checks first.',
  ],
  'Installment-Is-Paid': ['این قسط قبلاً دریافت شده است.', 'This installment has already been paid.'],
  'Installment-Needs-Check-Number': [
    'قسط {0} شمارهٔ چک ندارد. آن را در ویرایش قرارداد وارد کنید.',
    'Installment {0} has no check number. Enter it in the agreement’s editor.',
  ],
  'Installment-Not-Found': [
    'این قسط پیدا نشد. شاید حذف شده باشد.',
    'This installment was not found. It may have been deleted.',
  ],
  'Installment-Paid-By-Check': [
    'این قسط با وصول یا خرج چک پرداخت شده است. آن را در فهرست چک‌ها برگردانید.',
    'This installment was paid by its check. Take that back in the list of checks.',
  ],
  'Installment-Receipt-In-Closed-Year': [
    'دریافت این قسط در سال مالی بسته‌شده ثبت شده است و حذف نمی‌شود.',
    'The receipt of this installment lies in a closed fiscal year and cannot be deleted.',
  ],
  InsurancePayable: ['بیمهٔ پرداختنی', 'Insurance payable'],
  'Invoice-In-Other-Agreement': [
    'فاکتور {0} در قرارداد دیگری است. آن را از این قرارداد بردارید.',
    'Invoice {0} is in another agreement. Take it out of this one.',
  ],
  'Invoice-Of-Other-Contact': [
    'فاکتور {0} برای شخص دیگری است. هر قرارداد یک شخص دارد.',
    'Invoice {0} belongs to another contact. An agreement has one contact.',
  ],
  MissionAllowance: ['حق مأموریت', 'Travel allowance'],
  'Net-Pay': ['خالص پرداختی', 'Net pay'],
  OtherAllowances: ['سایر مزایا', 'Other allowances'],
  OvernightAllowance: ['شب‌کاری', 'Night work allowance'],
  Overtime: ['اضافه‌کاری', 'Overtime'],
  'Pay-Slip': ['فیش حقوق', 'Pay slip'],
  'Payroll-Form': ['فیش حقوق', 'Pay slips'],
  PayrollTaxesPayable: ['مالیات حقوق پرداختنی', 'Payroll tax payable'],
  'Period-In-Days': ['دوره (روز)', 'Period (days)'],
  'Print-Note': ['چاپ یادداشت', 'Print note'],
  'Receipt-Does-Not-Fit-Installment': [
    'دریافت ذخیره شد، اما به قسط وصل نشد. باید از شخص همین قرارداد و تنها برای این قسط باشد.',
    'The receipt is saved, but not linked to the installment. It must be from the agreement’s contact and for this installment alone.',
  ],
  'Receipt-Pays-Installment': [
    'این دریافت بابت یک قسط است و باید از شخص همان قرارداد بماند.',
    'This receipt pays an installment, so it must stay a receipt from the agreement’s contact.',
  ],
  'Receipt-Below-Installment': [
    'دریافت ذخیره شد، اما به قسط وصل نشد، چون کمتر از مبلغ قسط ({0}) است. مبلغ را اصلاح و دوباره ذخیره کنید.',
    'The receipt is saved, but not linked to the installment: it is less than the {0} due. Correct its amount and save it again.',
  ],
  'Receipt-Pays-Installment-Amount': [
    'این دریافت بابت قسطی به مبلغ {0} است و نباید کمتر از آن شود.',
    'This receipt pays an installment of {0}, so it cannot be less than that.',
  ],
  Rounding: ['گرد کردن', 'Rounding'],
  'Salary-Add-Account': ['افزودن حساب', 'Add account'],
  'Salary-Deductions': ['کسورات', 'Deductions'],
  'Salary-Earnings': ['حقوق و مزایا', 'Earnings'],
  'Salary-Loan-Account-Dropped': [
    'حساب وام برداشته شد، چون تفصیلی آن شخص نیست.',
    'The loan account was left out: it is not kept by contact.',
  ],
  'Salary-Needs-Rows': ['دست‌کم یک کارمند با مبلغ وارد کنید.', 'Enter at least one employee with an amount.'],
  'Salary-Other-Accounts': ['بیمه، مالیات و پرداخت', 'Insurance, tax and pay'],
  'Salary-Owed-Account': ['بدهی کارمند', 'Owed by the employee'],
  'Salary-Payable-Account': ['خالص پرداختنی', 'Net pay payable'],
  'Salary-Row-Needs-Amount': ['برای کارمند دست‌کم یک مبلغ وارد کنید.', 'Enter at least one amount for the employee.'],
  'Salary-Row-Needs-Contact': ['کارمند را انتخاب کنید.', 'Select the employee.'],
  'Settlement-Amount': ['مبلغ تسویه', 'Settlement amount'],
  SeveranceCompensation: ['سنوات', 'Severance pay'],
  ShiftWorkAllowance: ['نوبت‌کاری', 'Shift allowance'],
  'Tax-Acceptor-Number': ['شمارهٔ پذیرنده', 'Merchant number'],
  'Tax-Additional-Data': ['اطلاعات اضافی صورت‌حساب', 'Additional invoice data'],
  'Tax-Contract-Id': ['شناسهٔ یکتای ثبت قرارداد فروشنده', 'Seller’s contract registration ID'],
  'Tax-Errors': ['{0} خطا', 'Errors: {0}'],
  'Tax-Fault-Buyer': [
    'صورت‌حساب نوع 1 کد اقتصادی یا کد/شناسهٔ ملی خریدار را لازم دارد.',
    'An invoice of type 1 needs the buyer’s economic code or national ID.',
  ],
  'Tax-Fault-Contract': [
    'الگوی پیمانکاری شناسهٔ ثبت قرارداد را لازم دارد.',
    'A contracting invoice needs the contract’s registration ID.',
  ],
  'Tax-Fault-Duplicate': [
    'این فاکتور قبلاً پذیرفته شده است. آن را اصلاحی یا ابطالی بفرستید.',
    'This invoice was accepted before. Send it as a correction or a cancellation.',
  ],
  'Tax-Fault-Memory': [
    'شناسهٔ حافظهٔ مالیاتی در تنظیمات وارد نشده است.',
    'The tax memory ID is missing in the settings.',
  ],
  'Tax-Fault-Payment': [
    'صورت‌حساب نوع 3 شمارهٔ پایانه و شمارهٔ پیگیری را لازم دارد.',
    'An invoice of type 3 needs the terminal number and the tracking number.',
  ],
  'Tax-Fault-Reference': [
    'صورت‌حساب اصلاحی یا ابطالی شمارهٔ مالیاتی مرجع را لازم دارد.',
    'A correction or cancellation needs the reference tax ID.',
  ],
  'Tax-Fault-Seller': [
    'کد اقتصادی یا شناسهٔ ملی کسب‌وکار وارد نشده است.',
    'The business has no economic code or national ID.',
  ],
  'Tax-Fault-Serial': ['این سریال قبلاً به کار رفته است.', 'This serial has already been used.'],
  'Tax-Inquiry': ['استعلام نتیجه', 'Check result'],
  'Tax-Invoice-Is-Locked': [
    'فاکتور {0} به سامانهٔ مودیان ارسال شده است و تغییر، حذف یا ارسال دوباره ندارد.',
    'Invoice {0} is with the tax office. It cannot be changed, deleted or sent again.',
  ],
  'Tax-Needs-Approved-Sale': [
    'فاکتور {0} فروش یا برگشت از فروش تأییدشده نیست و ارسال نمی‌شود.',
    'Invoice {0} is not an approved sale or sales return, so it cannot be sent.',
  ],
  'Tax-Nothing-To-Inquire': [
    'استعلام تنها برای فاکتورهای ارسال‌شده است.',
    'Only sent invoices have a result to check.',
  ],
  'Tax-Tracking-Number': ['شمارهٔ پیگیری', 'Tracking number'],
  'View-Receipt': ['نمایش دریافت', 'View receipt'],
  Wages: ['حقوق پایه', 'Base salary'],
} satisfies Texts;
