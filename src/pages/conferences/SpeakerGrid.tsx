/*
 * Shows the speakers of a conference as a counted grid in a scrolling window, or nothing when
 * there are none. The title of a speaker is mapped to a role category, which picks both the icon
 * and the CSS class of the avatar. A new category therefore needs an icon in the table and may
 * need a style.
 */
import {
  BookOpen,
  Compass,
  Cpu,
  FlaskConical,
  GraduationCap,
  Lightbulb,
  Mic,
  Package,
  PenTool,
  UserRound,
  UsersRound,
  type LucideIcon,
} from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSpeakerRecord } from '../../api/records/conference';
import { speakerRoleCategory, type SpeakerRoleCategory } from '../../core/conference/speakers';

/**
 * The Record type demands an entry for each category, so a missing icon fails the type check
 * instead of rendering undefined.
 */
const icons: Record<SpeakerRoleCategory, LucideIcon> = {
  host: Mic,
  product: Package,
  design: PenTool,
  knowledge: BookOpen,
  solution: Lightbulb,
  academia: GraduationCap,
  research: FlaskConical,
  technology: Cpu,
  organization: UsersRound,
  leadership: Compass,
  default: UserRound,
};

/**
 * A speaker without an id is keyed by name and position, so two of the same name don't collide.
 */
export function SpeakerGrid({ speakers }: { speakers: ConferenceSpeakerRecord[] }) {
  const { t } = useTranslation();
  if (speakers.length === 0) return null;
  // Used twice, as the visible heading and as the label of the scrolling group.
  const title = t('conference.speakers');
  return (
    <section className="pv-conf-speakers">
      <h2 className="pv-conf__section-title">
        {title} <span className="pv-faint">{speakers.length}</span>
      </h2>
      {/* It scrolls, with the keyboard too. */}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex */}
      <div className="pv-conf-speakers__window" role="group" aria-label={title} tabIndex={0}>
        <ul className="pv-conf-speakers__grid">
          {speakers.map((speaker, index) => (
            <Speaker key={speaker.speaker_id || `${speaker.name} ${index}`} speaker={speaker} />
          ))}
        </ul>
      </div>
    </section>
  );
}

function Speaker({ speaker: { name, title, affiliation } }: { speaker: ConferenceSpeakerRecord }) {
  // The category rests on the title alone; the affiliation plays no part.
  const category = speakerRoleCategory(title);
  const Icon = icons[category];
  // A missing half leaves no stray dot, and with both missing the line is left out. The text is
  // repeated as a tooltip for when it is cut short.
  const role = [title, affiliation].filter(Boolean).join(' · ');
  return (
    <li className="pv-conf-speaker">
      <span className={`pv-conf-speaker__avatar is-${category}`} aria-hidden="true">
        <Icon size={17} />
      </span>
      <span className="pv-conf-speaker__text">
        <span className="pv-conf-speaker__name pv-truncate">{name}</span>
        {role && (
          <span className="pv-conf-speaker__role" title={role}>
            {role}
          </span>
        )}
      </span>
    </li>
  );
}
