import { actionName } from '../../../common/action-name';
import type { Body } from '../../../common/calls/described';
import type { LoadOptions, Page } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { isLimit } from '../../../common/rights';
import { readDay } from '../../../common/wire-date';
import { type BusinessContext, businessQuery, type Member } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { defineExport } from '../../print/define-table';
import { table } from '../../print/table';
import { day, number, text } from '../../records/fields';
import { pageOfQuery } from '../../records/query-page';
import { partsOfEntry } from '../../store/action-log';
import { translators } from '../../texts';

/** Filters ask for the day; `logDateTime` orders the entries within it. */
const fields = {
  dateTime: day(),
  logDateTime: day(),
  action: number(),
  user: text(0),
  title: text(0),
  description: text(0),
};

/** The member whom this business knows by an e-mail address or phone number; -1 for none. */
function memberAt({ accounts, business }: BusinessContext, address: string): number {
  const sql = 'SELECT userId FROM membership WHERE businessKey = ? AND address = ?';
  return accounts.get<{ userId: number }>(sql, business.key, address)?.userId ?? -1;
}

/**
 * The member whose entries are told with their texts; 0 for all. The texts name records of every kind and year, so who is
 * limited in any way reads only his or her own, and of others who did what and when.
 */
const toldOf = ({ owner, permissions, userId }: Member) => (!owner && [...permissions].some(isLimit) ? userId : 0);

/** What the members did, in all years. */
function readLog(
  context: BusinessContext,
  body: Body<'export/userLog'>,
  options: LoadOptions,
): Page<Record<string, any>> {
  const [start, end] = [readDay(body.start), readDay(body.end)];
  if (!start || !end) throw new Refusal('Invalid-Data');
  const told = ['description', 'titleFolded', 'descriptionFolded'].map(
    (text) => `iif(? IN (0, userId), ${text}, '') AS ${text}`,
  );
  const entries = {
    text: `SELECT id, substr(log.dateTime, 1, 10) AS dateTime, log.dateTime AS logDateTime, action, user, userFolded, ${told}
        FROM actionLog AS log WHERE log.dateTime BETWEEN ? AND ? AND ? IN (0, userId)`,
    values: [
      ...told.map(() => toldOf(context.member)),
      start,
      `${end}T24`,
      body.userId ? memberAt(context, body.userId) : 0,
    ],
  };
  const { data, totalCount } = pageOfQuery(context, fields, entries, options);
  return {
    data: data.map(({ logDateTime, ...entry }) => ({
      ...entry,
      ...partsOfEntry(entry['description']),
      dateTime: logDateTime,
    })),
    totalCount,
  };
}

const right = Permission.Reports_UserLog;

businessQuery('report/getUserLog', right, (context, body) => readLog(context, body, body.loadOptions));

defineExport('export/userLog', right, (context, body) => {
  const { filter, sort } = body.loadOptions ?? {};
  return table({
    title: 'Users-Log',
    rows: readLog(context, body, { filter, sort }).data,
    columns: {
      Date: { date: (row) => row['dateTime'] },
      User: { text: (row) => row['user'] },
      Action: { text: (row) => actionName(row['action'], translators[context.language]) },
      Title: { text: (row) => row['title'] },
      Description: { text: (row) => row['description'] },
    },
  });
});
