import { useEffect, useRef, useState } from 'react';

import type { HookComponent, HookRecord } from '../../../protocol/webhooks.ts';
import { deleteSurely } from '../../../shared/requests/surely.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { failureText } from '../../components/records/faults.ts';
import { PendingRecords } from '../../components/records/PendingRecords.tsx';
import { SaveActions } from '../../components/records/SaveActions.tsx';
import { showFirstFault } from '../../components/records/showFirstFault.ts';
import { findIn, useDraft } from '../../components/records/useDraft.ts';
import { useRecords } from '../../components/records/useRecords.ts';
import { useSaveOnce } from '../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { ask, isAgreed } from '../../core/overlays/question.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { HookPreviews } from './HookPreviews.tsx';
import { createHookService } from './hookService.ts';
import { ParameterList } from './ParameterList.tsx';
import {
  chooseComponent,
  cleaned,
  draftOf,
  joinHooks,
  LISTS,
  newHook,
  problemsOf,
  type EditedHook,
} from './rules.ts';

import './webhooks.css';

const TEXT = 'dialog.eventapi.edit.text';

/** Edits a webhook, or makes a new one when none is given. */
export default function EditEventapi({ locals, close, cancel }: DialogProps<{ hook: HookRecord | null }>) {
  const { dialogs, logger, toast } = useShell();
  const hookService = useService(createHookService);
  const t = useTexts();
  const isNewHook = !locals.hook;
  const {
    draft,
    setDraft,
    others,
    storeAll,
    hold,
    isSaving: isBusy,
  } = useDraft(draftOf(locals.hook ?? newHook), {
    find: findIn(hookService.getHooks, locals.hook, draftOf),
    join: joinHooks,
    sentOf: cleaned,
  });
  const [storedComponent, setStoredComponent] = useState<HookComponent>();
  const [isDeleting, setDeleting] = useState(false);
  const { records: hookComponents, retry } = useRecords(hookService.getComponents);

  const components = Array.isArray(hookComponents) ? hookComponents : [];
  /** A new one begins with the first component, as soon as there is one. */
  const withComponent = (written: EditedHook) =>
    isNewHook && !written.hookComponent ? chooseComponent(written, components[0]) : written;
  const hook = withComponent(draft);
  const known = [...components, storedComponent].find((component) => component?.name === hook.hookComponent);
  const change = (changes: Partial<EditedHook>) => setDraft({ ...hook, ...changes });

  const storedName = locals.hook?.hookComponent;
  useEffect(() => {
    if (!storedName) return;
    const life = new AbortController();
    hookService
      .getComponent(storedName, life.signal)
      .then(setStoredComponent, (error) => life.signal.aborted || logger.error(error));
    return () => life.abort();
  }, [hookService, storedName, logger]);

  /** Ends the editor when the server has confirmed it; else everything stays as it was typed. */
  const attempt = async (request: () => Promise<unknown>, failure: string) => {
    try {
      if ((await request()) !== false) close();
    } catch (error) {
      logger.error(error);
      toast.show({ text: failureText(error, failure), type: 'error' });
    }
  };

  const signOf = ({ description, url }: HookRecord) => `${description} ${url}`;
  const saveOnce = useSaveOnce(isNewHook ? hookService.getHooks : undefined, signOf);

  const form = useRef<HTMLDivElement>(null);
  const [isChecked, setChecked] = useState(false);
  const problems = problemsOf(hook);
  const wordsOf = (problem: string) => t(`dialog.eventapi.edit.problems.${problem}`);
  /** What a field says once it was to be saved. */
  const markOf = (name: 'description' | 'url') => {
    const fault = isChecked && problems.includes(name) ? wordsOf(name) : others[name];
    return { error: fault !== undefined, helperText: fault };
  };

  const saveHook = async () => {
    if (isBusy) return;
    if (problems.length === 0) {
      const send = (latestDraft: EditedHook) => {
        const written = withComponent(latestDraft);
        return saveOnce(signOf(written), (_id) => hookService.saveHook(_id ? { ...written, _id } : written));
      };
      return hold(() => attempt(() => storeAll(send), 'general.label.errorWhileSaving'));
    }
    const alert = {
      title: t('admin.addTeam.error.errorInValidatingFields'),
      text: problems.map(wordsOf).join('\n'),
      ok: t('views.provide.alert.button.close'),
    };
    await ask(dialogs, alert, { multiple: true, clickOutsideToClose: true }).catch(() => {});
    showFirstFault(form, () => setChecked(true));
  };

  const deleteHook = async () => {
    const question = {
      title: t('dialog.eventapi.delete.text.deletehook'),
      text: t('dialog.eventapi.delete.text.information'),
      ok: t('general.button.delete'),
      okIcon: 'action:delete',
      cancel: t('general.button.cancel'),
      isDeletion: true,
    };
    if (isBusy || !(await isAgreed(dialogs, question))) return;
    setDeleting(true);
    await hold(() =>
      attempt(() => deleteSurely(() => hookService.deleteHook(hook)), 'general.label.errorDuringDeletion'),
    );
    setDeleting(false);
  };

  const asOptions = (values: readonly string[]) => values.map((value) => ({ value, text: value }));
  // What is stored stays in sight, even when the server knows it no more.
  const withOwn = (known: string[], own: string | null) =>
    asOptions([...new Set(own ? [...known, own] : known)]);
  const names = components.map(({ name }) => name);
  return (
    <DialogFrame
      title={t('feature.title.webhooks')}
      icon="action:sync_alt"
      onClose={cancel}
      actions={
        <>
          {!isNewHook && (
            <DialogButton
              disabled={isBusy && !isDeleting}
              aria-busy={isDeleting}
              isFinal
              onClick={() => void deleteHook()}
            >
              {t('general.button.delete')}
            </DialogButton>
          )}
          <SaveActions
            isSaving={isBusy}
            canSave={!isDeleting && (!isNewHook || Array.isArray(hookComponents))}
            onSave={saveHook}
            onCancel={cancel}
          />
        </>
      }
    >
      <div ref={form} className="webhook-form" aria-busy={isBusy}>
        <section>
          <h3>{t(`${TEXT}.eventsettings`)}</h3>
          {hookComponents === 'failed' && <PendingRecords records="failed" retry={retry} />}
          <div className="webhook-fields">
            <Choice
              label={`${t(`${TEXT}.component`)} *`}
              options={withOwn(names, hook.hookComponent)}
              value={hook.hookComponent ?? ''}
              onChange={(chosen) =>
                setDraft(
                  chooseComponent(
                    hook,
                    components.find(({ name }) => name === chosen),
                  ),
                )
              }
            />
            <Choice
              label={`${t(`${TEXT}.event`)} *`}
              options={known ? withOwn(known.hookTypes, hook.hookType) : []}
              value={hook.hookType ?? ''}
              onChange={(hookType) => change({ hookType })}
            />
          </div>
        </section>
        <section>
          <h3>{t(`${TEXT}.general`)}</h3>
          <Toggle label={t(`${TEXT}.active`)} value={hook.active} onChange={(active) => change({ active })} />
          <Choice
            label={`${t(`${TEXT}.requestmethod`)} *`}
            options={asOptions(['GET', 'POST'])}
            value={hook.method}
            onChange={(method) => change({ method: method as HookRecord['method'] })}
          />
          <StyledTextField
            label={t(`${TEXT}.hookdescription`)}
            required
            {...markOf('description')}
            value={hook.description}
            onChange={({ target }) => change({ description: target.value })}
          />
          <StyledTextField
            label={t(`${TEXT}.requesturl`)}
            type="url"
            required
            {...markOf('url')}
            value={hook.url}
            onChange={({ target }) => change({ url: target.value })}
          />
        </section>
        {LISTS.map(
          (list) =>
            (list !== 'body' || hook.method !== 'GET') && (
              <ParameterList key={list} hook={hook} list={list} onChange={setDraft} />
            ),
        )}
        <HookPreviews hook={hook} component={known} />
      </div>
    </DialogFrame>
  );
}
