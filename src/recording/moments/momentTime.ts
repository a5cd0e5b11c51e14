import type { MomentRecord } from '../../api/records/moment';

/** When it happened; a note is as old as its moment. */
export function momentTime({
  occurred_at,
  created_at,
}: Pick<MomentRecord, 'occurred_at' | 'created_at'>): Date {
  return new Date(occurred_at || created_at);
}
