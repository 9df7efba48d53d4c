import { useState } from 'react';

import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { StyledTextField } from '../../../../../ui/inputs/StyledTextField.tsx';
import { useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { DeletionQuestion } from '../../../editing/DeletionQuestion.tsx';
import { isValidLinkButton, URLREGEXP } from '../../linkRule.ts';
import { RelatedLink } from '../../parts/RelatedLink.tsx';
import type { EditedSection } from '../../records.ts';
import { productEditorSlice } from '../productEditorSlice.ts';
import { SectionDialog } from './SectionDialog.tsx';

const { action } = productEditorSlice;

/** The link buttons of a section that can be opened. */
export function RelatedLinks({ section: { id, linkButtons } }: { section: EditedSection }) {
  const { dispatch } = useWidgets().widgetsStore;
  const t = useTexts();
  const [asked, setAsked] = useState<number>();
  const shown = [...linkButtons.entries()].filter(([, link]) => isValidLinkButton(link));
  const askedLink = asked === undefined ? undefined : linkButtons[asked];
  if (shown.length === 0) return null;
  return (
    <div>
      <h4>{`${t('products.productEditor.sections.linkButtons')} (${shown.length})`}</h4>
      <ul className="product-section-items">
        {shown.map(([index, link]) => (
          <li key={index} className="product-section-link">
            <RelatedLink {...link} />
            <IconButton
              icon="clear"
              className="color-error"
              label={`${t('general.button.delete')} ${link.label}`}
              onClick={() => setAsked(index)}
            />
          </li>
        ))}
      </ul>
      {askedLink && (
        <DeletionQuestion
          name={askedLink.label}
          text={askedLink.url}
          onAgree={() => {
            dispatch(action('PRODUCT_EDITOR/REMOVE_LINK_BUTTON', { id, index: asked!, direct: true }));
            setAsked(undefined);
          }}
          onClose={() => setAsked(undefined)}
        />
      )}
    </div>
  );
}

export function LinkDialog(props: { section: EditedSection; sectionTitle: string; close(): void }) {
  const { id, pendingLinkButtons } = props.section;
  const { dispatch } = useWidgets().widgetsStore;
  const t = useTexts();
  const change = (index: number, fields: { label: string } | { url: string }) =>
    dispatch(action('PRODUCT_EDITOR/CHANGE_LINK_BUTTON', { id, index, ...fields }));

  return (
    <SectionDialog
      title={`${t('products.productEditor.sections.linkButtons')}: ${props.sectionTitle}`}
      className="product-section-links"
      applyText={t('products.productEditor.sections.dialog.apply')}
      draft={pendingLinkButtons.filter(({ label, url }) => label || url)}
      canApply={pendingLinkButtons.every(isValidLinkButton)}
      apply={() => dispatch(action('PRODUCT_EDITOR/APPLY_LINK_BUTTONS', { id }))}
      discard={() => dispatch(action('PRODUCT_EDITOR/DISCARD_LINK_BUTTONS', { id }))}
      close={props.close}
    >
      <p>{t('products.productEditor.sections.linkButtons.validationHint')}</p>
      <IconButton
        icon="add"
        className="product-section-add product-section-link-add-button"
        label={t('products.productEditor.sections.linkButtons.add')}
        onClick={() => dispatch(action('PRODUCT_EDITOR/ADD_LINK_BUTTON', { id }))}
      />
      {pendingLinkButtons.map(({ label, url }, index) => {
        const isWrong = url !== '' && !URLREGEXP.test(url);
        return (
          <div key={index} className="product-section-link-row">
            <StyledTextField
              required
              autoFocus={!label && !url}
              label={t('products.productEditor.sections.linkButtons.label')}
              value={label}
              onChange={({ target }) => change(index, { label: target.value })}
            />
            <StyledTextField
              required
              label={t('products.productEditor.sections.linkButtons.url')}
              value={url}
              error={isWrong}
              helperText={isWrong && t('products.productEditor.sections.linkButtons.urlError')}
              slotProps={{ htmlInput: { inputMode: 'url', autoCapitalize: 'none' } }}
              onChange={({ target }) => change(index, { url: target.value.trim() })}
            />
            <IconButton
              icon="clear"
              className="color-error"
              label={`${t('general.button.delete')} ${label}`}
              onClick={() => dispatch(action('PRODUCT_EDITOR/REMOVE_LINK_BUTTON', { id, index }))}
            />
          </div>
        );
      })}
    </SectionDialog>
  );
}
