/*
 * Picks the active fact category and shows the section around the tabs, or nothing when there are
 * no categories.
 */
import { Tag } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FactCategoryRecord } from '../../../api/records/profile';
import { ProfileSection } from '../ProfileCard';
import { FactCategories } from './FactCategories';
import './facts.css';

export function FactsSection({ categories }: { categories: readonly FactCategoryRecord[] }) {
  const { t } = useTranslation();
  const [categoryId, setCategoryId] = useState<string>();
  // Looked up by id on each render, so new data for the same category shows at once; if the chosen
  // one is gone, the first takes over.
  const active = categories.find(({ category_id }) => category_id === categoryId) ?? categories[0];
  if (!active) return null;
  return (
    <ProfileSection id="profile-facts" icon={Tag} title={t('profile.factsTitle')}>
      <FactCategories categories={categories} activeCategory={active} onSelectCategory={setCategoryId} />
    </ProfileSection>
  );
}
