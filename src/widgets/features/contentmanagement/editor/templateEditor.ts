import {
  PRIVACY_TAGS,
  type ContentTemplate,
  type LanguageContent,
} from '../../../../protocol/contentManagement.ts';
import type { Conflict } from '../../../../shared/rules/conflicts.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createContentManagementActions, keptName } from '../contentManagement.ts';
import {
  beginEdit,
  currentTemplateHasUnsavedChanges,
  entryOf,
  hasOwnText,
  hasUnsavedChanges,
  joinEdit,
  privacyTogglesAreNotValid,
  removeTemplateTag,
  resumeEdit,
  withEntry,
  type TemplateEdit,
} from '../templateRules.ts';

/** The outcome of a save. A list names the fields that somebody else has changed, too. */
type Outcome = 'saved' | 'failed' | 'forbidden' | Conflict[];

/** 'question': the language has a text of its own, perhaps not saved yet, which would be gone. */
type ResetOutcome = 'reset' | 'failed' | 'question';

/** One visit to a template. What is changed in it outlives the screen. */
export function createTemplateEditor(
  { keptWork, router, service }: Pick<Widgets, 'keptWork' | 'router' | 'service'>,
  loaded: ContentTemplate,
  language: string,
) {
  const { getTemplate, updateContent, resetContent } = service(createContentManagementActions);
  const name = keptName(loaded._id);
  const kept = keptWork.find<TemplateEdit>(name);
  const isWhole = kept?.base?.data && kept.tags && kept.edited;
  const resumed = isWhole ? resumeEdit(kept as TemplateEdit, loaded) : undefined;
  if (kept && !resumed) keptWork.drop(name);
  const edit = state(resumed?.edit ?? beginEdit(loaded, language));
  /** The template as the server had it last. */
  let stored = loaded;
  const change = (changes: Partial<TemplateEdit>) => edit.set({ ...edit.get(), ...changes });
  /** Counts the texts that came from elsewhere: the text editors read theirs only once. */
  const version = state(0);
  let isLeft = false;
  const work = { name, title: loaded.title, isLeft: () => isLeft };

  function replace(next: TemplateEdit): void {
    edit.set(next);
    version.set(version.get() + 1);
  }

  edit.watch(() => {
    if (hasUnsavedChanges(edit.get())) keptWork.keep(name, edit.get());
    else keptWork.drop(name);
  });

  return {
    edit,
    version,
    /** Returns how to leave. A begun save goes on. */
    visit() {
      isLeft = false;
      return () => void (isLeft = true);
    },
    /** Whether to tell that an earlier visit has left something. Who comes back to it goes on without a question. */
    mustAsk: resumed !== undefined && router.isChosen(),
    isOvertaken: resumed?.isOvertaken ?? false,
    changeTags: (tags: string[]) => change({ tags }),
    changeEntry: (changes: Partial<LanguageContent>) =>
      change({ edited: { ...edit.get().edited, ...changes } }),
    openLanguage: (code: string) => change({ edited: entryOf(edit.get().base, code) }),
    /** Drops what is not saved. */
    startOver: () => replace(beginEdit(stored, edit.get().edited.language)),

    /** `theirs` are the conflicts of an earlier press in which the stored version stays. */
    async save(theirs?: Conflict[]): Promise<Outcome> {
      const sent = edit.get();
      const now = await getTemplate(loaded._id);
      if (!now) return 'failed';
      const { toStore, conflicts } = joinEdit(sent, now, theirs);
      if (conflicts.length > 0 && !theirs) return conflicts;
      if (privacyTogglesAreNotValid(toStore)) {
        change({ tags: removeTemplateTag(sent.tags, PRIVACY_TAGS.included) });
        return 'forbidden';
      }
      change({ sent: toStore });
      if (!(await updateContent(toStore, work))) return 'failed';
      stored = toStore;
      const { tags, edited } = edit.get();
      const entry = entryOf(toStore, sent.edited.language);
      const next = { base: toStore, tags: tags === sent.tags ? toStore.tags : tags, edited };
      // What was written during the save stays.
      if (edited === sent.edited && entry.content !== edited.content) replace({ ...next, edited: entry });
      else edit.set(edited === sent.edited ? { ...next, edited: entry } : next);
      return 'saved';
    },

    /** Gives the language its default text back. */
    async reset(isAgreed = false): Promise<ResetOutcome> {
      const { base, tags, edited } = edit.get();
      const now = await getTemplate(loaded._id);
      if (!now) return 'failed';
      const isWritten = hasOwnText(now, edited.language) || currentTemplateHasUnsavedChanges(base, edited);
      if (!isAgreed && isWritten) return 'question';
      const entry = entryOf(now, edited.language);
      const { toStore } = joinEdit({ base, tags, edited: entryOf(base, edited.language) }, now);
      const isStored = await resetContent(withEntry(toStore, { ...entry, content: null }), work);
      if (isStored) keptWork.drop(name);
      return isStored ? 'reset' : 'failed';
    },
  };
}
