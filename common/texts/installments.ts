import type { Texts } from './texts';

/** Texts of the instalments. */
export const installments = {
  'Agreement-Basis': ['قرارداد بر پایهٔ', 'Based on'],
  'Agreement-Begins-After-Year': [
    'تاریخ قرارداد پس از پایان سال مالی است. پس از بستن سال، یا با تاریخی دیگر، به جریان می‌افتد.',
    'The agreement’s date lies after the end of the fiscal year. It can begin once the year is closed, or with another date.',
  ],
  'Agreement-Borrower': ['وام‌گیرنده', 'Borrower'],
  'Agreement-Day-Is-Booked': [
    'این قرارداد در سال مالی بسته‌شده ثبت شده است و تاریخ آن تغییر نمی‌کند.',
    'This agreement was booked in a closed fiscal year, so its date cannot change.',
  ],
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
  'Agreement-Has-Open-Checks': [
    '{0} چک به مبلغ {1} هنوز نزد شماست. آن‌ها را هم برگشت بزنید.',
    'Checks still in hand: {0}, for {1}. Return them too.',
  ],
  'Agreement-Has-One-Contact': [
    'فاکتورهای یک قرارداد باید برای یک شخص و با یک واحد پول باشند.',
    'The invoices of an agreement must have one contact and one currency.',
  ],
  'Agreement-Has-Payments': [
    'برای اقساط این قرارداد دریافت ثبت شده است. ابتدا دریافت‌ها را حذف کنید.',
    'Payments have been received for this agreement. Take them back first.',
  ],
  'Agreement-Invoices-Have-Changed': [
    'ماندهٔ فاکتورها دیگر با مبلغ وام برابر نیست. قرارداد را دوباره برای ویرایش باز و ذخیره کنید.',
    'What the invoices owe is no longer the loan amount. Open the agreement for editing again and save it.',
  ],
  'Agreement-Leaves-Receipt': [
    'اقساط قرارداد {0} این پول را مطالبه نمی‌کند. اگر دوباره رسید، آن را به‌عنوان دریافت از شخص ثبت کنید.',
    'The installments of agreement {0} do not ask for this money. If it comes later, record a receipt from the contact.',
  ],
  'Agreement-Leaves-Returned-Goods': [
    'قرارداد {0} بهای این کالا را مطالبه نمی‌کند، چون پیش از آن برگشت داده شده بود. شخص آن را جدا از اقساط بدهکار می‌شود.',
    'Agreement {0} does not ask for the price of these goods, as they came back before it. The contact will owe it apart from the installments.',
  ],
  'Agreement-Lender': ['وام‌دهنده', 'Lender'],
  'Agreement-Needs-Unpaid-Invoice': [
    'فاکتور {0} فاکتور فروش تأییدشده و پرداخت‌نشده نیست. آن را از قرارداد بردارید.',
    'Invoice {0} is not an approved, unpaid sales invoice. Take it out of the agreement.',
  ],
  'Agreement-Not-Found': [
    'این قرارداد پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This agreement was not found. It may have been deleted, or closed to you.',
  ],
  'Agreement-Of-Closed-Year': [
    'این قرارداد در سال مالی بسته‌شده نوشته شده است و حذف یا پیش‌نویس نمی‌شود.',
    'This agreement was made in a closed fiscal year. It cannot be deleted or made a draft.',
  ],
  'Agreement-Paid-Before-Its-Day': [
    'قسطی از این قرارداد پیش از تاریخ تازه دریافت شده است. تاریخ زودتری وارد کنید.',
    'An installment of this agreement was received before the new date. Enter an earlier one.',
  ],
  'Agreement-Runs-Again': [
    'قسط‌های پرداخت‌نشده دوباره مطالبه می‌شوند و آنچه با پایان قرارداد بخشوده شده بود، دوباره بدهی شخص می‌شود. قرارداد به جریان بیفتد؟',
    'Unpaid installments will be due again, and the contact will owe again what was waived at the end. Put the agreement back in progress?',
  ],
  'Agreement-Seller': ['فروشنده', 'Seller'],
  'Agreement-Starts-Early': [
    'سررسید قسط اول {0} است، پیش از تاریخ قرارداد. با همین سررسید ذخیره شود؟',
    'The first installment is due on {0}, before the agreement’s date. Save it with this due date?',
  ],
  'Agreement-State-Has-Changed': [
    'وضعیت قرارداد تغییر کرده است. آن را دوباره باز کنید.',
    'The agreement’s status has changed. Open it again.',
  ],
  'Agreement-Stays-Settled': [
    'قرارداد {0} تسویه‌شده می‌ماند و این پول را مطالبه نمی‌کند. شخص آن را جدا از مبلغ تسویه بدهکار می‌شود.',
    'Agreement {0} stays settled and does not ask for this money. The contact will owe it apart from the settlement amount.',
  ],
  Agreements: ['قراردادها', 'Agreements'],
  'Calculation-Method': ['روش محاسبه', 'Calculation method'],
  'Cancellation-Not-Allowed': [
    'مجوز دادن تخفیف را ندارید و بخشی از سود این قرارداد تا امروز سررسید شده است. آن را به تاریخ امروز لغو کنید.',
    'You are not allowed to give discounts, and some interest of this agreement is due by today. Cancel it as of today.',
  ],
  'Canceled-Agreement-Is-Over': [
    'پس از لغو این قرارداد، فاکتورهای آن پرداخت شده، تغییر کرده یا به قرارداد دیگری رفته‌اند. مبلغ را آنجا دریافت کنید یا قرارداد تازه‌ای بسازید.',
    'Since this agreement was canceled, its invoices have been paid, changed or put into another one. Receive the money there, or make a new agreement.',
  ],
  'Change-Status': ['تغییر وضعیت', 'Change status'],
  'Check-Number': ['شمارهٔ چک', 'Check number'],
  'Delete-Receipt': ['حذف دریافت', 'Delete receipt'],
  'Formula-1': ['اقساط مساوی، سود بر ماندهٔ وام', 'Equal installments, interest on the balance'],
  'Formula-2': ['سود ساده بر کل وام', 'Simple interest on the whole loan'],
  'Installment-Agreement-SMS': ['{0}\nاقساط شما: {1}\n{2}', '{0}\nYour installments: {1}\n{2}'],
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
    'این قسط پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This installment was not found. It may have been deleted, or closed to you.',
  ],
  'Installment-Paid-By-Check': [
    'این قسط با وصول یا خرج چک پرداخت شده است. آن را در فهرست چک‌ها برگردانید.',
    'This installment was paid by its check. Take that back in the list of checks.',
  ],
  'Installment-Paid-Without-Mark': [
    'نشان «دریافت‌شده» از قسط {0} برداشته شود؟ قسط پرداخت‌شده می‌ماند، زیرا چک آن وصول یا خرج شده است.',
    'Take the mark “Received” off installment {0}? It stays paid, for its check was cleared or endorsed.',
  ],
  'Installment-Receipt-In-Closed-Year': [
    'دریافت این قسط در سال مالی بسته‌شده ثبت شده است و حذف نمی‌شود.',
    'The receipt of this installment lies in a closed fiscal year and cannot be deleted.',
  ],
  'Installment-Received-On-Other-Day': [
    'تاریخ دریافت قسط باید بین تاریخ قرارداد و امروز باشد.',
    'An installment is received on a day between the agreement’s date and today.',
  ],
  'Installment-Unpaid-Again': [
    'قسط {0} دوباره پرداخت‌نشده شود؟ با این کار پولی ثبت یا حذف نمی‌شود.',
    'Make installment {0} unpaid again? This books no money and deletes none.',
  ],
  'Installment-Unpaid-Without-Receipt': [
    'دریافت {0} حذف شود؟ پول آن از دفاتر حذف می‌شود و قسط {1} دوباره پرداخت‌نشده می‌شود.',
    'Delete receipt {0}? Its money leaves the books, and installment {1} is unpaid again.',
  ],
  'Installment-Settled-Without-Receipt': [
    'دریافت {0} حذف شود؟ پول آن از دفاتر حذف می‌شود. قرارداد تسویه‌شده می‌ماند و شخص این پول را جدا از مبلغ تسویه بدهکار می‌شود.',
    'Delete receipt {0}? Its money leaves the books. The agreement stays settled, and the contact will owe this money apart from the settlement amount.',
  ],
  'Installment-Surplus': [
    '{0} بیش از قسط‌های پرداخت‌شده در حساب شخص مانده است.',
    '{0} stands on the contact’s account beyond the paid installments.',
  ],
  'Installment-Surplus-Pays-Next': [
    '{0} بیش از قسط‌های پرداخت‌شده در حساب شخص مانده است. {2|قسط|قسط‌های} {1} دریافت‌شده علامت بخورد؟',
    '{0} stands on the contact’s account beyond the paid installments. Mark {2|installment|installments} {1} as received?',
  ],
  'Installments-Paid-On-Account': [
    '{0} از این قسط‌ها پیش‌تر به حساب شخص پرداخت شده است، بدون آن‌که قسطی نام برده شود.',
    '{0} of these installments has been paid already, on the contact’s account and not by name.',
  ],
  'Invoice-In-Other-Agreement': [
    'فاکتور {0} در قرارداد دیگری است. آن را از این قرارداد بردارید.',
    'Invoice {0} is in another agreement. Take it out of this one.',
  ],
  'Invoice-Of-Other-Contact': [
    'فاکتور {0} برای شخص دیگری است. هر قرارداد یک شخص دارد.',
    'Invoice {0} belongs to another contact. An agreement has one contact.',
  ],
  'Loan-Is-Paid-Apart': [
    'این قرارداد خودِ وام را در حساب شخص ثبت نمی‌کند. اگر شخص این مبلغ را از پیش بدهکار نیست، پرداخت وام را جداگانه ثبت کنید.',
    'This agreement does not book the loan itself. Unless the contact owes the amount already, record its payment separately.',
  ],
  'Mark-Beside-Receipts': [
    '{0} برای این قسط دریافت شده است. این علامت برای بقیهٔ آن، یعنی {1} است.',
    '{0} has been received for this one. The mark is for the other {1}.',
  ],
  'Mark-Beside-Surplus': [
    '{0} بیش از قسط‌های پرداخت‌شده در حساب شخص مانده است و برای این قسط به حساب می‌آید. این علامت برای بقیهٔ آن، یعنی {1} است.',
    '{0} stands on the contact’s account beyond the paid installments and counts for this one. The mark is for the other {1}.',
  ],
  'Period-In-Days': ['دوره (روز)', 'Period (days)'],
  'Receipt-Does-Not-Fit-Installment': [
    'این دریافت به قسط نمی‌خورد. باید از شخص همین قرارداد و تنها برای این قسط باشد.',
    'This receipt does not fit the installment. It must be from the agreement’s contact and for this installment alone.',
  ],
  'Receipt-Pays-Installment': [
    'این دریافت بابت یک قسط است و باید از شخص همان قرارداد بماند.',
    'This receipt pays an installment, so it must stay a receipt from the agreement’s contact.',
  ],
  'Received-Books-Nothing': [
    'با این کار پولی ثبت نمی‌شود. فقط برای پولی است که قبلاً ثبت شده؛ در غیر این صورت «دریافت» را انتخاب کنید.',
    'This books no money. Use it when the money is recorded already, otherwise use “Receipt”.',
  ],
  'Received-Books-Nothing-Beside-Check': [
    'با این کار پولی ثبت نمی‌شود. برای پولی که رسیده است ابتدا چک قسط را برگشت بزنید.',
    'This books no money. If money came in, return the installment’s check first.',
  ],
  'Received-Books-Nothing-Once-Settled': [
    'با این کار پولی ثبت نمی‌شود. مبلغ تسویه را در «خزانه» به‌عنوان دریافت از این شخص ثبت کنید.',
    'This books no money. Record the settlement amount as an ordinary receipt from this contact.',
  ],
  Rounding: ['گرد کردن', 'Rounding'],
  'Settlement-Above-Remaining': [
    'از قسط‌ها فقط {0} مانده است. قرارداد با {1} تسویه و تفاوت آن سود اقساط ثبت شود؟',
    'Only {0} is left of the installments. Settle for {1} and book the difference as interest income?',
  ],
  'Settlement-Not-Allowed': [
    'مجوز دادن تخفیف را ندارید. مبلغ تسویه نمی‌تواند کمتر از {0} باشد.',
    'You are not allowed to give discounts. The settlement amount must be at least {0}.',
  ],
  'Settlement-Amount': ['مبلغ تسویه', 'Settlement amount'],
  'Settlement-Amount-Hint': [
    'این مبلغ تا ثبت دریافت آن، بدهی شخص می‌ماند.',
    'The contact owes this amount until you record its receipt.',
  ],
  'Taken-Off-Installments': ['کسر از اقساط (برگشتی یا دریافت)', 'Taken off (returns or receipts)'],
  'View-Receipt': ['نمایش دریافت', 'View receipt'],
  'Waived-Interest': ['سود بخشوده‌شده', 'Waived interest'],
} satisfies Texts;
