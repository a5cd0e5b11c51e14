import { useTranslation } from 'react-i18next';

interface RoomFilterProps {
  rooms: string[];
  value?: string;
  /** Without a room: all of them. */
  onChange: (room?: string) => void;
}

/** For whoever stands before a door and wants to know what is on behind it. */
export function RoomFilter({ rooms, value, onChange }: RoomFilterProps) {
  const { t } = useTranslation();
  return (
    <div className="pv-room-filter pv-scroll-none" role="group" aria-label={t('conference.manage.room')}>
      {rooms.map((room) => (
        <button
          key={room}
          type="button"
          className="pv-chip"
          aria-pressed={room === value}
          onClick={() => onChange(room === value ? undefined : room)}
        >
          {room}
        </button>
      ))}
    </div>
  );
}
