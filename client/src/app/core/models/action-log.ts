/*
 * Holds one entry of a record's history, with `dateTime` read as a date, and names its action
 * through the translator in force when the name is asked for, so the name follows a change of
 * language.
 */
import { actionName } from '@common/action-name';
import { ActionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { DateHelper } from '../date-helper';
import { fill, type Json } from './model';

/** An entry of a record's history. */
export class ActionLog {
  id = 0;
  user = '';
  description = '';
  dateTime = DateHelper.today();
  action = ActionType.Unknown;

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'] });
  }

  static getLogActionName(action: ActionType): string {
    return actionName(action, translator());
  }

  getActionName(): string {
    return ActionLog.getLogActionName(this.action);
  }
}
