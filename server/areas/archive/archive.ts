import { ActionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { toWireDateTime } from '../../../common/wire-date';
import { businessAction, businessQuery, businessRead, type BusinessContext } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { fileType } from '../../http/file-type';
import { notFound, refuse } from '../../http/refusal';
import { readUpload } from '../../http/upload';
import { addPicture, findPicture, removePicture } from '../../pictures/stored';
import { thumbnailOf } from '../../pictures/thumbnail';
import { attachableOf, attachedRecord, attachedRecords } from '../../records/attachable';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { titleOf } from '../../records/record-kind';
import { nextId } from '../../store/book';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';

const megabyte = 1024 * 1024;
/** How much a business may attach in all, and in one file. */
const space = 1024 * megabyte;
const largestFile = 25 * megabyte;

interface Attachment {
  id: number;
  recordId: number;
  type: string;
  type2: string;
  fileName: string;
  size: number;
  file: string;
  /** The key of the small picture that is shown for it; empty for files that are no pictures. */
  thumbnail: string;
  createDateTime: string;
}

function usage(db: Database) {
  const { used, count } = db.get<{ used: number; count: number }>(
    'SELECT coalesce(sum(size), 0) AS used, count(*) AS count FROM attachment',
  )!;
  return { size: space, used, count, free: space - used };
}

/** The addresses of files lead to this server's API. A member who may not open a file gets none for it. */
function answerOf({ business, can }: BusinessContext, one: Attachment, title: string | null = one.fileName) {
  const mimeUrl = `bdata/other/${fileType(one.fileName).icon}`;
  const open = can(Permission.Archive_Download);
  return {
    id: one.id,
    title,
    fileName: one.fileName,
    size: one.size,
    url: open ? `archive/file/${business.key}/${one.id}` : '',
    thumbUrl: open && one.thumbnail ? `archive/thumbnail/${business.key}/${one.id}` : mimeUrl,
    mimeUrl,
    createDateTime: one.createDateTime,
  };
}

businessRead('archive/info', null, ({ db }) => usage(db));

businessQuery('archive/list', null, (context, { type, id }) => {
  const record = attachedRecord(context, attachableOf(type), id);
  const files = context.db.all<Attachment>('SELECT * FROM attachment WHERE recordId = ? ORDER BY id', record.id);
  return { files: files.map((one) => answerOf(context, one)), info: usage(context.db) };
});

/** The files of all records of one kind that the member may see. They bear the title of their record. */
businessQuery('archive/listAll', null, (context, { type, type2 }) => {
  const all = context.db.all<Attachment>('SELECT * FROM attachment WHERE type = ? ORDER BY id', type);
  const { folder } = attachableOf(type);
  const records = visibleRecords(context, type, all);
  const files = all.flatMap((one) => {
    const record = records.get(one.recordId);
    if (record === undefined || (record && folder ? folder(record) : one.type2) !== type2) return [];
    const project = record?.project?.title ?? '';
    return [{ ...answerOf(context, one, record && titleOf(record)), project }];
  });
  return { files, info: usage(context.db) };
});

/** The records to which files belong; null for a deleted one. Its files stay until somebody deletes them too. */
function visibleRecords(context: BusinessContext, type: string, files: Attachment[]): Map<number, any> {
  if (files.length === 0) return new Map();
  const holder = attachableOf(type);
  const ids = [...new Set(files.map(({ recordId }) => recordId))];
  const records = new Map<number, any>(attachedRecords(context, holder, ids));
  if (!context.member.owner) return records;
  const stored = holder.kind.rows(context, ids);
  ids.filter((id) => !stored.has(id)).forEach((id) => records.set(id, null));
  return records;
}

businessAction(
  'archive/upload',
  Permission.Archive_Upload,
  null,
  async (context) => {
    const { name, content, fields } = await readUpload(context);
    const holder = attachableOf(fields['type']);
    const record = attachedRecord(context, holder, Number(fields['id']));
    const thumbnail = await thumbnailOf(content);
    const { db, log } = context;
    const files = context.businesses.files(context.business.key);
    const file = await files.add(content);
    return () => {
      db.ifUndone(() => files.remove(file));
      refuse(usage(db).free < content.length && 'Archive-Is-Full');
      const one: Attachment = {
        id: nextId(db),
        recordId: record.id,
        type: holder.type,
        type2: holder.folder?.(record) ?? '',
        fileName: plainName(fields['filename'] || name),
        size: content.length,
        file,
        thumbnail: thumbnail ? addPicture(db, thumbnail) : '',
        createDateTime: toWireDateTime(clock.now()),
      };
      const columns = Object.keys(one);
      db.run(
        `INSERT INTO attachment (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
        ...Object.values(one),
      );
      log(ActionType.ArchiveUpload, record.id, one.fileName);
      return answerOf(context, one);
    };
  },
  { ...inClosedYear, upload: largestFile },
);

/** A name to show and to save under: without folders and without characters that nobody sees. */
function plainName(name: string): string {
  const last = name
    .split(/[\\/]/)
    .at(-1)!
    .replace(/[\p{Cc}\u202a-\u202e\u2066-\u2069]/gu, '')
    .trim();
  return last.slice(-200) || 'file';
}

/** One file of a record, or with `id` 0 up to ten of a folder. What somebody else has deleted keeps nobody from the others. */
businessAction(
  'archive/delete',
  Permission.Archive_Delete,
  (context, { type, id, idList }) => {
    const { db, log } = context;
    const files = db.all<Attachment>(
      'SELECT * FROM attachment WHERE type = ? AND id IN (SELECT value FROM json_each(?))',
      type,
      JSON.stringify(idList),
    );
    const records = visibleRecords(context, type, files);
    const theirs = files.every(({ recordId }) => records.has(recordId) && (id === 0 || recordId === id));
    if (!theirs || !files.length) throw notFound('File-Not-Found');
    db.transaction(() => {
      for (const { id: fileId, thumbnail, recordId, fileName } of files) {
        db.run('DELETE FROM attachment WHERE id = ?', fileId);
        removePicture(db, thumbnail);
        log(ActionType.ArchiveDelete, recordId, fileName);
      }
    });
    // The files themselves are removed last: what a crash leaves behind takes room, but harms nobody.
    const stored = context.businesses.files(context.business.key);
    db.afterwards(() => files.forEach(({ file }) => stored.remove(file)));
  },
  inClosedYear,
);

function find(context: BusinessContext): Attachment {
  const one = context.db.get<Attachment>('SELECT * FROM attachment WHERE id = ?', Number(context.params['id']));
  if (!one || !visibleRecords(context, one.type, [one]).has(one.recordId)) throw notFound('File-Not-Found');
  return one;
}

// The browser asks for this address itself, so the session's cookie comes along in place of a header.
businessRead('archive/file/:business/:id', Permission.Archive_Download, (context) => {
  const { fileName, file, size } = find(context);
  const files = context.businesses.files(context.business.key);
  refuse(files.sizeOf(file) !== size && textOf(context.language, 'Attached-File-Is-Damaged', fileName));
  const { type, shown } = fileType(fileName);
  // An uploaded file may neither run scripts nor read anything here. Only PDF is let off, for the browser's own view
  // needs scripts.
  if (type !== 'application/pdf') {
    context.reply.header(
      'Content-Security-Policy',
      "default-src 'none'; style-src 'unsafe-inline'; img-src data:; frame-ancestors 'self'; sandbox",
    );
  }
  return new FileAnswer(files.read(file), type, shown ? undefined : fileName);
});

businessRead('archive/thumbnail/:business/:id', Permission.Archive_Download, (context) => {
  const picture = findPicture(context.db, find(context).thumbnail);
  if (!picture) throw notFound('File-Not-Found');
  context.reply.header('Cache-Control', 'private, max-age=86400');
  return new FileAnswer(picture, 'image/jpeg');
});
