/*
 * Lists the user's thoughts as a numbered trail, narrowed to one topic when one is chosen. The
 * entries come from thoughtTrail, and each is drawn either as a group or as a single thought, by
 * its kind. Choosing a topic happens in the parent; this component can only ask to leave it.
 */
import { useTranslation } from 'react-i18next';
import type { ProfileRecord, ThoughtTopicRecord } from '../../../api/records/profile';
import { ThoughtGroupItem, ThoughtItem } from './ThoughtEntries';
import { thoughtTrail } from './trailEntries';

interface ThoughtTrailProps {
  profile: ProfileRecord;
  /** Only what belongs to it is shown. */
  topic: ThoughtTopicRecord | undefined;
  /**
   * Reachable only while a topic is chosen, since its button is part of the topic's summary.
   */
  onShowAll: () => void;
}

export function ThoughtTrail({ profile, topic, onShowAll }: ThoughtTrailProps) {
  const { t } = useTranslation();
  // Without a topic the name is undefined. Numbers follow the place in this result, so they start
  // from 1 again for each topic.
  const entries = thoughtTrail(profile, topic?.name);
  return (
    <div className="pv-trail">
      <header className="pv-profile-subhead">
        <h3 className="pv-label">
          {t('profile.thoughtsTitle')} · {topic?.name ?? t('profile.recentThoughts')}
        </h3>
        {topic && (
          <p>
            {t('profile.topicSummary', {
              score: Math.round(topic.score),
              n: topic.mention_count,
              count: topic.mention_count,
            })}
            <button type="button" className="pv-text-action" onClick={onShowAll}>
              {t('profile.recentThoughts')}
            </button>
          </p>
        )}
      </header>
      {entries.length === 0 && <p className="pv-profile-nothing">{t('profile.thoughtsForTopicEmpty')}</p>}
      {/* The next topic begins at its top. */}
      <ol key={topic?.name} className="pv-trail__entries">
        {entries.map((entry, index) =>
          entry.kind === 'group' ? (
            <li key={entry.group.group_id}>
              <ThoughtGroupItem group={entry.group} index={index} />
            </li>
          ) : (
            <li key={entry.thought.thought_id}>
              <ThoughtItem thought={entry.thought} index={index} eyebrow={entry.groupName} />
            </li>
          ),
        )}
      </ol>
    </div>
  );
}
