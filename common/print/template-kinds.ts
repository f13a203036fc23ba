import type { Translator } from '../localization/translator';
import { type Caption, type FieldGroup, fieldGroups } from './field-groups';
import { PrintFormType } from './form-type';
import { type FormSection, newPageSetting, newSection, type PrintTemplate } from './template';

interface Kind {
  title: string;
  /**
   * The sections between the form's own head and foot, with their heights. Labels and checks have neither these nor a
   * foot.
   */
  sections?: Record<string, number>;
  /** The size of the paper in millimetres, without margins. */
  paper?: [width: number, height: number];
  /** The kind's own fields by caption; those of the business and the print follow in every kind. */
  groups: Record<string, FieldGroup>;
}

export const templateKinds: Record<PrintFormType, Kind> = {
  [PrintFormType.Invoice]: {
    title: 'Invoice',
    sections: {
      'Invoice-Header': 100,
      'Invoice-Detail': 100,
      'Invoice-Footer': 0,
      'Payment-Detail': 0,
      'Payment-Footer': 0,
    },
    groups: {
      Invoice: 'invoice',
      Contact: 'contact',
      'Invoice-Items': 'invoiceItems',
      'Payment-Detail': 'paymentItems',
    },
  },
  [PrintFormType.WarehouseReceipt]: {
    title: 'Warehouse-Receipt',
    sections: { 'Receipt-Header': 100, 'Receipt-Detail': 100, 'Receipt-Footer': 0 },
    groups: {
      'Warehouse-Receipt': 'warehouseReceipt',
      Items: 'warehouseReceiptItem',
      Warehouse: 'warehouse',
      'Destination-Warehouse': 'destinationWarehouse',
      Invoice: 'invoice',
      Contact: 'contact',
    },
  },
  [PrintFormType.ProductBarcode]: { title: 'Barcode', paper: [50, 30], groups: { Product: 'product' } },
  [PrintFormType.Document]: {
    title: 'Document-Title',
    sections: { 'Document-Header': 100, 'Document-Detail': 100, 'Document-Footer': 0 },
    groups: { 'Document-Title': 'document', Transactions: 'documentTransaction' },
  },
  [PrintFormType.InstallmentAgreement]: {
    title: 'Installment-Agreement',
    sections: { 'Agreement-Header': 100, 'Agreement-Detail': 100, 'Agreement-Footer': 0 },
    groups: { 'Installment-Agreement': 'agreement', Installment: 'installment', Contact: 'contact' },
  },
  [PrintFormType.Receipt]: {
    title: 'Receive-And-Pay',
    sections: {
      'Receipt-Header': 100,
      'Receipt-Items': 100,
      'Receipt-Items-Footer': 0,
      'Receipt-Transactions': 100,
      'Receipt-Footer': 0,
    },
    groups: {
      'Receive-And-Pay': 'receipt',
      'Receipt-Items': 'receiptItems',
      Contact: 'contact',
      'Receipt-Transactions': 'receiptTransactions',
    },
  },
  [PrintFormType.Contact]: { title: 'Contact', sections: { Detail: 100 }, groups: { Contact: 'contact' } },
  [PrintFormType.Product]: { title: 'Product', sections: { Detail: 100 }, groups: { Product: 'product' } },
  [PrintFormType.Check]: { title: 'Bank-Check', paper: [150, 50], groups: { 'Bank-Check': 'check' } },
};

/** Sets what a kind prescribes for its sections, whatever a stored record says. */
export function markSection(type: PrintFormType, section: FormSection): FormSection {
  if (type === PrintFormType.Invoice && section.key === 'Invoice-Detail') section.repeatable = true;
  // Labels and checks have paper of their own size, which a section soon exceeds.
  if (templateKinds[type].paper && section.key === 'Form-Header') section.highlightHeight = true;
  return section;
}

export function createNew(type: PrintFormType, t: Translator): PrintTemplate {
  const { sections, paper } = templateKinds[type];
  const heights = { 'Form-Header': 100, ...sections, ...(sections && { 'Form-Footer': 100 }), 'Form-End': 0 };
  const margins = { left: 0, top: 0, right: 0, bottom: 0 };
  return {
    id: 0,
    name: t.translate('Untitled'),
    type,
    sections: Object.entries(heights).map(([key, height]) => markSection(type, newSection(key, height))),
    pageSetting: {
      ...newPageSetting(),
      ...(paper && { margins, paperKind: 'Custom', width: paper[0], height: paper[1] }),
    },
    dateFormat: '',
  };
}

export interface FieldTreeNode {
  id: number;
  /** The id of the group that holds the node; 0 at the root. */
  parentId: number;
  /** The title is translated, as is the path. */
  title: string;
  /** The code of the field; empty for a group. */
  field: string;
  fullPath: string;
}

/** The fields of a line's product stand below these. */
const lineProducts = ['II_Product', 'WRI_Product'];

/** The groups of a kind, then their fields. */
export function getTreeNodes(type: PrintFormType, t: Translator): FieldTreeNode[] {
  const node = (id: number, caption: Caption, field: string, parent?: FieldTreeNode): FieldTreeNode => {
    const title = [caption]
      .flat()
      .map((part) => t.translate(part))
      .join(' ');
    return { id, parentId: parent?.id ?? 0, title, field, fullPath: parent ? `${parent.fullPath} : ${title}` : title };
  };
  const fieldsOf = (group: FieldGroup, parent: FieldTreeNode): FieldTreeNode[] => {
    const fields = Object.entries<Caption>(fieldGroups[group]).map(([code, caption], place) =>
      node(1000 * parent.id + place, caption, code, parent),
    );
    return lineProducts.includes(fields[0].field) ? [...fields, ...fieldsOf('product', fields[0])] : fields;
  };
  const groups = Object.entries<FieldGroup>({ ...templateKinds[type].groups, Business: 'business', Print: 'print' });
  const roots = groups.map(([caption], place) => node(place + 1, caption, ''));
  return [...roots, ...groups.flatMap(([, group], place) => fieldsOf(group, roots[place]))];
}
