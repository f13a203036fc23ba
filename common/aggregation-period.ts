/** How much time one aggregated document stands for. Months and quarters are those of the business's calendar. */
export enum AggregationPeriod {
  Day = 1,
  Month = 2,
  Quarter = 3,
  /** One document for all days that were asked for. */
  Whole = 4,
}
