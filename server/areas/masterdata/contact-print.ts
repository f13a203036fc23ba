import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { provinceName } from '../../../common/provinces';
import { contact } from '../../kinds/contact';
import { defineTable, listRows } from '../../print/define-table';
import { table } from '../../print/table';

const rights = { print: Permission.Contact_Print, export: Permission.Contact_Excel_Export };

defineTable(['print/contacts', 'export/contacts'], rights, (context, body) =>
  table({
    title: madeText(body.title ?? '') || 'Contacts',
    paperSize: 'A4-Landscape',
    rows: listRows(contact, context, body),
    columns: {
      Code: { code: (row) => row.code },
      Category: { text: (row) => row.category?.path },
      'Display-Name': { text: (row) => row.displayName },
      Title: { text: (row) => row.title },
      FirstName: { text: (row) => row.firstName },
      LastName: { text: (row) => row.lastName },
      Company: { text: (row) => row.company },
      Customer: { flag: (row) => row.isCustomer },
      Vendor: { flag: (row) => row.isVendor },
      Employee: { flag: (row) => row.isEmployee },
      Country: { text: (row) => row.country },
      State: { text: (row) => provinceName(row.state) },
      City: { text: (row) => row.city },
      Address: { text: (row) => row.address },
      'Postal-Code': { code: (row) => row.postalCode },
      Mobile: { code: (row) => row.mobile },
      Phone: { code: (row) => row.phone },
      Fax: { code: (row) => row.fax },
      Email: { code: (row) => row.email },
      Website: { code: (row) => row.website },
      'National-Code': { code: (row) => row.nationalCode },
      'Economic-Code': { code: (row) => row.economicCode },
      'Registration-Number': { code: (row) => row.registrationNumber },
      'Financial-Credit': { amount: (row) => row.contactCredit },
      BirthDate: { date: (row) => row.birthDate },
      MembershipDate: { date: (row) => row.membershipDate },
      Note: { text: (row) => row.note },
      Active: { flag: (row) => row.active },
    },
  }),
);
