import { tabChannel } from '../../core/util/tabChannel';

export type MomentNews =
  | { kind: 'deleted'; momentId: number }
  /** `isChosen` as `noteChosenTitle` has it. */
  | { kind: 'renamed'; momentId: number; title: string; isChosen: boolean };

/** They show the same moments: what is deleted or renamed in one changes in all. */
export const otherTabs = tabChannel<MomentNews>('parlevo.moments');
