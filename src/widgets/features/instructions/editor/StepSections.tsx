import { STEP_TYPES, type InstructionStep } from '../../../../protocol/instructions.ts';
import { RichTextEditor } from '../../../../ui/editor/RichTextEditor.tsx';
import { withPictures } from '../../../../ui/editor/richTextEditorConfig.ts';
import { FileDropzone } from '../../../../ui/files/FileDropzone.tsx';
import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { FILE_TYPES } from '../../editing/fileTypes.ts';
import { STEP_LOOKS } from './sections.ts';
import { useEditorActions, useUploadTarget } from './useEditor.ts';

const STEP = 'instructions.editor.stepForm';

export function TypeSection({ step: { id, type, confirmation } }: { step: InstructionStep }) {
  const { changeStepType, changeStepConfirm } = useEditorActions();
  const t = useTexts();
  return (
    <div className="instruction-step-options">
      <p>{t(`${STEP}.text.typeInput`)}</p>
      <Choice
        label={t(`${STEP}.input.type.label`)}
        icon={STEP_LOOKS[type].icon}
        options={STEP_TYPES.map((value) => ({
          value,
          text: t(`${STEP}.input.type.${STEP_LOOKS[value].text}`),
        }))}
        value={type}
        onChange={(chosen) => changeStepType({ id, type: chosen })}
      />
      <CheckLine
        label={t(`${STEP}.input.confirmation.label`)}
        checked={confirmation}
        onChange={(isChecked) => changeStepConfirm({ id, confirmation: isChecked })}
      />
    </div>
  );
}

interface TextSectionProps {
  id: string;
  locale: string;
  content: string;
}

/** Each language has an editor of its own: a pasted picture may come after the author has gone on to another. */
export function TextSection({ id, locale, content }: TextSectionProps) {
  const { changeStepDescription } = useEditorActions();
  const t = useTexts();
  return (
    <RichTextEditor
      modules={withPictures}
      placeholder={t(`${STEP}.input.description.label`)}
      // Older texts hold the replacement character where a line ends.
      value={content.replaceAll('\uFFFD', '<br>')}
      onChange={(html) => changeStepDescription({ id, locale, content: html })}
    />
  );
}

export function FilesSection({
  step: { id: stepID, files, inlineFile, inlineFilePageRange },
}: {
  step: InstructionStep;
}) {
  const { addStepFile, removeStepFile, onUpdateStepFile } = useEditorActions();
  const t = useTexts();
  return (
    <FileDropzone
      {...useUploadTarget()}
      {...{ files, inlineFile, inlineFilePageRange }}
      place={stepID}
      wantedMimeTypes={FILE_TYPES}
      showFiles
      label={t('products.productEditor.sections.dropzoneInput')}
      inlineFileLabel={t(`${STEP}.inlineFile.label`)}
      onAddFile={(file) => addStepFile({ stepID, file })}
      onRemoveFile={(fileID) => removeStepFile({ stepID, fileID })}
      onUpdateFile={(fileID, data) => onUpdateStepFile({ stepID, fileID, data })}
    />
  );
}
