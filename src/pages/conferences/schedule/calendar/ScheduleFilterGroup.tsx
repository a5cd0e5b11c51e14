/**
 * Draws a titled group of checkboxes in which checked means shown, although the set it is given
 * holds what is hidden. It keeps no state; each press hands a new set to onChange.
 */
interface ScheduleFilterGroupProps<Item extends string> {
  title: string;
  items: readonly Item[];
  labelOf: (item: Item) => string;
  /** Stands out in red. */
  dangerItem?: Item;
  hidden: ReadonlySet<string>;
  onChange: (hidden: ReadonlySet<string>) => void;
}

export function ScheduleFilterGroup<Item extends string>(props: ScheduleFilterGroupProps<Item>) {
  const { title, items, labelOf, dangerItem, hidden, onChange } = props;

  function toggle(item: Item) {
    // A copy, because the set belongs to the parent's state and React would not notice a change
    // inside it.
    const next = new Set(hidden);
    // delete returns false when the item was not hidden, and then it is added.
    if (!next.delete(item)) next.add(item);
    onChange(next);
  }
  return (
    <fieldset className="pv-calendar-filter">
      <legend>{title}</legend>
      <div className="pv-calendar-filter__items">
        {items.map((item) => (
          <label key={item} className={`pv-check ${item === dangerItem ? 'is-danger' : ''}`}>
            <input type="checkbox" checked={!hidden.has(item)} onChange={() => toggle(item)} />
            {labelOf(item)}
          </label>
        ))}
      </div>
    </fieldset>
  );
}
