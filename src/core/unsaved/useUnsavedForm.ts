// The fields of a form: what is typed stays until it is saved or cancelled, whatever happens to the page, the network or
// the session.
import { useMemo, useState } from 'react';
import { randomId } from '../util/random';
import { changedFields, isSameValue, rejoin, type RejoinedForm, type UnsavedForm } from './unsavedForm';
import { findDraft } from './drafts';
import { useKeptDraft } from './useKeptDraft';

export interface FormFields<Fields> extends RejoinedForm<Fields> {
  change: (fields: Partial<Fields>) => void;
  /**
   * The idempotency key under which to create what stands in the form. It stays until something is changed, also over a
   * reload: what was created without an answer isn't created twice.
   */
  keyToCreate: () => string;
  /** Saved or given up: nothing waits any more. The fields keep their text while the form goes away. */
  discard: () => void;
}

/**
 * @param subject names the draft
 * @param saved what the fields hold without changes; when that changes, the fields that nobody has touched follow
 */
export function useUnsavedForm<Fields extends object>(
  subject: string,
  saved: Fields,
  draft: UnsavedForm<Fields> | undefined,
): FormFields<Fields> {
  const [state, setState] = useState(() => rejoin(saved, draft ?? { loaded: saved, form: saved }));
  if (changedFields(state.loaded, saved).length > 0) setState(rejoin(saved, state));
  const [sent, setSent] = useState(draft?.sent);
  const [isOver, setOver] = useState(false);
  const { loaded, form } = state;
  const unsaved = useMemo(
    () => (!isOver && changedFields(loaded, form).length > 0 ? { loaded, form, sent } : undefined),
    [isOver, loaded, form, sent],
  );
  useKeptDraft(subject, unsaved);
  return {
    ...state,
    change: (fields) => setState((last) => ({ ...last, form: { ...last.form, ...fields } })),
    keyToCreate() {
      const next = sent && isSameValue(sent.form, form) ? sent : { form, key: randomId() };
      setSent(next);
      return next.key;
    },
    discard: () => setOver(true),
  };
}

/** What was typed earlier and never saved, if it still fits the form. */
export async function findUnsavedForm<Fields extends object>(
  subject: string,
  fields: Fields,
): Promise<UnsavedForm<Fields> | undefined> {
  const draft = (await findDraft(subject)) as Partial<UnsavedForm<Fields>> | undefined;
  const fits = (part: object | undefined) =>
    part !== undefined &&
    Object.entries(fields).every(([name, value]) => typeof part[name as never] === typeof value);
  return fits(draft?.loaded) && fits(draft?.form) ? (draft as UnsavedForm<Fields>) : undefined;
}
