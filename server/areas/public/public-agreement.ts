/*
 * Shows an instalment agreement to its contact through a link, and makes a payment link for one of
 * its instalments. Both requests start in openAgreement, so the page and the payment key follow
 * the same rules on what can be paid online. The key request stores a new link of kind 'payment'
 * that carries the contact, the amount and the instalment's number.
 */
import { InstallmentAgreementStatus, InstallmentPaymentMethod, CheckStatus } from '../../../common/enums';
import { projectOf } from '../../../common/installments';
import { type OpenContext, openRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { takesPayments } from '../../kinds/settings';
import { addLinkFrom } from '../../store/public-links';
import { agreement, findAgreement, isGivenBack, owesSettlement, shownAgreement } from '../installments/agreement';
import { owesLessOfItem } from './online-payment';
import { letterhead, openLink, refuseOthers, shown, stillThere } from './outsider';

/**
 * What is answered comes from the row that shownAgreement makes, while isGivenBack and
 * owesLessOfItem are asked about the agreement as it was found.
 */
function openAgreement(context: OpenContext) {
  const { link, books } = openLink(context, context.params['key'], 'installment');
  const { id } = stillThere(agreement.rows(books, [link.agreementId!]));
  const found = findAgreement(books, id);
  const row = shownAgreement(found);
  refuseOthers(link, row);
  const asks = row.status === InstallmentAgreementStatus.InProgress && !isGivenBack(found);
  // An instalment with a cheque that may still be cleared can't be paid online, or it would be paid twice.
  const open = row.items.filter(({ paid, asked }) => !paid && asked > 0);
  const payable = open.filter(
    ({ paymentMethod, checkStatus }) =>
      paymentMethod !== InstallmentPaymentMethod.Check || checkStatus === CheckStatus.Refunded,
  );
  // Online payment waits for the first open instalment: with 3 on an uncleared cheque and 4 in
  // cash, payable starts at 4 and open at 3, so nothing is offered. Comparing objects works
  // because filter keeps the same ones. Without the length check, two empty lists would compare as
  // undefined to undefined and pass.
  const enablePayment =
    asks && open.length > 0 && open[0] === payable[0] && takesPayments(books, books.business.currency);
  return {
    link,
    books,
    row,
    payable,
    enablePayment,
    owesLess: enablePayment && owesLessOfItem(books, found, open[0]),
  };
}

openRead('public/installmentAgreement/:key', null, (context) => {
  const { books, row, enablePayment, owesLess } = openAgreement(context);
  return {
    business: letterhead(books.business),
    agreement: {
      ...shown(row, 'number', 'status', 'date', 'invoiceText', 'invoiceAmount', 'prepayment', 'loan', 'totalAmount'),
      ...shown(row, 'installmentCount', 'installmentPeriod', 'installmentAmount'),
      ...shown(row, 'paidCount', 'paidAmount', 'returned', 'remainingCount', 'remainingAmount', 'settledFor'),
      contact: shown(row.contact, 'code', 'displayName'),
      items: row.items.map((item) => ({
        ...shown(
          item,
          'id',
          'number',
          'date',
          'amount',
          'waived',
          'received',
          'asked',
          'expected',
          'paid',
          'agreementStatus',
          'payDate',
          'paymentMethod',
        ),
        ...shown(item, 'checkNumber', 'checkSayyad', 'checkBank', 'checkBranch', 'checkStatus'),
      })),
    },
    enablePayment,
    owesLess,
    owesSettlement: owesSettlement(books, row),
    language: books.language,
  };
});

openRead('public/getInstallmentPaymentKey/:key/:installmentId', null, (context) => {
  const { link, row, payable, enablePayment } = openAgreement(context);
  const isMeant = ({ id }: { id: number }) => id === Number(context.params['installmentId']);
  // Asked first, because a paid instalment isn't in payable either and would otherwise get the
  // vaguer refusal below.
  refuse(row.items.find(isMeant)?.paid && 'Installment-Has-Been-Paid');
  const item = payable.find(isMeant);
  refuse(!(enablePayment && item) && 'Online-Payment-Not-Offered');
  // The amount is fixed here. The instalment goes by its number, for dueInstallment looks it up so
  // when the money is booked, and it is settled only if no more than this amount is asked by then.
  const key = addLinkFrom(context.accounts, context.params['key'], {
    ...shown(link, 'businessKey', 'yearNumber', 'language'),
    kind: 'payment',
    contactId: row.contact!.id,
    amount: item!.asked,
    projectId: projectOf(row.invoices)?.id,
    installment: { agreementId: row.id, number: item!.number },
  });
  return { key };
});
