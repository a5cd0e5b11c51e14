import type { ReactNode } from 'react';

interface SegmentedTab<Value extends string> {
  value: Value;
  label: ReactNode;
  disabled?: boolean;
}

interface SegmentedTabsProps<Value extends string> {
  value: Value;
  onChange: (value: Value) => void;
  tabs: readonly SegmentedTab<Value>[];
  disabled?: boolean;
  className?: string;
  /** Names the choice for screen readers when no heading does. */
  ariaLabel?: string;
}

export function SegmentedTabs<Value extends string>({
  value,
  onChange,
  tabs,
  disabled = false,
  className = '',
  ariaLabel,
}: SegmentedTabsProps<Value>) {
  return (
    <div className={`pv-segmented ${className}`} role="group" aria-label={ariaLabel}>
      {tabs.map((tab) => (
        <button
          key={tab.value}
          type="button"
          className="pv-segmented__tab"
          aria-pressed={tab.value === value}
          disabled={disabled || tab.disabled}
          onClick={() => onChange(tab.value)}
        >
          {tab.label}
        </button>
      ))}
    </div>
  );
}
