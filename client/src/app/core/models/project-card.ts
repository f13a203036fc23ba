import { round } from '@common/money';
import { fill, type Json } from './model';
import { Project } from './project';

/** An entry of the card: an invoice, or what a day earned or cost. */
export class ProjectCardEntry {
  date = new Date();
  amount = 0;

  constructor(json?: Json) {
    fill(this, json, { dates: ['date'] });
  }
}

const kinds = ['sales', 'bills', 'salesReturn', 'purchaseReturn', 'wastage', 'revenue', 'expense'] as const;
export type ProjectCardKind = (typeof kinds)[number];

export interface CountAndSum {
  count: number;
  sum: number;
}

/** What the business recorded under one project in a period. */
export class ProjectCard {
  project = new Project();
  sales: ProjectCardEntry[] = [];
  bills: ProjectCardEntry[] = [];
  salesReturn: ProjectCardEntry[] = [];
  purchaseReturn: ProjectCardEntry[] = [];
  wastage: ProjectCardEntry[] = [];
  revenue: ProjectCardEntry[] = [];
  expense: ProjectCardEntry[] = [];
  debtors: CountAndSum = { count: 0, sum: 0 };
  creditors: CountAndSum = { count: 0, sum: 0 };
  /** The profit; below zero a loss. */
  profitOrLoss = 0;
  inventory = 0;
  revenueAccountId = 0;
  expenseAccountId = 0;

  constructor(json?: Json) {
    const lists = Object.fromEntries(kinds.map((kind) => [kind, ProjectCardEntry]));
    fill(this, json, { parts: { project: Project }, lists });
  }

  totalOf(kind: ProjectCardKind): CountAndSum {
    return {
      count: this[kind].length,
      sum: round(
        this[kind].reduce((sum, { amount }) => sum + amount, 0),
        4,
      ),
    };
  }

  /** The entries of two kinds for one chart, each with its amount under the name of its kind. */
  merge(first: ProjectCardKind, second: ProjectCardKind) {
    return [first, second].flatMap((kind) => this[kind].map(({ date, amount }) => ({ date, [kind]: amount })));
  }
}
