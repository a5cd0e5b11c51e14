import { Camera, UserRound } from 'lucide-react';
import { useRef, useState, type ChangeEvent, type FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { UserRecord } from '../../api/records/account';
import { useAuthStore } from '../../core/auth/authStore';
import { apiErrorMessage } from '../../core/errors/apiError';
import { Avatar } from '../../core/ui/Avatar';
import { Button } from '../../core/ui/Button';
import { Spinner } from '../../core/ui/Spinner';
import { TextField } from '../../core/ui/TextField';
import { useToast } from '../../core/ui/toast';
import { keepComposing } from '../../core/util/keys';

const longestName = 30;
const avatarSize = 78;
const largestAvatarBytes = 2 * 1024 * 1024;

interface NameStepProps {
  user: UserRecord;
  isLast: boolean;
  onSaved: () => void;
  onSkip: () => void;
}

export function NameStep({ user, isLast, onSaved, onSkip }: NameStepProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const updateMe = useAuthStore((state) => state.updateMe);
  const [text, setText] = useState('');
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState('');
  const name = text.trim();

  async function save(event: FormEvent) {
    event.preventDefault();
    if (!name || saving) return;
    setSaving(true);
    setError('');
    try {
      await updateMe({ username: name });
      showToast(t('onboard.savedToast'));
      onSaved();
    } catch (failure) {
      setError(apiErrorMessage(failure));
    } finally {
      setSaving(false);
    }
  }

  return (
    <form className="pv-onboarding__step" onSubmit={(event) => void save(event)}>
      <p className="pv-muted pv-onboarding__lead">{t('onboard.subtitle')}</p>
      <AvatarButton name={name} picture={user.avatar_url} />
      <TextField
        label={t('onboard.placeholder')}
        placeholder={t('onboard.placeholder')}
        autoComplete="name"
        autoFocus
        maxLength={longestName}
        value={text}
        error={error}
        onChange={({ target }) => {
          setText(target.value);
          setError('');
        }}
        onKeyDown={keepComposing}
      />
      <Button size="lg" loading={saving} disabled={!name}>
        {t(isLast ? 'onboard.cta' : 'onboard.next')}
      </Button>
      <Button type="button" variant="ghost" disabled={saving} onClick={onSkip}>
        {t('onboard.skip')}
      </Button>
    </form>
  );
}

function AvatarButton({ name, picture }: { name: string; picture: string | undefined }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const updateAvatar = useAuthStore((state) => state.updateAvatar);
  const [uploading, setUploading] = useState(false);
  const picker = useRef<HTMLInputElement>(null);
  const label = t('onboard.setAvatar');

  async function upload({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0];
    // The same file chosen again is to be reported again.
    target.value = '';
    if (!file) return;
    if (file.size > largestAvatarBytes) {
      showToast(t('settings.avatarTooLarge'), 'error');
      return;
    }
    setUploading(true);
    try {
      await updateAvatar(file);
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
    } finally {
      setUploading(false);
    }
  }

  return (
    <>
      <button
        type="button"
        className="pv-onboarding__avatar"
        aria-label={label}
        title={label}
        disabled={uploading}
        onClick={() => picker.current?.click()}
      >
        {name || picture ? (
          <Avatar name={name} src={picture} size={avatarSize} />
        ) : (
          <span className="pv-avatar" style={{ width: avatarSize, height: avatarSize }}>
            <UserRound size={34} aria-hidden="true" />
          </span>
        )}
        <span className="pv-onboarding__camera">
          {uploading ? <Spinner size={14} /> : <Camera size={14} aria-hidden="true" />}
        </span>
      </button>
      <input
        ref={picker}
        type="file"
        accept="image/jpeg,image/png,image/webp"
        hidden
        onChange={(event) => void upload(event)}
      />
    </>
  );
}
