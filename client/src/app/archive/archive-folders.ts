/** A folder of the archive. Without a type it only holds others. */
export interface ArchiveFolder {
  /**
   * Unique in the whole list, as the others refer to it by `parentId`.
   */
  id: number;
  /**
   * The id of the folder that holds this one; 0 for the topmost, which is no folder's id.
   */
  parentId: number;
  type: string;
  /**
   * Tells folders of the same `type` apart: Receive, Pay, Revenue and Expense all have the type
   * Receipt.
   */
  type2: string;
  /** The name of the folder, as a message key. */
  text: Message;
  expanded: boolean;
}

/**
 * Also the default parent, so a folder given without one lies directly under the archive.
 */
const root = 100;
/**
 * Only the root starts expanded. `folder(17, 'Invoice')` gets an empty type and the parent 100, so
 * it just groups the folders that name 17 as their parent.
 */
const folder = (id: number, text: Message, type = '', type2 = '', parentId = root): ArchiveFolder => ({
  id,
  parentId,
  type,
  type2,
  text,
  expanded: id === root,
});

/**
 * Makes new objects at each call, so a folder opened in one view doesn't stay open in the next.
 */
export const archiveFolders = (): ArchiveFolder[] => [
  folder(root, 'Archive', '', '', 0),
  folder(1, 'Contact', 'Contact'),
  folder(2, 'Product', 'Product'),
  folder(3, 'Bank', 'Bank'),
  folder(4, 'Cash', 'Cash'),
  folder(5, 'PettyCash', 'PettyCash'),
  folder(6, 'Salesman', 'Salesman'),
  folder(7, 'Warehouse', 'Warehouse'),
  folder(8, 'Project', 'Project'),
  folder(9, 'Document-Title', 'Document'),
  folder(22, 'Document-Aggregation-Title', 'DocumentAggregation'),
  folder(10, 'Transfer', 'MoneyTransfer'),
  folder(11, 'Receive-And-Pay'),
  folder(111, 'Receive', 'Receipt', 'Receive', 11),
  folder(112, 'Receive-Other', 'Receipt', 'Receive-Other', 11),
  folder(113, 'Pay', 'Receipt', 'Pay', 11),
  folder(114, 'Pay-Other', 'Receipt', 'Pay-Other', 11),
  folder(15, 'Revenue', 'Receipt', 'Revenue'),
  folder(16, 'Expense', 'Receipt', 'Expense'),
  folder(17, 'Invoice'),
  folder(171, 'Sales-Invoice', 'Invoice', 'Sales', 17),
  folder(172, 'Bill-Invoice', 'Invoice', 'Bill', 17),
  folder(173, 'Sales-Return-Invoice', 'Invoice', 'SalesReturn', 17),
  folder(174, 'Purchase-Return-Invoice', 'Invoice', 'PurchaseReturn', 17),
  folder(175, 'Wastage-Invoice', 'Invoice', 'Wastage', 17),
  folder(18, 'Warehouse-Receipt'),
  folder(181, 'Warehouse-Input-Receipt', 'WarehouseReceipt', 'In', 18),
  folder(182, 'Warehouse-Output-Receipt', 'WarehouseReceipt', 'Out', 18),
  folder(19, 'Stock-Taking', 'StockTaking'),
  folder(20, 'Salary', 'Salary'),
  folder(21, 'Installment-Agreement', 'InstallmentAgreement'),
];
