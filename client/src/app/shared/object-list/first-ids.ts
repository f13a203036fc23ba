import { notifyWarning } from '@kit/layers/notify';

/** The most ids in one request. */
const maxIds = 2000;

/** The first ids, as many as a list can be narrowed by; the user is told when there are more. */
export function firstIds(ids: number[]): number[] {
  if (ids.length > maxIds) notifyWarning('More-Than-2000-Parameters');
  return ids.slice(0, maxIds);
}
