import type { Category } from '../../../../protocol/products.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { stepBack } from '../categoryPath.ts';
import { Breadcrumbs, type BreadcrumbsProps } from './Breadcrumbs.tsx';

import './categoryBar.css';

interface CategoryBarProps<Entry> extends BreadcrumbsProps<Entry> {
  onChange(to: Entry | null): void;
  /** Stands in the place of breadcrumbs at the top level, where there is no `root`. */
  hint?: string;
}

/** Where one is among the categories, with the ways up: one level, to any entry, to the top. */
export function CategoryBar<Entry extends Category>({ hint, ...breadcrumbs }: CategoryBarProps<Entry>) {
  const t = useTexts();
  const { path, onChange } = breadcrumbs;
  const isTop = path.length === 0;
  return (
    <div className="products-category-bar">
      {!isTop && (
        <IconButton
          icon="arrow_back"
          label={t('products.categories.up')}
          onClick={() => onChange(stepBack(path))}
        />
      )}
      {isTop && hint ? <p>{hint}</p> : <Breadcrumbs {...breadcrumbs} />}
      {!isTop && (
        <IconButton icon="close" label={t('products.categories.top')} onClick={() => onChange(null)} />
      )}
    </div>
  );
}
