import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import type { ContentTemplate } from '../../../../protocol/contentManagement.ts';
import type { Conflict } from '../../../../shared/rules/conflicts.ts';
import { GenericButton } from '../../../../ui/bars/GenericButton.tsx';
import { AgreeDisagreeDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { ConflictDialog } from '../../editing/ConflictDialog.tsx';
import { RestoredDialog } from '../../editing/RestoredDialog.tsx';
import { contentSlice, createContentManagementActions } from '../contentManagement.ts';
import { ErrorBox } from '../ErrorBox.tsx';
import {
  currentTemplateHasUnsavedChanges,
  hasCode,
  hasUnsavedChanges,
  wrapVariable,
} from '../templateRules.ts';
import { SwitchableEditor } from './SwitchableEditor.tsx';
import { createTemplateEditor } from './templateEditor.ts';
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
  const { requestContentById, selectLatest } = useService(createContentManagementActions);
  const t = useTexts();
  const { selectedContent, content, contentLoadingError } = useWidgetsState(contentSlice.of);
  const [selectedLanguage, setSelectedLanguage] = useState('en');

  useLayoutEffect(() => {
    if (selectedContent) void requestContentById(selectedContent);
    else if (router.isChosen() || !selectLatest()) router.go(LIST);
  }, [selectedContent, requestContentById, selectLatest, router]);

  return (
    <Themed>
      <main className="contentmanagement-detail">
        {content ? (
          <TemplateForm loaded={content} language={selectedLanguage} onLanguage={setSelectedLanguage} />
        ) : contentLoadingError && selectedContent ? (
          <ErrorBox
            error={contentLoadingError}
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

const drawText = (text: string, isHtml: boolean) => (text && isHtml ? <StoredHtml html={text} /> : text);

interface TemplateFormProps {
  loaded: ContentTemplate;
  language: string;
  onLanguage(code: string): void;
}

function TemplateForm({ loaded, language, onLanguage }: TemplateFormProps) {
  const widgets = useWidgets();
  const { router, widgetsStore } = widgets;
  const { requestContentById } = useService(createContentManagementActions);
  const t = useTexts();
  const tell = useMessage();
  const inserter = useRef<TextInserter>(null);
  const isResetting = useWidgetsState((state) => Boolean(contentSlice.of(state).resetInProgress));
  const [isSaving, setSaving] = useState(false);
  const [editor] = useState(() => createTemplateEditor(widgets, loaded, language));
  useEffect(() => editor.visit(), [editor]);
  const [isAsking, setAsking] = useState(editor.mustAsk);
  const [conflicts, setConflicts] = useState<Conflict[]>([]);
  const [question, setQuestion] = useState<{ kind: 'unsaved' | 'reset'; act(): void }>();
  const { base, tags, edited } = useValue(editor.edit);
  const version = useValue(editor.version);
  const isBusy = isSaving || isResetting;
  const isLineUp = useValue(widgets.line.isUp);

  function leave(isPending: boolean, act: () => void) {
    if (isPending) setQuestion({ kind: 'unsaved', act });
    else if (!isResetting) act();
  }

  const selectedLanguageChanged = (code: string) =>
    leave(currentTemplateHasUnsavedChanges(base, edited), () => {
      onLanguage(code);
      editor.openLanguage(code);
    });

  const goBack = () =>
    leave(hasUnsavedChanges(editor.edit.get()), () => {
      editor.startOver();
      router.go(LIST);
    });

  async function save(theirs?: Conflict[]) {
    if (isBusy) return;
    setConflicts([]);
    setSaving(true);
    const outcome = await editor.save(theirs);
    setSaving(false);
    if (Array.isArray(outcome)) setConflicts(outcome);
    else if (outcome === 'failed') tell('general.label.error', 'error');
    else if (outcome === 'saved') tell('contentmanagement.notification.saved', 'success');
    else tell('contentmanagement.detail.forbidden-html-tags', 'error', { isLong: true });
  }

  async function resetContent(isAgreed = false) {
    if (isBusy) return;
    const outcome = await editor.reset(isAgreed);
    if (outcome === 'question') return setQuestion({ kind: 'reset', act: () => void resetContent(true) });
    if (outcome === 'failed') return tell('general.label.error', 'error');
    onLanguage(edited.language);
    const isStillOpen = contentSlice.of(widgetsStore.getState()).content === loaded;
    if (isStillOpen) void requestContentById(loaded._id);
    tell('contentmanagement.notification.reset', 'success');
  }

  return (
    <>
      <h1>{base.title}</h1>
      <TemplateGeneralOptions
        template={base}
        tags={tags}
        edited={edited}
        onTags={editor.changeTags}
        onLanguage={selectedLanguageChanged}
        onTitle={(title) => editor.changeEntry({ title })}
      />
      <SwitchableEditor
        key={version}
        ref={inserter}
        template={base}
        edited={edited}
        onChange={(content) => editor.changeEntry({ content })}
        onReset={() => void resetContent()}
      />
      {base.variables.length > 0 && (
        <VariableList
          names={base.variables}
          insertVariable={(name) => inserter.current?.insertData(wrapVariable(base, name))}
        />
      )}
      <div className="contentmanagement-buttons is-apart">
        <GenericButton
          type="secondary"
          text={t('contentmanagement.detail.button.back')}
          disabled={isSaving && isLineUp}
          onClick={goBack}
        />
        <GenericButton
          icon={isSaving ? <span className="spinner" /> : 'save'}
          text={t('contentmanagement.detail.button.save')}
          onClick={() => save()}
        />
      </div>
      <RestoredDialog
        open={isAsking}
        isOvertaken={editor.isOvertaken}
        onKeep={() => setAsking(false)}
        onDiscard={() => {
          setAsking(false);
          editor.startOver();
        }}
      />
      {question && (
        <AgreeDisagreeDialog
          open
          isFinal
          {...{
            unsaved: {
              title: t('products.productEditor.popup.cancel.title'),
              content: t('products.productEditor.popup.cancel.content'),
              agreeText: t('products.productEditor.popup.cancel.cancel'),
              disagreeText: t('products.productEditor.popup.cancel.continue'),
            },
            reset: {
              title: t('contentmanagement.detail.button.reset'),
              content: t('contentmanagement.detail.reset.question'),
              agreeText: t('contentmanagement.detail.button.reset'),
              disagreeText: t('general.button.cancel'),
            },
          }[question.kind]}
          onAgree={() => {
            setQuestion(undefined);
            question.act();
          }}
          onDisagree={() => setQuestion(undefined)}
        />
      )}
      {conflicts.length > 0 && (
        <ConflictDialog
          conflicts={conflicts}
          nameOf={({ path }) =>
            t(
              path[0] === 'title'
                ? 'contentmanagement.detail.language-specific-title'
                : `general.language.${edited.language}`,
            )
          }
          draw={(value, { path }) => drawText(String(value), path[0] === 'content' && !hasCode(base))}
          onChoose={(theirs) => save(theirs)}
          onClose={() => setConflicts([])}
        />
      )}
    </>
  );
}
