// A form that was changed and not saved yet, so that the changes can be made again: after a reload of the page, and on what
// was saved elsewhere meanwhile.

export interface UnsavedForm<Fields> {
  /** As it was before the changes. */
  loaded: Fields;
  form: Fields;
  /** What was saved elsewhere in fields that were changed here too. */
  elsewhere?: Partial<Fields>;
  /** What was to be created, and under which idempotency key: it may have been, though no answer came. */
  sent?: { form: Fields; key: string };
}

export type RejoinedForm<Fields> = Required<Omit<UnsavedForm<Fields>, 'sent'>>;

export function changedFields<Fields extends object>(one: Fields, other: Fields): (keyof Fields)[] {
  return (Object.keys(one) as (keyof Fields)[]).filter((field) => !isSameValue(one[field], other[field]));
}

/** A field may hold a list, which a draft gives back as another object. */
export function isSameValue(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}

/** The latest that was saved, with the changes that were made here. */
export function rejoin<Fields extends object>(
  latest: Fields,
  { loaded, form, elsewhere = {} }: UnsavedForm<Fields>,
): RejoinedForm<Fields> {
  const changed = changedFields(loaded, form);
  const isTaken = (field: keyof Fields) => isSameValue(latest[field], form[field]);
  const isNews = (field: keyof Fields) => !isSameValue(latest[field], loaded[field]) || field in elsewhere;
  const pick = (source: Fields, fields: (keyof Fields)[]) =>
    Object.fromEntries(fields.map((field) => [field, source[field]])) as Partial<Fields>;
  return {
    loaded: latest,
    form: { ...latest, ...pick(form, changed) },
    elsewhere: pick(
      latest,
      changed.filter((field) => isNews(field) && !isTaken(field)),
    ),
  };
}
