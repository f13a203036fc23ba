import { Type } from '../../../common/calls/schema';
import { AccessLimitationType, DetailType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { businessAction } from '../../http/calls';
import { account } from '../../kinds/account';
import { contact } from '../../kinds/contact';
import { attachable } from '../../records/attachable';
import { anyRecord, defineRecord, inClosedYear } from '../../records/define-record';
import { fieldFault } from '../../records/faults';
import { code, flag, lines, link, number, reference, text, type ReadScope } from '../../records/fields';
import { namedBy } from '../../records/limits';
import { refuseUnfit } from '../treasury/places';

const percent = () => number(0, { range: [0, 100], label: 'Percent' });
/** -1 where the salesman's own percentage holds. */
const override = () => number(-1, { range: [-1, 100], label: 'Percent' });

/** People who earn a part of what they sell. */
export const salesman = defineRecord('salesman', {
  rights: { view: Permission.Salesman_View, save: Permission.Salesman_Save, delete: Permission.Salesman_Delete },
  notFound: 'salesman-Not-Found',
  fields: {
    code: code(4),
    name: text(100, { required: true }),
    active: flag(true),
    note: text(1000),
    salesPercent: percent(),
    salesReturnPercent: percent(),
    excludeDiscount: flag(),
    excludeAdditionDeduction: flag(),
    /** The commission is booked for the contact, as an expense. */
    addJournalRecord: flag(),
    contact: link(contact, { closes: false }),
    expenseAccount: link(account),
    /** Other percentages for a product, or for a category with all that stands below it. */
    items: lines({
      productId: reference('product', { along: true }),
      categoryId: reference('category', { along: true }),
      salesPercent: override(),
      salesReturnPercent: override(),
    }),
  },
  check: ({ addJournalRecord, contact, expenseAccount }, scope) => {
    if (!addJournalRecord) return null;
    // A sale knows no bank or product that the account might ask for.
    if (expenseAccount) refuseUnfit(scope, expenseAccount, [DetailType.Contact]);
    if (contact && expenseAccount) return null;
    return fieldFault(scope.language, 'Validation-Required-Select', contact ? 'Expense-Account' : 'Contact').text;
  },
  named: namedBy('code', AccessLimitationType.DefaultSalesman),
  calls: { lists: 'paged' },
});
attachable(salesman, { type: 'Salesman', noteKey: 'salesman-', by: 'code' });

businessAction(
  'salesman/save2',
  Permission.Salesman_Save,
  Type.Object({ salesman: anyRecord, items: Type.Array(anyRecord) }),
  (context, body) => salesman.save(context, { ...body.salesman, items: body.items }),
  inClosedYear,
);

/** The salesman that a member is; null when the member sells nothing, or the salesman has gone. */
export function salesmanByCode(scope: ReadScope, code: string) {
  return (code && salesman.all({ ...scope, member: null }, ['code', '=', code])[0]) || null;
}
