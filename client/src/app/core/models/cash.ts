/*
 * Builds a cash desk from JSON, with its fields coming from the shared record definition.
 */
import { cashRecord } from '@common/records/holders';
import { fill, type Json, masterData } from './model';
import { MoneyHolder } from './money-holder';

/** A cash desk. */
export class Cash extends masterData(cashRecord, MoneyHolder) {
  constructor(json?: Json) {
    super();
    fill(this, json);
  }
}
