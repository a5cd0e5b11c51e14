/*
 * Turns the route's id into a number, passes a page title on only once the store holds that very
 * moment, and shows the moment as a full page.
 */
import { useParams } from 'react-router';
import { usePageTitle } from '../../../core/ui/usePageTitle';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { MeetingDetail } from './MeetingDetail';
import { shownTitle } from './momentContents';

export function MeetingDetailPage() {
  const id = Number(useParams().id);
  const title = useMomentsStore(({ currentDetail }) =>
    currentDetail?.moment.id === id ? shownTitle(currentDetail) : undefined,
  );
  usePageTitle(title);
  return <MeetingDetail meetingId={id} variant="page" />;
}
