import { useTranslation } from 'react-i18next';
import type { SpeakerSubjectName } from '../api/records/shared';
import './speakerIdentity.css';

const textKeys = {
  self: 'common.speakerSelf',
  other: 'common.speakerOther',
  unspecified: 'common.speakerUnknown',
} as const;

interface SpeakerIdentityProps {
  subject?: SpeakerSubjectName;
  showUnknown?: boolean;
}

/** Says whether a speaker is the user or somebody else. */
export function SpeakerIdentity({ subject = 'unspecified', showUnknown = false }: SpeakerIdentityProps) {
  // Most lines of a long transcript say nothing here, and must not each ask for the language.
  return subject === 'unspecified' && !showUnknown ? null : <NamedSubject subject={subject} />;
}

function NamedSubject({ subject }: { subject: SpeakerSubjectName }) {
  const { t } = useTranslation();
  return <SpeakerBadge subject={subject} text={t(textKeys[subject])} />;
}

/** For lists of thousands: whoever draws them looks the texts up once. */
export function SpeakerBadge({ subject, text }: { subject: SpeakerSubjectName; text: string }) {
  return <span className={`pv-speaker-badge is-${subject}`}>{text}</span>;
}
