// What Parlevo remembers of its user: what is on their mind, facts, goals, people, and what to do next.
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ProfileRecord } from '../../api/records/profile';
import { useAuthStore } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { Avatar } from '../../core/ui/Avatar';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { Spinner } from '../../core/ui/Spinner';
import { useServiceReturn, useUserReturn } from '../../core/ui/useReturn';
import { useProfileStore } from '../../memory/profile/profileStore';
import { ConversationComposition } from './composition/ConversationComposition';
import { FactsSection } from './facts/FactsSection';
import { FirstDay } from './FirstDay';
import { GoalsSection } from './goals/GoalsSection';
import './profile.css';
import { ProfileCard } from './ProfileCard';
import { RelationsSection } from './relations/RelationsSection';
import { hasThoughts, ThoughtsSection } from './thoughts/ThoughtsSection';
import { TodosCard } from './todos/TodosCard';

/**
 * Shows what the store holds and asks it to load on arrival, after a failure and when the user
 * returns. The page keeps no copy of the profile, so a change in the store shows up here.
 */
export function ProfilePage() {
  const { t } = useTranslation();
  const { profile, loading, error, loadProfile, refreshProfile } = useProfileStore();

  useEffect(() => {
    // Read through getState, so that the effect depends on nothing from the render and the empty
    // dependency list holds.
    const store = useProfileStore.getState();
    // The store outlives the page, so the error of a goal action from an earlier visit would still
    // show.
    store.clearGoalActionError();
    void store.loadProfile();
  }, []);

  useServiceReturn(() => {
    // Only a load that failed is repeated here.
    if (error) void loadProfile();
  });

  useUserReturn(() => void refreshProfile());

  // Error and profile don't exclude each other: a profile that is already there stays below the
  // banner, and the spinner shows only while there is none yet.
  return (
    <div className="pv-profile">
      <header className="pv-profile-head">
        <h1 className="pv-h1">{t('profile.title')}</h1>
        <Link className="pv-text-action" to={routes.suggestions}>
          {t('profile.suggestionsAll')}
        </Link>
      </header>
      {error && <ErrorBanner message={error} onRetry={loadProfile} />}
      {loading && !profile && <Spinner size={28} className="pv-profile-spinner" />}
      {profile && <ProfileContent profile={profile} />}
    </div>
  );
}

function ProfileContent({ profile }: { profile: ProfileRecord }) {
  const { fact_categories, goals, relations } = profile;
  // Thoughts or facts are enough for the card. With a single goal and neither of them, the card is
  // left out, yet FirstDay stays away too, because it also needs goals and relations to be empty.
  const isKnown = hasThoughts(profile) || fact_categories.length > 0;
  return (
    <>
      <OverviewCard positioning={profile.positioning} />
      {isKnown && (
        <ProfileCard>
          {hasThoughts(profile) && <ThoughtsSection profile={profile} />}
          <FactsSection categories={fact_categories} />
        </ProfileCard>
      )}
      {!isKnown && goals.length === 0 && relations.length === 0 && <FirstDay />}
      <ConversationComposition />
      <GoalsAndRelationsCard profile={profile} />
      <TodosCard />
    </>
  );
}

function OverviewCard({ positioning }: { positioning: string | undefined }) {
  const { t } = useTranslation();
  // May be missing; the name then falls back to a general word, as it does for an empty username.
  const user = useAuthStore((state) => state.user);
  return (
    <ProfileCard className="pv-profile-overview">
      <Avatar name={user?.username} src={user?.avatar_url} size={48} />
      <div>
        <p className="pv-profile-overview__name">{user?.username || t('profile.me')}</p>
        {positioning && <p className="pv-muted">{positioning}</p>}
      </div>
    </ProfileCard>
  );
}

function GoalsAndRelationsCard({ profile }: { profile: ProfileRecord }) {
  // Apart from the error of loading, which ProfilePage shows with a retry; this one comes without.
  const error = useProfileStore((state) => state.goalActionError);
  return (
    <ProfileCard className="pv-profile-columns">
      {error && <ErrorBanner message={error} />}
      <GoalsSection goals={profile.goals} />
      <RelationsSection relations={profile.relations} />
    </ProfileCard>
  );
}
