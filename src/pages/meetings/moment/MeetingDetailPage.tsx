import { useParams } from 'react-router';
import { MeetingDetail } from './MomentDetailView';

export function MeetingDetailPage() {
  return <MeetingDetail meetingId={Number(useParams().id)} variant="page" />;
}
