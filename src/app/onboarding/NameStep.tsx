/*
 * Asks a new user for a name and a picture. The typed text stays local until it is submitted; then
 * it is trimmed and saved through the auth store, and only a successful save leads to `onSaved`. A
 * failure keeps the text and shows its message at the field. Skipping saves no name.
 */
import { useState, type FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { UserRecord } from '../../api/records/account';
import { useAuthStore } from '../../core/auth/authStore';
import { apiErrorMessage } from '../../core/errors/apiError';
import { Button } from '../../core/ui/Button';
import { TextField } from '../../core/ui/TextField';
import { useToast } from '../../core/ui/toast';
import { keepComposing } from '../../core/util/keys';
import { AvatarPicker } from '../../pages/account/AvatarPicker';

const longestName = 30;
const avatarSize = 78;

interface NameStepProps {
  user: UserRecord;
  /**
   * Changes only the button's label; where the user goes next lies in the caller's `onSaved` and
   * `onSkip`.
   */
  isLast: boolean;
  onBegun: (isBegun: boolean) => void;
  onSaved: () => void;
  onSkip: () => void;
}

export function NameStep({ user, isLast, onBegun, onSaved, onSkip }: NameStepProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const updateMe = useAuthStore((state) => state.updateMe);
  // Starts empty even if the account has a username, since this step also comes up for names that
  // are mere phone numbers.
  const [text, setText] = useState('');
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState('');
  const name = text.trim();

  async function save(event: FormEvent) {
    event.preventDefault();
    // Text of blanks alone trims to '' and ends here, as does a second submit while the first is
    // under way.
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
      <AvatarPicker name={name} picture={user.avatar_url} size={avatarSize} label={t('onboard.setAvatar')} />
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
          // Reported with each change, so clearing the field takes it back: "Al" keeps the sheet
          // from closing on a press beside it, two blanks don't.
          onBegun(target.value.trim() !== '');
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
