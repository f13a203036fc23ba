import { AccessLimitationType } from '../../common/enums';
import { fold } from '../../common/fold';
import { Permission } from '../../common/permission';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { flag, type ReadScope, text } from '../records/fields';
import { limitedTo, namedBy } from '../records/limits';

export const project = defineRecord('project', {
  rights: { view: Permission.Project_View, save: Permission.Project_Save, delete: Permission.Project_Delete },
  notFound: 'Project-Not-Found',
  fields: { title: text(100, { required: true }), active: flag(true), isDefault: flag(false) },
  defaultAmong: [],
  limit: limitedTo(Permission.Project_Limit, 'title'),
  // A record belongs to its own project, whatever others its lines name.
  closes: (scope, column) => {
    const ids = seenProjectIds(scope);
    return ids ? { text: `${column} IN (SELECT value FROM json_each(?))`, values: [JSON.stringify(ids)] } : null;
  },
  named: namedBy('title', AccessLimitationType.Project, AccessLimitationType.DefaultProject),
  check: ({ id, title }, { db }, old) => {
    // The limits of members name projects by their titles: one of the same title would open with the other.
    if (old?.title === title) return null;
    return db.get('SELECT 1 FROM project WHERE titleFolded = ? AND id <> ?', fold(title), id) ? 'Project-Exists' : null;
  },
  calls: { lists: 'whole', order: 'title' },
});
attachable(project, { type: 'Project', noteKey: 'project-', by: 'id' });

const documentsLimit = limitedTo(Permission.Project_Documents_Limit, 'title');

/** The projects to whose documents a member is limited; undefined for members who see those of all projects. */
export function seenProjectIds(scope: ReadScope): number[] | undefined {
  const filter = scope.member && documentsLimit(scope.member);
  return filter ? project.all(scope, filter).map(({ id }) => id) : undefined;
}

/**
 * What counts for a member of the project asked for, of all (0) or of what stands on none (-1): the ids for `json_each`,
 * where 0 is what stands on none. Null where everything counts.
 */
export function countedProjects(scope: ReadScope, projectId: number): string | null {
  const seen = seenProjectIds(scope);
  if (!seen) return projectId ? JSON.stringify([Math.max(projectId, 0)]) : null;
  return JSON.stringify(seen.filter((id) => [0, id].includes(projectId)));
}
