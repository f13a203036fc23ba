/*
 * Checks on a book in memory that a title comes back only when the record's latest entry is its
 * own deletion.
 */
import { expect, it } from 'vitest';
import { ActionType } from '../../common/enums';
import { titleOfDeleted, writeLog } from './action-log';
import { openBook } from './book';
import './business'; // has the years

it('knows a record that was deleted from one that has only lost a file', () => {
  const db = openBook(':memory:');
  const log = (action: ActionType, title: string) => {
    writeLog(db, { id: 1, name: 'Ali' }, action, 7, title);
    return titleOfDeleted(db, 7);
  };
  expect(log(ActionType.SalesSave, '12 - Sara')).toBeUndefined();
  // This action's name ends in Delete too, and its entry has the record's id.
  expect(log(ActionType.ArchiveDelete, 'Photo.jpg')).toBeUndefined();
  expect(log(ActionType.SalesDelete, '12 - Sara')).toBe('12 - Sara');
  db.close();
});
