import { useContext, useEffect, useState } from 'react';

import { RunningUploadsContext } from '../../../../../ui/files/runningUploads.ts';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { DragHandle, type Handle } from '../../../../../ui/inputs/SortableList.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { useService, useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';
import { DeletionQuestion } from '../../../editing/DeletionQuestion.tsx';
import { useFold } from '../../../editing/formPlace.ts';
import { sectionChanged } from '../../productHelpers.ts';
import { createProductEditorActions } from '../productEditor.ts';
import { productEditorSlice } from '../productEditorSlice.ts';
import { holdsSomething } from '../productRules.ts';
import { SectionContent } from './SectionContent.tsx';

/** One section of the product; it starts closed. */
export function ProductSectionCard({ id, index, handle }: { id: string; index: number; handle: Handle }) {
  const editor = useService(createProductEditorActions);
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const { part, isOpen: sectionOpen, toggle, onFocus } = useFold<HTMLElement>(id);
  const [isAsking, setAsking] = useState(false);
  const locale = useWidgetsState((state) => productEditorSlice.of(state).selectedLocale);
  const section = useWidgetsState(
    (state) => productEditorSlice.of(state).product.sections.find((one) => one.id === id),
    (previous, next) => !sectionChanged(previous ?? {}, next ?? {}),
  );
  useEffect(updateKeyFocus, [updateKeyFocus, sectionOpen]);
  const uploads = useContext(RunningUploadsContext);
  const remove = () => {
    uploads?.giveUp(id);
    editor.removeSection(id);
  };
  if (!section) return null;

  const name = section.name[locale] || t('products.productEditor.sections.dialog.section');
  const title = `${index + 1}. ${name}`;
  return (
    <section ref={part} className="product-section" aria-label={title}>
      <div className="product-section-action-wrapper">
        <IconButton
          icon="delete"
          className="color-error"
          label={`${t('general.button.delete')} ${title}`}
          vuzix-by-step="true"
          onClick={() => (holdsSomething(section) ? setAsking(true) : remove())}
        />
        <h3>{title}</h3>
        <DragHandle handle={handle} name={title} className="product-section-drag-handle" />
        <IconButton
          icon={sectionOpen ? 'expand_less' : 'expand_more'}
          className="product-section-opener"
          label={title}
          aria-expanded={sectionOpen}
          onClick={toggle}
        />
      </div>
      {isAsking && <DeletionQuestion name={title} onAgree={remove} onClose={() => setAsking(false)} />}
      {sectionOpen && (
        <div onFocus={onFocus}>
          <SectionContent section={section} locale={locale} title={title} />
        </div>
      )}
    </section>
  );
}
