import { Camera, UserRound } from 'lucide-react';
import { useRef, useState, type ChangeEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../core/auth/authStore';
import { apiErrorMessage } from '../../core/errors/apiError';
import { Avatar } from '../../core/ui/Avatar';
import { Spinner } from '../../core/ui/Spinner';
import { useToast } from '../../core/ui/toast';
import './avatarPicker.css';

const largestPictureBytes = 2 * 1024 * 1024;

interface AvatarPickerProps {
  name: string;
  picture: string | undefined;
  /** In pixels. */
  size: number;
  label: string;
}

/** The user's picture, and the way to another one. Beside it in the view around it stands why one was refused. */
export function AvatarPicker({ name, picture, size, label }: AvatarPickerProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const updateAvatar = useAuthStore((state) => state.updateAvatar);
  const [uploading, setUploading] = useState(false);
  const [error, setError] = useState('');
  const files = useRef<HTMLInputElement>(null);

  async function upload({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0];
    // The same file chosen again is to be reported again.
    target.value = '';
    if (!file) return;
    if (file.size > largestPictureBytes) {
      setError(t('settings.avatarTooLarge'));
      return;
    }
    setError('');
    setUploading(true);
    try {
      await updateAvatar(file);
      showToast(t('common.saved'));
    } catch (failure) {
      setError(apiErrorMessage(failure));
    } finally {
      setUploading(false);
    }
  }

  return (
    <>
      <button
        type="button"
        className="pv-avatar-picker"
        aria-label={label}
        title={label}
        disabled={uploading}
        onClick={() => files.current?.click()}
      >
        {name || picture ? (
          <Avatar name={name} src={picture} size={size} />
        ) : (
          <span className="pv-avatar" style={{ width: size, height: size }}>
            <UserRound size={size * 0.44} aria-hidden="true" />
          </span>
        )}
        <span className="pv-avatar-picker__camera">
          {uploading ? <Spinner size={14} /> : <Camera size={14} aria-hidden="true" />}
        </span>
      </button>
      <input
        ref={files}
        type="file"
        accept="image/jpeg,image/png,image/webp"
        hidden
        onChange={(event) => void upload(event)}
      />
      {error && (
        <p className="pv-avatar-picker__error pv-field-error" role="alert">
          {error}
        </p>
      )}
    </>
  );
}
