import { useEffect, type ReactNode } from 'react';

import type { Category } from '../../../../protocol/products.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { CategoryBar } from '../parts/CategoryBar.tsx';
import { createCategoryBrowserActions } from './categoryBrowser.ts';
import { categoryBrowserSlice, endOf } from './categoryBrowserSlice.ts';
import { getCategoryFromHierarchy } from './categoryTree.ts';

import './categoryBrowsers.css';

/** Ticks the categories of a product. */
export function CategoryBrowser() {
  const browser = useService(createCategoryBrowserActions);
  const { getTranslation } = useWidgets().translationService;
  const { hierarchy, hierarchyFilters, selectedCategories } = useWidgetsState(categoryBrowserSlice.of);

  return (
    <CategoryLevel
      path={hierarchyFilters}
      categories={getCategoryFromHierarchy(endOf(hierarchyFilters), hierarchy)?.children ?? []}
      onChange={browser.changeHierarchy}
      onRetry={() => browser.requestCategoriesFromHierarchy({ withSelection: true })}
      renderBox={(category) => (
        <Checkbox
          label={getTranslation(category.name)}
          checked={selectedCategories.includes(category._id)}
          onChange={() => browser.selectCategory(category)}
        />
      )}
    />
  );
}

/** The end of its path is the parent of the category in the form. That category itself can't be entered. */
export function ParentCategoryBrowser({ excludeCategory }: { excludeCategory?: string }) {
  const browser = useService(createCategoryBrowserActions);
  const { filters, categories } = useWidgetsState(categoryBrowserSlice.of);
  return (
    <CategoryLevel
      path={filters}
      categories={categories}
      excluded={excludeCategory}
      onChange={browser.changeFilters}
      onRetry={browser.requestCategories}
    />
  );
}

interface CategoryLevelProps {
  path: Category[];
  categories: Category[];
  excluded?: string;
  onChange(to: Category | null): void;
  onRetry(): void;
  renderBox?(category: Category): ReactNode;
}

function CategoryLevel({ path, categories, excluded, onChange, onRetry, renderBox }: CategoryLevelProps) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const { getTranslation } = useWidgets().translationService;
  const { requestingCategories, hasFailed } = useWidgetsState(categoryBrowserSlice.of);
  const header = t('products.categoryBrowser.header');
  useEffect(updateKeyFocus, [updateKeyFocus, path, categories.length]);

  return (
    <section className="category-browser" aria-label={header}>
      <CategoryBar path={path} hint={header} onChange={onChange} />
      <div key={endOf(path)} className="category-browser-list">
        {hasFailed && (
          <ListNotice icon="cloud_off" text={t('general.label.error')} onRetry={() => onRetry()} />
        )}
        {categories.length > 0 ? (
          <ul>
            {categories.map((category) => (
              <li key={category._id}>
                <button
                  type="button"
                  disabled={category._id === excluded}
                  onClick={() => onChange(category)}
                  vuzix-focus="true"
                >
                  <span>{getTranslation(category.name)}</span>
                  <Icon name="chevron_right" />
                </button>
                {renderBox?.(category)}
              </li>
            ))}
          </ul>
        ) : requestingCategories ? (
          <ListNotice text="" />
        ) : (
          !hasFailed && <ListNotice icon="layers" text={t('products.categoryBrowser.noChildren')} />
        )}
      </div>
    </section>
  );
}
