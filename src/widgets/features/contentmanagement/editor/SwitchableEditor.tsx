import { useState, type Ref } from 'react';

import type { ContentTemplate, LanguageContent } from '../../../../protocol/contentManagement.ts';
import { GenericButton } from '../../../../ui/bars/GenericButton.tsx';
import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { contentSlice, createContentManagementActions, isTooComplex } from '../contentManagement.ts';
import { hasCode } from '../templateRules.ts';
import { HtmlContentEditor } from './HtmlContentEditor.tsx';
import { SourceEditor } from './SourceEditor.tsx';
import type { TextInserter } from './textEditor.ts';
import { useMessage } from './useMessage.ts';

interface SwitchableEditorProps {
  template: ContentTemplate;
  edited: LanguageContent;
  onChange(text: string): void;
  onReset(): void;
  ref: Ref<TextInserter>;
}

/** A language's text as source or as it looks, with the server's preview. */
export function SwitchableEditor({ template, edited, onChange, onReset, ref }: SwitchableEditorProps) {
  const { buildPreview } = useService(createContentManagementActions);
  const t = useTexts();
  const tell = useMessage();
  const { buildPreviewInProgress, resetInProgress } = useWidgetsState(contentSlice.of);
  const [editor, setEditor] = useState<'code' | 'html'>(hasCode(template) ? 'code' : 'html');
  const [preview, setPreview] = useState<{ html: string }>();
  const other = editor === 'html' ? 'code' : 'html';
  const text = edited.content ?? '';
  const common = { ref, initialText: text, onChange, label: template.title };
  const closePreview = () => setPreview(undefined);
  const working = <span className="spinner" />;

  async function showPreview() {
    if (buildPreviewInProgress) return;
    const answer = await buildPreview({ content: text, type: template.mimeType, title: template.title });
    if (answer.success) setPreview({ html: answer.data });
    else
      tell(`switchable-editor.preview.${isTooComplex(answer.error) ? 'file-to-complex' : 'error'}`, 'error');
  }

  return (
    <>
      <div className="contentmanagement-buttons">
        {!hasCode(template) && (
          <GenericButton
            type="secondary"
            text={t(`switchable-editor.button.${other}`)}
            onClick={() => setEditor(other)}
          />
        )}
        <GenericButton
          type="secondary"
          icon={buildPreviewInProgress && working}
          text={t('switchable-editor.button.preview')}
          onClick={showPreview}
        />
        <GenericButton
          type="secondary"
          icon={resetInProgress ? working : 'replay'}
          text={t('contentmanagement.detail.button.reset')}
          onClick={onReset}
        />
      </div>
      {editor === 'code' ? (
        <SourceEditor
          key={edited.language}
          {...common}
          mode={hasCode(template) ? 'htmlembedded' : 'htmlmixed'}
        />
      ) : (
        <HtmlContentEditor key={edited.language} {...common} />
      )}
      {preview && (
        <ConfirmationDialog
          open
          title={t('switchable-editor.preview.title')}
          content={<StoredHtml className="async-data-renderer is-document" html={preview.html} />}
          primaryAction={{ title: t('switchable-editor.preview.button.ok'), onClick: closePreview }}
          onClose={closePreview}
        />
      )}
    </>
  );
}
