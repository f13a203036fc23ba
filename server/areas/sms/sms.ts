import { ActionType, SmsFilterType } from '../../../common/enums';
import { businessRead, yearAction } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { Type } from '../../http/schema';
import { inClosedYear } from '../../records/define-record';

/** The number from which the local stand-in sends; nothing leaves the machine, and nothing is charged. */
const lines = ['30001000'];

businessRead('sms/status', null, () => ({ active: true, lines }));

/** Sends one message to the given numbers. */
yearAction(
  'sms/send',
  null,
  Type.Object({
    filterType: Type.Literal(SmsFilterType.Numbers),
    template: Type.String({ minLength: 1, maxLength: 400 }),
    line: Type.String(),
    phoneNumbers: Type.Array(Type.String({ pattern: '^\\+?[0-9]{5,15}$' }), { minItems: 1, maxItems: 1000 }),
  }),
  ({ outbox, log }, { template, line, phoneNumbers }) => {
    if (!lines.includes(line)) throw new Refusal('Invalid-Data');
    phoneNumbers.forEach((to) => outbox.send({ kind: 'sms', to, text: template }));
    log(ActionType.SmsSend, 0, phoneNumbers.join(', '));
  },
  inClosedYear,
);
