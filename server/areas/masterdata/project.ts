/*
 * Defines the project record by its rights, fields, limit and list calls, then registers it with
 * `attachable` under its id.
 */
import { AccessLimitationType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { attachable } from '../../records/attachable';
import { defineRecord } from '../../records/define-record';
import { flag, text } from '../../records/fields';
import { limitedTo } from '../../records/limits';

/**
 * The title is required, and a project is active unless told otherwise. The limit goes by the
 * title too, not by the id.
 */
export const project = defineRecord('project', {
  rights: { view: Permission.Project_View, save: Permission.Project_Save, delete: Permission.Project_Delete },
  notFound: 'Project-Not-Found',
  fields: { title: text(100, { required: true }), active: flag(true), isDefault: flag() },
  defaultAmong: [],
  limit: limitedTo(AccessLimitationType.Project, Permission.Project_Limit, 'title'),
  calls: { lists: 'whole', order: 'title' },
});
attachable(project, { type: 'Project', noteKey: 'project-', by: 'id' });
