/*
 * Edits the name, order, description and availability of one theme. The card holds no draft of its
 * own: each input passes a whole changed record to onChange, and the owner hands it back as theme.
 * Submitting the form gives that same record to onSave. Only the number field keeps some state,
 * namely the text as typed.
 */
import { useState, type FormEvent } from 'react';
import type { ThemeRecord } from '../../../../api/records/theme';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { defaultSkinId } from '../../../../core/ui/skinIds';
import { TextField } from '../../../../core/ui/TextField';
import { keepComposing } from '../../../../core/util/keys';

interface ThemeCardProps {
  theme: ThemeRecord;
  /** Not saved yet. */
  isChanged: boolean;
  /**
   * This theme is being saved. It locks the inputs, so that nothing typed meanwhile is lost to the
   * answer, whereas disabled locks just the button.
   */
  saving: boolean;
  /** Some theme is being saved. */
  disabled: boolean;
  /**
   * Gets a full copy with one field changed, at every keystroke.
   */
  onChange: (theme: ThemeRecord) => void;
  onSave: (theme: ThemeRecord) => void;
}

export function ThemeCard({ theme, isChanged, saving, disabled, onChange, onSave }: ThemeCardProps) {
  // An absent description shows as an empty field, and an emptied field goes back to undefined, so
  // the record never gets an empty string from here.
  const { theme_id, name, description = '', sort_order, active, version } = theme;

  function save(event: FormEvent) {
    // The owner saves by a call of its own; the browser must not send the form and leave the page.
    event.preventDefault();
    onSave(theme);
  }

  return (
    <li>
      <Card>
        <form className="pv-stack" aria-label={theme_id} onSubmit={save} onKeyDown={keepComposing}>
          <p className="pv-theme__head">
            <span className="pv-badge pv-mono">{theme_id}</span>
            <span className="pv-muted">v{version}</span>
          </p>
          <div className="pv-theme__names">
            <TextField
              label="名称"
              maxLength={64}
              value={name}
              disabled={saving}
              onChange={({ target }) => onChange({ ...theme, name: target.value })}
            />
            <NumberField
              label="排序"
              value={sort_order}
              disabled={saving}
              onChange={(next) => onChange({ ...theme, sort_order: next })}
            />
          </div>
          <TextField
            label="说明"
            maxLength={512}
            value={description}
            disabled={saving}
            onChange={({ target }) => onChange({ ...theme, description: target.value || undefined })}
          />
          <div className="pv-theme__foot">
            <label className="pv-check">
              <input
                type="checkbox"
                checked={active}
                disabled={saving || theme_id === defaultSkinId}
                onChange={({ target }) => onChange({ ...theme, active: target.checked })}
              />
              上架
            </label>
            <Button
              type="submit"
              size="sm"
              variant={isChanged ? 'primary' : 'secondary'}
              loading={saving}
              disabled={disabled || !name.trim()}
            >
              保存
            </Button>
          </div>
        </form>
      </Card>
    </li>
  );
}

interface NumberFieldProps {
  label: string;
  /**
   * Always the number that the owner holds, which may differ from the text in the field.
   */
  value: number;
  disabled: boolean;
  onChange: (value: number) => void;
}

/** Keeps what is typed, such as a lone "-", while it already stands for a number: 0 when it reads as none. */
function NumberField({ value, onChange, ...field }: NumberFieldProps) {
  // Shown only while it reads as the current value. A typed "-" reads as 0 and the owner holds 0,
  // so "-" stays; when the value then becomes 7 from outside, the two no longer match and 7 shows.
  const [typed, setTyped] = useState(String(value));
  return (
    <TextField
      {...field}
      inputMode="numeric"
      maxLength={6}
      value={toNumber(typed) === value ? typed : value}
      onChange={({ target }) => {
        // Both are needed: the text for the field, the number for the owner. For "12" they agree;
        // for "1.5" the owner gets 1 and the field keeps "1.5".
        setTyped(target.value);
        onChange(toNumber(target.value));
      }}
    />
  );
}

function toNumber(text: string): number {
  // Cuts fractions off, so "2.7" gives 2 and "-2.7" gives -2. An empty text or a lone "-" gives 0,
  // and so does "-0.5", whose -0 would otherwise remain.
  return Math.trunc(Number(text)) || 0;
}
