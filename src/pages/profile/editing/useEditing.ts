import { useState } from 'react';
import { findUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import type { UnsavedForm } from '../../../core/unsaved/unsavedForm';
import { useProfileStore } from '../../../memory/profile/profileStore';

/** What a sheet is open for. */
export interface Editing<Item, Fields> {
  isOpen: boolean;
  /** Counts the openings: each begins with a form of its own. */
  round: number;
  /** As it is now, or was last. */
  item?: Item;
  /** There is no such item, or none any more: what was typed can still be saved as a new one. */
  isNew: boolean;
  /** Names the draft. */
  subject: string;
  /** Typed earlier and not saved: a press beside the sheet closes it and loses nothing. */
  draft?: UnsavedForm<Fields>;
}

interface EditableList<Item, Fields> {
  kind: 'goal' | 'relation';
  items: readonly Item[];
  /** The service has some that aren't here yet. */
  hasMore: boolean;
  idOf: (item: Item) => string;
  fieldsOf: (item?: Item) => Fields;
}

export function useEditing<Item, Fields extends object>({
  kind,
  items,
  hasMore,
  idOf,
  fieldsOf,
}: EditableList<Item, Fields>) {
  const [opened, setOpened] = useState<Omit<Editing<Item, Fields>, 'isNew'>>({
    isOpen: false,
    round: 0,
    subject: '',
  });

  async function edit(item?: Item): Promise<void> {
    const subject = `${kind}.${item ? idOf(item) : 'new'}`;
    const draft = await findUnsavedForm(subject, fieldsOf(item));
    // What failed last was not this.
    useProfileStore.getState().clearGoalActionError();
    setOpened(({ round }) => ({ isOpen: true, round: round + 1, item, subject, draft }));
  }

  const { item } = opened;
  const current = item && items.find((one) => idOf(one) === idOf(item));
  const editing: Editing<Item, Fields> = {
    ...opened,
    item: current ?? item,
    isNew: !item || (!current && !hasMore),
  };
  return { editing, edit, close: () => setOpened((last) => ({ ...last, isOpen: false })) };
}
