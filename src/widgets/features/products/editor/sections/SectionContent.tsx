import { memo, useState } from 'react';

import { RichTextEditor } from '../../../../../ui/editor/RichTextEditor.tsx';
import { FileDropzone } from '../../../../../ui/files/FileDropzone.tsx';
import { ViewerModal } from '../../../../../ui/files/ViewerModal.tsx';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import type { MediaItem } from '../../../../../ui/viewer/mediaItem.ts';
import { useService, useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { FILE_TYPES } from '../../../editing/fileTypes.ts';
import { TranslatedField, uploadTarget } from '../../editing/fields.tsx';
import { withLineBreaks } from '../../editing/texts.ts';
import type { EditedSection } from '../../records.ts';
import { createProductEditorActions } from '../productEditor.ts';
import { productEditorSlice } from '../productEditorSlice.ts';
import { AssignedItems, AssignmentDialog } from './Assignments.tsx';
import { LinkDialog, RelatedLinks } from './Links.tsx';
import { useAssignments } from './useAssignments.tsx';

const { action } = productEditorSlice;

interface SectionContentProps {
  section: EditedSection;
  locale: string;
  /** What its dialogs call the section. */
  title: string;
}

/** The body of an open card. A drag draws the card again with every move, but not this. */
export const SectionContent = memo(function SectionContent(props: SectionContentProps) {
  const { section, locale, title } = props;
  const { id } = section;
  const { dispatch } = useWidgets().widgetsStore;
  const editor = useService(createProductEditorActions);
  const t = useTexts();
  const { server } = useKit();
  const assignments = useAssignments(section);
  const [openDialog, setOpenDialog] = useState<string>();
  const [imageViewerFile, setImageViewerFile] = useState<MediaItem>();
  const close = () => setOpenDialog(undefined);

  return (
    <div className="product-section-content">
      <TranslatedField
        label={t('products.productEditor.sections.input.title')}
        texts={section.name}
        locale={locale}
        onChange={(name) => dispatch(action('PRODUCT_EDITOR/CHANGE_SECTION_NAME', { id, name }))}
      />
      <RichTextEditor
        placeholder={t('products.productEditor.sections.input.description')}
        value={withLineBreaks(section.description[locale])}
        onChange={(description) =>
          dispatch(action('PRODUCT_EDITOR/CHANGE_SECTION_DESCRIPTION', { id, description }))
        }
      />
      {assignments.map((assignment) => (
        <AssignedItems key={assignment.kind} assignment={assignment} showPicture={setImageViewerFile} />
      ))}
      <RelatedLinks section={section} />

      <div className="product-section-button-wrapper">
        {assignments.map(({ kind, icon, buttonText, offered, request }) => (
          <button
            key={kind}
            type="button"
            className="button product-section-button"
            vuzix-focus="true"
            onClick={() => {
              if (offered.length === 0) request();
              setOpenDialog(kind);
            }}
          >
            {icon}
            {buttonText}
          </button>
        ))}
        <button
          type="button"
          className="button product-section-button"
          vuzix-focus="true"
          onClick={() => setOpenDialog('links')}
        >
          <Icon name="open_in_new" />
          {t('products.productEditor.sections.button.assignLinkButtons')}
        </button>
      </div>

      <FileDropzone
        {...uploadTarget(server)}
        place={id}
        wantedMimeTypes={FILE_TYPES}
        showFiles
        files={section.files}
        input={
          <>
            <Icon name="folder" size={50} className="color-primary" />
            {t('products.productEditor.sections.dropzoneInput')}
          </>
        }
        onAddFile={(file) => editor.addSectionFile(id, file)}
        onRemoveFile={(fileID) => editor.removeSectionFile(id, fileID)}
      />

      {assignments.map(
        (assignment) =>
          openDialog === assignment.kind && (
            <AssignmentDialog
              key={assignment.kind}
              assignment={assignment}
              sectionTitle={title}
              showPicture={setImageViewerFile}
              close={close}
            />
          ),
      )}
      {openDialog === 'links' && <LinkDialog section={section} sectionTitle={title} close={close} />}
      {imageViewerFile && (
        <ViewerModal files={[imageViewerFile]} close={() => setImageViewerFile(undefined)} />
      )}
    </div>
  );
});
