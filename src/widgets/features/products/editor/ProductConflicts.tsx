import type { LinkButton, WrittenSection } from '../../../../protocol/products.ts';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { FieldConflicts, type Contested } from '../../editing/FieldConflicts.tsx';
import { productEditorSlice } from './productEditorSlice.ts';

const FORM = 'products.productEditor';

const NAMES = {
  avatar: 'reusable.editor.image',
  name: `${FORM}.input.title`,
  description: `${FORM}.input.shortDescription`,
  detailedDescription: `${FORM}.input.description`,
  'sections.name': `${FORM}.sections.input.title`,
  'sections.description': `${FORM}.sections.input.description`,
  'sections.linkButtons': `${FORM}.sections.linkButtons`,
} as const;

const drawHtml = (html: string) => <StoredHtml html={html} />;

export function ProductConflicts(contested: Contested) {
  const { getTranslation } = useWidgets().translationService;
  const sections = useWidgetsState((state) => productEditorSlice.of(state).product.sections);
  return (
    <FieldConflicts
      {...contested}
      names={NAMES}
      titleOf={(id) => {
        const place = sections.findIndex((one) => one.id === id);
        return `${place + 1}. ${getTranslation(sections[place]?.name ?? {})}`;
      }}
      drawings={{
        detailedDescription: drawHtml,
        sections: ({ description }: WrittenSection) => drawHtml(getTranslation(description)),
        'sections.description': drawHtml,
        'sections.linkButtons': (links: LinkButton[]) =>
          links.map(({ label, url }) => `${label}: ${url}`).join('\n'),
      }}
    />
  );
}
