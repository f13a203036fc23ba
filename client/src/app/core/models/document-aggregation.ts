import { DateHelper } from '../date-helper';
import { fill, reduce, type Json, MasterData } from './model';
import { Project } from './project';
import { Transaction } from './transaction';

/** Many journal documents summed into one. Its lines have no sub-accounts and no currencies of their own. */
export class DocumentAggregation {
  id = 0;
  number = 0;
  reference = 0;
  description = '';
  dateTime = DateHelper.today();
  debit = 0;
  credit = 0;
  project: Project | null = null;
  /** The lines are null in rows of a list. */
  transactions: Transaction[] | null = [];

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'], links: { project: Project }, lists: { transactions: Transaction } });
  }

  toIdObject() {
    return reduce(this, { ids: ['project'], lists: ['transactions'] });
  }
}

/** An account of the chart as it is offered for aggregation. */
export class AggregationAccountNode extends MasterData {
  level = 0;
  name = '';
  parentId = 0;
  /** The number of the year's documents with lines on the account. */
  docCount = 0;
  parent: AggregationAccountNode | null = null;
  children: AggregationAccountNode[] = [];
  selected = false;
  expanded = true;

  constructor(json?: Json) {
    super();
    fill(this, json);
  }

  /** Gives each node its parent. */
  static fix(nodes: AggregationAccountNode[]): void {
    const byId = new Map(nodes.map((node) => [node.id, node]));
    for (const node of nodes) node.parent = byId.get(node.parentId) ?? null;
  }
}
