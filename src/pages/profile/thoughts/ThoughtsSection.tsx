/*
 * Joins the topic radar and the trail of thoughts through one piece of state, the chosen topic's
 * name. The radar sets it, the trail narrows to it and can clear it; without topics the trail
 * stands alone.
 */
import { Radar } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProfileRecord } from '../../../api/records/profile';
import { ProfileSection } from '../ProfileCard';
import { radarTopicsOf } from './radar';
import { ThoughtTrail } from './ThoughtTrail';
import { TopicRadar } from './TopicRadar';
import './thoughts.css';

/**
 * True as soon as one of the three lists has an entry.
 */
export function hasThoughts({ thought_topics, thoughts, thought_groups }: ProfileRecord): boolean {
  return thought_topics.length + thoughts.length + thought_groups.length > 0;
}

/** What is on the user's mind: the topics as a radar, and beside it the thoughts about the chosen one. */
export function ThoughtsSection({ profile }: { profile: ProfileRecord }) {
  const { t } = useTranslation();
  const [topicName, setTopicName] = useState<string>();
  const topics = radarTopicsOf(profile.thought_topics);
  // Looked up again on each render, so a name that is no longer among the radar's topics counts as
  // no choice and the trail shows everything.
  const topic = topics.find(({ name }) => name === topicName);
  return (
    <ProfileSection id="profile-thoughts" icon={Radar} title={t('profile.radarTitle')}>
      <div className={`pv-thoughts ${topics.length > 0 ? 'has-radar' : ''}`}>
        {topics.length > 0 && (
          <div className="pv-thoughts__radar">
            <TopicRadar topics={topics} selectedTopic={topic?.name} onSelectTopic={setTopicName} />
          </div>
        )}
        <ThoughtTrail profile={profile} topic={topic} onShowAll={() => setTopicName(undefined)} />
      </div>
    </ProfileSection>
  );
}
