import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { firstCharacter } from '../util/text';
import { toneClassForName } from './tone';

interface AvatarProps {
  name?: string | null;
  /** The picture's address. */
  src?: string | null;
  /** In pixels. */
  size?: number;
  onClick?: () => void;
  /** A background of the name's own colour. */
  tinted?: boolean;
  className?: string;
}

export function Avatar({ name, src, size = 38, onClick, tinted = false, className = '' }: AvatarProps) {
  const { t } = useTranslation();
  const tint = tinted && name ? `pv-avatar--tinted ${toneClassForName(name)}` : '';
  const box = {
    className: `pv-avatar ${tint} ${onClick ? 'pv-avatar-press' : ''} ${className}`,
    style: { width: size, height: size, fontSize: size * 0.4 },
  };
  const initial = firstCharacter(name ?? '') || t('profile.me');
  const [lostPicture, setLostPicture] = useState<string>();
  const face =
    src && src !== lostPicture ? (
      <img src={src} alt="" onError={() => setLostPicture(src)} />
    ) : (
      initial.toUpperCase()
    );

  if (onClick) {
    return (
      <button type="button" aria-label={t('nav.profile')} onClick={onClick} {...box}>
        {face}
      </button>
    );
  }
  return (
    <span role="img" aria-label={name || t('nav.profile')} {...box}>
      {face}
    </span>
  );
}
