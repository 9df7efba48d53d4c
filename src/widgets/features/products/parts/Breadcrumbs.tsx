/*
 * Draws the path through the categories as an ordered list in a navigation landmark, with a
 * chevron before each entry but the first. The last entry is marked as the current location. A
 * press hands the entry itself to `onChange`; without that callback `EllipsisText` gets no
 * `onClick` and draws plain text.
 */
import type { Category } from '../../../../protocol/products.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { EllipsisText } from './EllipsisText.tsx';

import './breadcrumbs.css';

export interface BreadcrumbsProps<Entry> {
  /** The name of the top level, as the first entry. */
  root?: string;
  path: Entry[];
  /** Null for the top level. Without it the entries only tell the path. */
  onChange?(to: Entry | null): void;
}

export function Breadcrumbs<Entry extends Category>({ root, path, onChange }: BreadcrumbsProps<Entry>) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  // Null stands for the top level here and in `onChange`. A root with the path [a, b] gives [null,
  // a, b]; without a root, an empty path draws no entries.
  const entries = root === undefined ? path : [null, ...path];
  return (
    <nav className="products-breadcrumbs" aria-label={t('products.categories.path')}>
      <ol>
        {entries.map((entry, position) => (
          <li key={entry?._id ?? ''}>
            {position > 0 && <Icon name="chevron_right" size={20} />}
            <EllipsisText
              className={entry ? undefined : 'is-root'}
              aria-current={position === entries.length - 1 ? 'location' : undefined}
              onClick={onChange && (() => onChange(entry))}
            >
              {entry ? getTranslation(entry.name) : root}
            </EllipsisText>
          </li>
        ))}
      </ol>
    </nav>
  );
}
