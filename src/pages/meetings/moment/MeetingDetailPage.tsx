import { useParams } from 'react-router';
import { usePageTitle } from '../../../core/ui/usePageTitle';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { MeetingDetail } from './MeetingDetail';

export function MeetingDetailPage() {
  const id = Number(useParams().id);
  const title = useMomentsStore(({ currentDetail }) =>
    currentDetail?.moment.id === id ? currentDetail.moment.title : undefined,
  );
  usePageTitle(title);
  return <MeetingDetail meetingId={id} variant="page" />;
}
