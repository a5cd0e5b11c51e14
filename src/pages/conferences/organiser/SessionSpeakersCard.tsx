/*
 * Shows the speakers of the session form, with a list for taking over people known from the
 * conference. Picking from the list and editing the rows both end in the same change function,
 * which writes the whole array back to the form. No copy is kept here, so each render works out
 * anew who can still be picked.
 */
import { useTranslation } from 'react-i18next';
import type { ConferenceSpeakerRecord } from '../../../api/records/conference';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import { speakerNames } from '../SessionMeta';
import type { SessionForm } from './sessionForm';
import { SpeakerRowsEditor } from './SpeakerRowsEditor';

interface SessionSpeakersCardProps {
  fields: FormFields<SessionForm>;
  /** Of the conference's other sessions too. */
  known: ConferenceSpeakerRecord[];
  /**
   * Goes to the section as the HTML attribute, which puts the list, the inputs and the buttons out
   * of reach together.
   */
  inert: boolean;
}

export function SessionSpeakersCard({ fields, known, inert }: SessionSpeakersCardProps) {
  const { t } = useTranslation();
  const { speakers } = fields.form;
  const listed = new Set(speakers.map(({ speaker_id }) => speaker_id));
  // An option is found again by its id, so speakers without one are left out. With s1 and s2 known
  // and s1 listed, only s2 is offered.
  const reusable = known.filter(({ speaker_id: id }) => id && !listed.has(id));
  const change = (changed: ConferenceSpeakerRecord[]) => fields.change({ speakers: changed });

  return (
    <section className="pv-card pv-speakers-card" inert={inert}>
      <header className="pv-speakers-card__head">
        <h2 className="pv-h2">{t('conference.manage.speakers')}</h2>
        {reusable.length > 0 && (
          <select
            className="pv-select"
            aria-label={t('conference.manage.reuseSpeaker')}
            value=""
            onChange={({ target: { value } }) =>
              change([...speakers, ...reusable.filter(({ speaker_id }) => speaker_id === value)])
            }
          >
            <option value="">{t('conference.manage.reuseSpeaker')}</option>
            {reusable.map(({ speaker_id, name, affiliation }) => (
              <option key={speaker_id} value={speaker_id}>
                {affiliation ? `${name} · ${affiliation}` : name}
              </option>
            ))}
          </select>
        )}
      </header>
      <SavedElsewhere fields={fields} name="speakers">
        {(elsewhere) => elsewhere && speakerNames({ speakers: elsewhere })}
      </SavedElsewhere>
      <SpeakerRowsEditor speakers={speakers} onChange={change} />
    </section>
  );
}
