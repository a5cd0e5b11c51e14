// What speaking served in a month: five functions, each with its share of the time.
import { Compass, Footprints, Heart, LayoutList, Split, type LucideIcon } from 'lucide-react';
import type { ConversationFunction, FunctionShareRecord } from '../../../api/records/activity';
import { i18n } from '../../../core/language/i18n';
import { formatHoursMinutes } from '../../../core/time/format';

interface FunctionLook {
  toneClass: string;
  /** Tells the functions apart where colours don't. */
  Icon: LucideIcon;
}

/** In the order of the legend. */
export const functionLooks: Record<ConversationFunction, FunctionLook> = {
  information_organization: { toneClass: 'pv-composition-tone--information', Icon: LayoutList },
  exploration: { toneClass: 'pv-composition-tone--exploration', Icon: Compass },
  decision: { toneClass: 'pv-composition-tone--decision', Icon: Split },
  action: { toneClass: 'pv-composition-tone--action', Icon: Footprints },
  relationship_emotion: { toneClass: 'pv-composition-tone--relationship', Icon: Heart },
};

export const conversationFunctions = Object.keys(functionLooks) as ConversationFunction[];

export interface RingSegment {
  function: ConversationFunction;
  /** Both in per cent of the circle. */
  start: number;
  end: number;
}

export function ringSegments(shares: readonly FunctionShareRecord[]): RingSegment[] {
  let end = 0;
  return shares
    .filter(({ percent }) => percent > 0)
    .map((share) => {
      const start = end;
      end += share.percent;
      return { function: share.function, start, end };
    });
}

/** The first of several equal ones. */
export function largestShare(shares: readonly FunctionShareRecord[]): FunctionShareRecord | undefined {
  return shares.toSorted((one, other) => other.percent - one.percent)[0];
}

const minuteMs = 60_000;

export function formatExpressionDuration(milliseconds: number): string {
  if (milliseconds > 0 && milliseconds < minuteMs) return i18n.t('profile.composition.lessThanMinute');
  return formatHoursMinutes(Math.max(0, Math.round(milliseconds / minuteMs)));
}
