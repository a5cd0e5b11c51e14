/*
 * Edits a list of speakers as rows of three inputs, without holding any state of its own. Every
 * edit, removal or addition builds a new array and hands it to onChange, and the rows change once
 * the parent passes that array back in. Rows are known by their place alone, which also decides
 * where the focus lands after a removal.
 */
import { X } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSpeakerRecord } from '../../../api/records/conference';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';

interface SpeakerRowsProps {
  speakers: ConferenceSpeakerRecord[];
  onChange: (speakers: ConferenceSpeakerRecord[]) => void;
}

export function SpeakerRowsEditor({ speakers, onChange }: SpeakerRowsProps) {
  const { t } = useTranslation();
  // This button is rendered even without rows, so it can take the focus when the last one goes.
  const add = useRef<HTMLButtonElement>(null);

  // Here speakers is still the array before the removal. Of three rows, removing place 2 moves the
  // focus to the add button; removing place 1 leaves it on the button that now serves the former
  // third row.
  function remove(place: number) {
    onChange(speakers.filter((_, index) => index !== place));
    // Whoever works by keyboard stands on the next row's button now, but behind the last one there is none.
    if (place === speakers.length - 1) add.current?.focus();
  }

  return (
    <div className="pv-speaker-rows">
      {speakers.length > 0 && (
        <div className="pv-speaker-rows__heads pv-label" aria-hidden="true">
          <span>{t('conference.manage.speakerName')}</span>
          <span>{t('conference.manage.speakerAffiliation')}</span>
          <span>{t('conference.manage.speakerTitle')}</span>
        </div>
      )}
      {speakers.map((speaker, place) => (
        <SpeakerRow
          // Nothing but the fields makes a row, so its place is enough.
          key={place}
          speaker={speaker}
          // Only a row that was just added has no name while it appears.
          isFresh={!speaker.name}
          onChange={(changed) => onChange(speakers.with(place, changed))}
          onRemove={() => remove(place)}
        />
      ))}
      <Button
        ref={add}
        type="button"
        variant="secondary"
        size="sm"
        onClick={() => onChange([...speakers, { name: '' }])}
      >
        {t('common.add')}
      </Button>
    </div>
  );
}

interface SpeakerRowProps {
  speaker: ConferenceSpeakerRecord;
  /**
   * Counts only on mount, when React applies autoFocus: emptying a name later doesn't move the
   * focus.
   */
  isFresh: boolean;
  onChange: (speaker: ConferenceSpeakerRecord) => void;
  onRemove: () => void;
}

function SpeakerRow({ speaker, isFresh, onChange, onRemove }: SpeakerRowProps) {
  const { t } = useTranslation();
  // Called as a function, not used as a component: a component defined in here would be a new type
  // on each render, and its input would be remounted and lose the focus at every key. An emptied
  // affiliation or title becomes undefined, but name stays a string, because fromSessionForm calls
  // trim on it.
  const field = (name: 'name' | 'affiliation' | 'title', label: string) => (
    <input
      className="pv-input"
      aria-label={label}
      placeholder={label}
      value={speaker[name] ?? ''}
      autoFocus={name === 'name' && isFresh}
      onChange={({ target: { value } }) =>
        onChange({ ...speaker, [name]: name === 'name' ? value : value || undefined })
      }
    />
  );
  return (
    <div className="pv-speaker-row">
      {field('name', t('conference.manage.speakerName'))}
      {field('affiliation', t('conference.manage.speakerAffiliation'))}
      {field('title', t('conference.manage.speakerTitle'))}
      <IconButton label={t('common.delete')} onClick={onRemove}>
        <X size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}
