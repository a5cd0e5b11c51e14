/*
 * Draws a captioned row of buttons of which the one equal to the current value is pressed. The
 * parent holds the value: a press only reports the choice through onChange.
 */
import { useId } from 'react';

interface ChoiceChipsProps<Value extends string> {
  caption: string;
  /**
   * They also serve as React keys, so each may occur only once.
   */
  values: readonly Value[];
  labelOf: (value: Value) => string;
  value: Value;
  onChange: (value: Value) => void;
}

/** One of a few, all of them in sight. */
export function ChoiceChips<Value extends string>({
  caption,
  values,
  labelOf,
  value,
  onChange,
}: ChoiceChipsProps<Value>) {
  const captionId = useId();
  return (
    <div className="pv-choice" role="group" aria-labelledby={captionId}>
      <p id={captionId} className="pv-label">
        {caption}
      </p>
      <div className="pv-row">
        {values.map((one) => (
          <button
            key={one}
            type="button"
            className="pv-chip"
            aria-pressed={one === value}
            onClick={() => onChange(one)}
          >
            {labelOf(one)}
          </button>
        ))}
      </div>
    </div>
  );
}
