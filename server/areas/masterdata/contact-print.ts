/*
 * Serves the list of contacts on two paths, one for printing and one for exporting, from a single
 * table definition with a separate right for each. A request's body picks the rows and may give a
 * title, and the overrides below replace what the listed columns would otherwise show.
 */
import { ActionType } from '../../../common/enums';
import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { addressOf } from '../../../common/phone';
import { provinceName } from '../../../common/provinces';
import { contact } from '../../kinds/contact';
import { defineTable, listRows } from '../../print/define-table';
import { listColumns } from '../../print/described';
import { table } from '../../print/table';

/**
 * The pattern is put to what addressOf makes of the number, not to the text as typed. It wants 09
 * and nine more digits, so 0912 is no mobile.
 */
const isMobile = (phone: string) => /^09\d{9}$/.test(addressOf(phone));
/** Several mobiles stand in one cell, from which an upload takes them all again; a number of another kind stands alone. */
const mobilesOf = ({ mobile, phoneList }: Record<'mobile' | 'phoneList', string>) =>
  mobile && !isMobile(mobile) ? mobile : [mobile, ...phoneList.split(',').filter(isMobile)].filter(Boolean).join(', ');

const rights = { print: Permission.Contact_Print, export: Permission.Contact_Excel_Export };

defineTable(
  ['print/contacts', 'export/contacts'],
  rights,
  (context, body) =>
    table({
      title: madeText(body.title ?? '') || 'Contacts',
      paperSize: 'A4-Landscape',
      rows: listRows(contact, context, body),
      columns: listColumns(contact, {
        Category: { text: (row) => row.category?.path },
        State: { text: (row) => provinceName(row.state) },
        Mobile: { code: mobilesOf },
        'Financial-Credit': { amount: (row) => row.contactCredit },
      }),
    }),
  ActionType.ExportContact,
);
