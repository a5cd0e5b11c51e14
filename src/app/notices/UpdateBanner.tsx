/*
 * Lays out a text, the caller's action and a closing cross for the update banners. It keeps no
 * state: whether it appears and what closing means are up to the caller, which must stop rendering
 * it after `onDismiss`.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../core/ui/IconButton';
import './notices.css';

interface UpdateBannerProps {
  text: string;
  /** A link or button that brings the update. */
  action: ReactNode;
  onDismiss: () => void;
}

export function UpdateBanner({ text, action, onDismiss }: UpdateBannerProps) {
  const { t } = useTranslation();
  return (
    <section className="pv-card pv-update" role="status">
      <p className="pv-update__text">{text}</p>
      {action}
      <IconButton label={t('update.later')} onClick={onDismiss}>
        <X size={18} aria-hidden="true" />
      </IconButton>
    </section>
  );
}
