import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UserRecord } from '../../../api/records/account';
import { useAuthStore } from '../../../core/auth/authStore';
import { canUseWebOAuth } from '../../../core/config/accessors';
import { appConfig } from '../../../core/config/buildConfig';
import { api } from '../../../core/http/api';
import { isImpersonating } from '../../../core/session/impersonation';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useToast } from '../../../core/ui/toast';
import { useLoad } from '../../../core/ui/useLoad';
import { AvatarPicker } from '../AvatarPicker';
import { BindContactDialog, type BoundContact } from './BindContactDialog';
import { canBind, isBound, type Provider } from './bindings';
import { ChangePasswordDialog } from './ChangePasswordDialog';
import { SettingsRow } from './SettingsRow';
import { SettingsSection } from './SettingsSection';
import { TextEditor } from './TextEditor';
import { useEachVisit } from './useEachVisit';

const longestName = 30;
const avatarSize = 64;

export function AccountSection() {
  const { t } = useTranslation();
  const { user, error, loadMe } = useAuthStore();
  useEachVisit(() => void refreshUser());

  return (
    <SettingsSection title={t('settings.account')}>
      {user ? (
        <Account user={user} />
      ) : error ? (
        <ErrorBanner message={error} onRetry={loadMe} />
      ) : (
        <Skeleton className="pv-settings__placeholder" />
      )}
    </SettingsSection>
  );
}

async function refreshUser(): Promise<void> {
  const { user: before, loadMe } = useAuthStore.getState();
  if (!before) return loadMe();
  const user = await api.getMe().catch(() => undefined);
  // Not over what has been changed here meanwhile.
  if (user && useAuthStore.getState().user === before) useAuthStore.setState({ user });
}

function Account({ user }: { user: UserRecord }) {
  const { t } = useTranslation();
  // Without an answer, nothing is offered to be linked; the page is good for all else.
  const { value: config } = useLoad('configuration', () => api.getAuthConfig());
  const [contact, setContact] = useState<BoundContact>();
  const [changesPassword, setChangesPassword] = useState(false);

  // The service leaves the ways to sign in to the owner of the account.
  const isOwner = !isImpersonating();
  const has = (provider: Provider) => isBound(user, provider, appConfig.placeholderEmailSuffix);
  const canAdd = (provider: BoundContact) => isOwner && !has(provider) && canBind(config, provider);
  const phone = has('phone') ? user.phone : undefined;
  const hasEmail = has('email');
  const hasWechat = has('wechat');

  return (
    <>
      <div className="pv-settings__person">
        <AvatarPicker
          name={user.username}
          picture={user.avatar_url}
          size={avatarSize}
          label={t('settings.changeAvatar')}
        />
        <div>
          <Username name={user.username} />
          <p className="pv-muted pv-truncate">{phone || user.email}</p>
        </div>
      </div>
      <SettingsRow
        label={t('settings.phone')}
        value={phone}
        placeholder={t('settings.notBound')}
        action={
          canAdd('phone') ? { label: t('settings.bindPhone'), onClick: () => setContact('phone') } : undefined
        }
      />
      <SettingsRow
        label={t('settings.email')}
        value={hasEmail && user.email}
        placeholder={t('settings.notBound')}
        action={
          canAdd('email') ? { label: t('settings.bindEmail'), onClick: () => setContact('email') } : undefined
        }
      />
      {hasEmail && (
        <SettingsRow
          label={t('login.password')}
          value={t('settings.configured')}
          action={
            isOwner
              ? { label: t('settings.changePassword'), onClick: () => setChangesPassword(true) }
              : undefined
          }
        />
      )}
      {(hasWechat || (canBind(config, 'wechat') && canUseWebOAuth())) && (
        <SettingsRow
          label={t('settings.wechat')}
          value={hasWechat && t('settings.bound')}
          placeholder={t('settings.notBound')}
        />
      )}
      <BindContactDialog contact={contact} onClose={() => setContact(undefined)} />
      <ChangePasswordDialog open={changesPassword} onClose={() => setChangesPassword(false)} />
    </>
  );
}

function Username({ name }: { name: string }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const updateMe = useAuthStore((state) => state.updateMe);
  const [phase, setPhase] = useState<'untouched' | 'editing' | 'edited'>('untouched');

  async function save(username: string) {
    await updateMe({ username });
    showToast(t('common.saved'));
  }

  if (phase === 'editing')
    return (
      <TextEditor
        label={t('settings.username')}
        text={name}
        maxLength={longestName}
        onSave={save}
        onClose={() => setPhase('edited')}
      />
    );
  return (
    <button
      type="button"
      className="pv-settings__name"
      title={t('detail.editTitleHint')}
      // Where the editor was, the keyboard goes on.
      autoFocus={phase === 'edited'}
      onClick={() => setPhase('editing')}
    >
      <span className="pv-truncate">{name}</span>
      <Pencil size={15} aria-hidden="true" />
    </button>
  );
}
