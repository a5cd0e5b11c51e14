/*
 * Draws one transcript line, either as bare text or as a field with its speaker and its buttons,
 * and estimates how many text rows such a field needs. What is typed is not held here: each change
 * goes to the row actions under the row's key, and the field shows what the parent passes back.
 * Both forms carry the same class and data attributes, so a lookup by segment id finds the line
 * before and after it gets its field.
 */
import { memo, type MouseEvent } from 'react';
import { toneClassForName } from '../../../core/ui/tone';
import { SpeakerBadge } from '../../../minutes/SpeakerIdentity';
import type { EditorSegment } from './editorSegments';
import type { RowActions } from './useCorrections';

/** Looked up once for thousands of rows. */
export interface RowTexts {
  self: string;
  other: string;
  placeholder: string;
  insertBelow: string;
  remove: string;
  elsewhere: string;
  takeElsewhere: string;
}

interface EditorRowProps {
  row: EditorSegment;
  texts: RowTexts;
  actions: RowActions;
  canDelete: boolean;
  /** Else plain text. */
  hasField: boolean;
}

const charactersPerLine = 40;

/** As high as its words, so far as a browser can't see to that itself. */
export function linesFor({ length }: string): number {
  // Never below two nor above six: an empty text gives 2, 100 characters give ceil(2.5) = 3, and
  // 1000 characters stop at 6. Only the length counts, not the line breaks in the text.
  // EditorGroup adds up the same numbers for its expected height.
  return Math.min(6, Math.max(2, Math.ceil(length / charactersPerLine)));
}

export const EditorRow = memo(function EditorRow({
  row,
  texts,
  actions,
  canDelete,
  hasField,
}: EditorRowProps) {
  const { key, segment_id, text, speaker_display_name: name, speaker_subject: subject, elsewhere } = row;

  function remove({ currentTarget }: MouseEvent) {
    const line = currentTarget.closest('.pv-editor-row')!;
    // The next row takes the focus, or the one before it at the end of a group, since siblings are
    // sought only inside the group's own element.
    const neighbour = line.nextElementSibling ?? line.previousElementSibling;
    // Has to come before the removal: the neighbour is found from the row that is about to leave
    // the page.
    neighbour?.querySelector('textarea')?.focus();
    actions.remove(key);
  }
  // A jump from the minutes finds the line here too.
  const line = {
    className: `pv-editor-row ${hasField ? '' : 'is-plain'}`,
    'data-segment-id': segment_id,
    'data-transcript-line': '',
  };
  if (!hasField) return <div {...line}>{text}</div>;
  return (
    <div {...line}>
      {(name || subject) && (
        <div className="pv-editor-row__speaker">
          {name && <span className={`pv-speaker-label ${toneClassForName(name)}`}>{name}</span>}
          {subject && <SpeakerBadge subject={subject} text={texts[subject]} />}
        </div>
      )}
      <div className="pv-editor-row__words">
        <textarea
          className="pv-input pv-editor-row__field"
          aria-label={name ? `${name}: ${texts.placeholder}` : texts.placeholder}
          placeholder={texts.placeholder}
          rows={linesFor(text)}
          // Only at its first moment: whoever inserts a line wants to write it.
          autoFocus={row.isFresh}
          value={text}
          onChange={({ target }) => actions.write(key, target.value)}
        />
        {elsewhere !== undefined && elsewhere !== text && (
          <p className="pv-editor-row__elsewhere">
            {texts.elsewhere} <q>{elsewhere}</q>{' '}
            <button type="button" className="pv-text-action" onClick={() => actions.write(key, elsewhere)}>
              {texts.takeElsewhere}
            </button>
          </p>
        )}
      </div>
      <div className="pv-editor-row__actions">
        <button type="button" className="pv-text-action" onClick={() => actions.insertBelow(key)}>
          {texts.insertBelow}
        </button>
        <button type="button" className="pv-text-action" disabled={!canDelete} onClick={remove}>
          {texts.remove}
        </button>
      </div>
    </div>
  );
});
