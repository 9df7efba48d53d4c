import {
  PRIVACY_TAGS,
  type ContentTemplate,
  type LanguageContent,
} from '../../../../protocol/contentManagement.ts';
import type { Conflict } from '../../../../shared/rules/conflicts.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createContentManagementActions, keptName } from '../contentManagement.ts';
import {
  beginEdit,
  entryOf,
  hasUnsavedChanges,
  joinEdit,
  privacyTogglesAreNotValid,
  removeTemplateTag,
  withEntry,
  type TemplateEdit,
} from '../templateRules.ts';

/** Else the fields that somebody else has changed too. */
type Outcome = 'saved' | 'failed' | 'forbidden' | Conflict[];

/** One visit to a template. What is changed in it outlives the screen. */
export function createTemplateEditor(
  { keptWork, service }: Pick<Widgets, 'keptWork' | 'service'>,
  loaded: ContentTemplate,
  language: string,
) {
  const { getTemplate, updateContent, resetContent } = service(createContentManagementActions);
  const name = keptName(loaded._id);
  const kept = keptWork.find<TemplateEdit>(name);
  const isRestored = Boolean(kept?.base?.data && kept.tags && kept.edited);
  const edit = state(isRestored ? (kept as TemplateEdit) : beginEdit(loaded, language));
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
    /** A save that is under way goes on. */
    visit() {
      isLeft = false;
      return () => void (isLeft = true);
    },
    isRestored,
    isOvertaken: isRestored && !isSame(kept?.base, loaded),
    changeTags: (tags: string[]) => change({ tags }),
    changeEntry: (changes: Partial<LanguageContent>) =>
      change({ edited: { ...edit.get().edited, ...changes } }),
    openLanguage: (code: string) => change({ edited: entryOf(edit.get().base, code) }),
    /** Drops what was restored. */
    startOver: () => replace(beginEdit(loaded, edit.get().edited.language)),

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
      if (!(await updateContent(toStore, work))) return 'failed';

      const { tags, edited } = edit.get();
      const stored = entryOf(toStore, sent.edited.language);
      const next = { base: toStore, tags: tags === sent.tags ? toStore.tags : tags, edited };
      // What was written during the save stays.
      if (edited === sent.edited && stored.content !== edited.content) replace({ ...next, edited: stored });
      else edit.set(edited === sent.edited ? { ...next, edited: stored } : next);
      return 'saved';
    },

    /** Gives the language its default text back. False when the server has not stored that. */
    async reset(): Promise<boolean> {
      const { base, tags, edited } = edit.get();
      const now = await getTemplate(loaded._id);
      if (!now) return false;
      const entry = entryOf(now, edited.language);
      const { toStore } = joinEdit({ base, tags, edited: entryOf(base, edited.language) }, now);
      const isStored = await resetContent(withEntry(toStore, { ...entry, content: null }), work);
      if (isStored) keptWork.drop(name);
      return isStored;
    },
  };
}
