/*
 * Feeds refundParty a table of payments for a cheque of 100 and compares the ids of the proposed
 * contact and account.
 */
import { ReceiptType } from '@common/enums';
import { Check } from '@core/models/check';
import { Receipt } from '@core/models/receipt';
import { refundParty } from './refund-party';

/**
 * The default contact 0 stays 0 instead of becoming an object, so the item counts as having no
 * contact.
 */
const item = (amount: number, account: number, contact = 0) => ({
  amount,
  account: { id: account },
  contact: contact && { id: contact },
});
/**
 * Pay looks for a contact first; Unknown without an invoice goes straight to the accounts.
 */
const { Pay, Unknown } = ReceiptType;

it.each([
  [
    'the contact of the invoice',
    { receiptType2: Pay, invoice: { contact: { id: 9 } }, items: [item(100, 1, 2)] },
    9,
    undefined,
  ],
  ['the only contact, whatever the amount', { receiptType2: Pay, items: [item(7, 1, 2)] }, 2, undefined],
  [
    'the last contact with its amount',
    { receiptType2: Pay, items: [item(100, 1, 2), item(100, 1, 3), item(5, 1, 4)] },
    3,
    undefined,
  ],
  [
    'the first account with its amount',
    { receiptType2: Unknown, items: [item(5, 1), item(100, 6, 2), item(100, 7)] },
    2,
    6,
  ],
  ['nobody where no amount fits', { receiptType2: Pay, items: [item(40, 1, 2), item(60, 1, 3)] }, undefined, undefined],
])('the refund of a cheque of 100 proposes %s', (_, payment, contactId, accountId) => {
  const { contact, account } = refundParty(new Receipt(payment), new Check({ amount: 100 }));
  // A party of null yields an undefined id, which the table expects.
  expect([contact?.id, account?.id]).toEqual([contactId, accountId]);
});
