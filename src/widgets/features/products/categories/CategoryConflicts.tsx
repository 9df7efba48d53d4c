import { useService } from '../../../app/useWidgets.ts';
import { FieldConflicts, type Contested } from '../../editing/FieldConflicts.tsx';
import { createCategoryEditorActions } from './categoryEditor.ts';

const NAMES = {
  avatar: 'reusable.editor.image',
  name: 'products.categoryEditor.input.title',
  parentCategory: 'products.catalog.popup.decision.category',
} as const;

export function CategoryConflicts(contested: Contested) {
  const { titleOf } = useService(createCategoryEditorActions);
  return (
    <FieldConflicts {...contested} names={NAMES} titleOf={titleOf} drawings={{ parentCategory: titleOf }} />
  );
}
