import type { ReactNode } from 'react';

interface SettingsRowProps {
  label: string;
  value?: ReactNode;
  /** Stands there, fainter, while there is no value. */
  placeholder?: string;
  monospace?: boolean;
  action?: { label: string; onClick: () => void; disabled?: boolean };
}

/** One setting: its name, how it stands, and the way to change it. */
export function SettingsRow({ label, value, placeholder, monospace = false, action }: SettingsRowProps) {
  return (
    <div className="pv-settings__row">
      <span className="pv-settings__label">{label}</span>
      {value ? (
        <span className={`pv-settings__value ${monospace ? 'pv-mono' : ''}`}>{value}</span>
      ) : (
        <span className="pv-settings__value pv-muted">{placeholder}</span>
      )}
      {action && (
        <button type="button" className="pv-text-action" disabled={action.disabled} onClick={action.onClick}>
          {action.label}
        </button>
      )}
    </div>
  );
}
