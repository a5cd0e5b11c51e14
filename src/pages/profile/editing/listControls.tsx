/*
 * Buttons for growing a list: adding an item, adding the very first one, and showing more rows.
 * They keep no state, so the parent decides when each appears and what a press does.
 */
import { Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';
import './editing.css';

export function NewItemButton({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <IconButton label={label} className="pv-new-item" onClick={onClick}>
      <Plus size={16} aria-hidden="true" />
    </IconButton>
  );
}

/** Stands where the first row will be. */
export function FirstItemButton({
  label,
  hint,
  onClick,
}: {
  label: string;
  /**
   * Stands inside the button after the label, so it is part of the button's accessible name.
   */
  hint: string;
  onClick: () => void;
}) {
  return (
    <button type="button" className="pv-first-item" onClick={onClick}>
      <Plus size={18} aria-hidden="true" />
      <span>
        <strong>{label}</strong>
        {hint}
      </span>
    </button>
  );
}

/**
 * The parent reports whether rows remain and whether a request is under way.
 */
interface LoadMoreRowProps {
  show: boolean;
  loading: boolean;
  onClick: () => void;
}

/**
 * Takes no space once there is nothing more to show. During loading the button is disabled, so a
 * second press can't start the same request again.
 */
export function LoadMoreRow({ show, loading, onClick }: LoadMoreRowProps) {
  const { t } = useTranslation();
  if (!show) return null;
  return (
    <Button
      type="button"
      size="sm"
      variant="ghost"
      className="pv-load-more"
      disabled={loading}
      onClick={onClick}
    >
      {t(loading ? 'common.loading' : 'common.loadMore')}
    </Button>
  );
}
