import type { TranscribeStatus } from '../../../recording/live/channel';
import { realtimeStatusLabel } from '../../../recording/recorder/recorderStore';

export function TranscribeStatusChip({ status, retrying }: { status: TranscribeStatus; retrying: boolean }) {
  if (status === 'idle') return null;
  const tone = status === 'live' || status === 'degraded' ? status : 'pending';
  const pulsing = tone === 'pending' || (status === 'degraded' && retrying);
  return (
    <span className={`pv-transcribe-chip is-${tone}`} role="status">
      <i className={`pv-live-dot ${pulsing ? 'is-pulsing' : ''}`} />
      {realtimeStatusLabel(status, retrying)}
    </span>
  );
}
