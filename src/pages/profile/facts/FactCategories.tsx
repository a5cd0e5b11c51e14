/*
 * Shows fact categories as tabs with the facts of the active one in a panel below. The parent
 * holds the selection: clicks and arrow keys report a category id, and the new active category
 * comes back as a prop.
 */
import { useId, useRef, type KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { FactCategoryRecord } from '../../../api/records/profile';
import { LoadMoreRow } from '../editing/listControls';
import { useVisibleRows } from '../editing/useVisibleRows';
import { FactItem } from './FactItem';

interface FactCategoriesProps {
  /** At least one. */
  categories: readonly FactCategoryRecord[];
  /**
   * Has to be the very object from the list, since its position is found by identity. For an equal
   * copy the index would be -1, and no tab could be reached with the Tab key.
   */
  activeCategory: FactCategoryRecord;
  onSelectCategory: (categoryId: string) => void;
}

/**
 * Both arrow pairs work, whether the tabs stand in a column or a row.
 */
const steps: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

export function FactCategories({ categories, activeCategory, onSelectCategory }: FactCategoriesProps) {
  const { t } = useTranslation();
  const id = useId();
  const tabs = useRef<HTMLDivElement>(null);
  const activeIndex = categories.indexOf(activeCategory);
  const { name, facts } = activeCategory;

  function moveByKey(event: KeyboardEvent) {
    // Other keys have no step and keep their usual effect, as Tab must.
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    // Wraps around at both ends. With four categories, ArrowUp on the first gives (0 - 1 + 4) % 4
    // = 3, the last; without the added length it would be -1.
    const next = (activeIndex + step + categories.length) % categories.length;
    onSelectCategory(categories[next]!.category_id);
    // Relies on the tabs being the direct children, in the order of the categories. The tab still
    // has tabIndex -1 at this moment, which doesn't hinder focus from code.
    (tabs.current?.children[next] as HTMLElement | undefined)?.focus();
  }

  return (
    <div className="pv-facts">
      <div
        ref={tabs}
        className="pv-facts__tabs"
        role="tablist"
        aria-label={t('profile.factCategories')}
        onKeyDown={moveByKey}
      >
        {categories.map((category, index) => (
          <button
            key={category.category_id}
            type="button"
            id={`${id}-tab-${index}`}
            role="tab"
            aria-selected={index === activeIndex}
            aria-controls={`${id}-panel`}
            tabIndex={index === activeIndex ? 0 : -1}
            className="pv-facts__tab"
            onClick={() => onSelectCategory(category.category_id)}
          >
            <span className="pv-truncate">{category.name}</span>
            <span className="pv-clock">{category.facts.length}</span>
          </button>
        ))}
      </div>
      <div id={`${id}-panel`} role="tabpanel" aria-labelledby={`${id}-tab-${activeIndex}`}>
        <header className="pv-profile-subhead">
          <h3 className="pv-label">{name}</h3>
          <p>{t('profile.factsCount', { n: facts.length, count: facts.length })}</p>
        </header>
        <FactList key={activeCategory.category_id} facts={facts} />
      </div>
    </div>
  );
}

/** Over the years there are hundreds, and the page goes on below them. */
function FactList({ facts }: Pick<FactCategoryRecord, 'facts'>) {
  // The facts are all here already, so a press only raises the count and nothing loads. The key by
  // category starts another category at the first rows again.
  const list = useVisibleRows({ rows: facts });
  return (
    <>
      <ul className="pv-profile-list">
        {list.visible.map((fact) => (
          <li key={fact.fact_id}>
            <FactItem fact={fact} />
          </li>
        ))}
      </ul>
      <LoadMoreRow show={list.isMore} loading={false} onClick={() => void list.showMore()} />
    </>
  );
}
