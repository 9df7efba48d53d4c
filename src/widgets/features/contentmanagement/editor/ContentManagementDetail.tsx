import { useLayoutEffect, useRef, useState } from 'react';

import { PRIVACY_TAGS, type ContentTemplate } from '../../../../protocol/contentManagement.ts';
import { GenericButton } from '../../../../ui/bars/GenericButton.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { contentSlice, createContentManagementActions } from '../contentManagement.ts';
import { ErrorBox } from '../ErrorBox.tsx';
import {
  currentTemplateHasUnsavedChanges,
  entryOf,
  privacyTogglesAreNotValid,
  removeTemplateTag,
  withEntry,
  wrapVariable,
} from '../templateRules.ts';
import { SwitchableEditor } from './SwitchableEditor.tsx';
import { TemplateGeneralOptions } from './TemplateGeneralOptions.tsx';
import type { TextInserter } from './textEditor.ts';
import { useMessage } from './useMessage.ts';
import { VariableList } from './VariableList.tsx';

import '../contentManagement.css';
import './editor.css';

const LIST = '/contentmanagement';

/** Edits the template that was chosen in the list, one language at a time. */
export default function ContentManagementDetail() {
  const { router } = useWidgets();
  const { requestContentById } = useService(createContentManagementActions);
  const t = useTexts();
  const { selectedContent, content, contentLoadingError } = useWidgetsState(contentSlice.of);
  const [selectedLanguage, setSelectedLanguage] = useState('en');

  useLayoutEffect(() => {
    if (selectedContent) void requestContentById(selectedContent);
    else router.go(LIST);
  }, [selectedContent, requestContentById, router]);

  return (
    <Themed>
      <main className="contentmanagement-detail">
        {content ? (
          <TemplateForm loaded={content} language={selectedLanguage} onLanguage={setSelectedLanguage} />
        ) : contentLoadingError && selectedContent ? (
          <ErrorBox
            text={t('contentmanagement.detail.error.text')}
            onRetry={() => requestContentById(selectedContent)}
          >
            <GenericButton
              type="secondary"
              text={t('contentmanagement.detail.button.back')}
              onClick={() => router.go(LIST)}
            />
          </ErrorBox>
        ) : (
          <Loader size="medium" />
        )}
      </main>
    </Themed>
  );
}

interface TemplateFormProps {
  loaded: ContentTemplate;
  language: string;
  onLanguage(code: string): void;
}

function TemplateForm({ loaded, language, onLanguage }: TemplateFormProps) {
  const { router, widgetsStore } = useWidgets();
  const actions = useService(createContentManagementActions);
  const t = useTexts();
  const tell = useMessage();
  const editor = useRef<TextInserter>(null);
  const isResetting = useWidgetsState((state) => Boolean(contentSlice.of(state).resetInProgress));
  const [isSaving, setSaving] = useState(false);
  /** As loaded, with the chosen tags and every language that was saved since. */
  const [template, setTemplate] = useState(loaded);
  const [edited, setEdited] = useState(() => entryOf(loaded, language));
  const isBusy = isSaving || isResetting;

  function mayLeave(): boolean {
    const isPending = currentTemplateHasUnsavedChanges(template, edited);
    if (isPending) tell('contentmanagement.detail.unsaved-changes', 'error');
    return !isPending && !isResetting;
  }

  function selectedLanguageChanged(code: string) {
    if (!mayLeave()) return;
    onLanguage(code);
    setEdited(entryOf(template, code));
  }

  async function save() {
    if (isBusy) return;
    const toStore = withEntry(template, edited);
    if (privacyTogglesAreNotValid(toStore)) {
      setTemplate(removeTemplateTag(template, PRIVACY_TAGS.included));
      return tell('contentmanagement.detail.forbidden-html-tags', 'error', { isLong: true });
    }
    setSaving(true);
    const isStored = await actions.updateContent(toStore);
    setSaving(false);
    if (!isStored) return tell('general.label.error', 'error');
    setTemplate((present) => withEntry(present, edited));
    tell('contentmanagement.notification.saved', 'success');
  }

  async function resetContent() {
    if (isBusy) return;
    const isStored = await actions.resetContent(
      withEntry(template, { ...entryOf(template, language), content: null }),
    );
    if (!isStored) return tell('general.label.error', 'error');
    const isStillOpen = contentSlice.of(widgetsStore.getState()).content === loaded;
    if (isStillOpen) void actions.requestContentById(loaded._id);
    tell('contentmanagement.notification.reset', 'success');
  }

  return (
    <>
      <h1>{template.title}</h1>
      <TemplateGeneralOptions
        template={template}
        edited={edited}
        onTemplate={setTemplate}
        onLanguage={selectedLanguageChanged}
        onTitle={(title) => setEdited({ ...edited, title })}
      />
      <SwitchableEditor
        ref={editor}
        template={template}
        edited={edited}
        onChange={(content) => setEdited((present) => ({ ...present, content }))}
        onReset={resetContent}
      />
      {template.variables.length > 0 && (
        <VariableList
          names={template.variables}
          insertVariable={(name) => editor.current?.insertData(wrapVariable(template, name))}
        />
      )}
      <div className="contentmanagement-buttons is-apart">
        <GenericButton
          type="secondary"
          text={t('contentmanagement.detail.button.back')}
          onClick={() => mayLeave() && router.go(LIST)}
        />
        <GenericButton
          icon={isSaving ? <span className="spinner" /> : 'save'}
          text={t('contentmanagement.detail.button.save')}
          onClick={save}
        />
      </div>
    </>
  );
}
