import type { HookComponent, HookParameter, HookParameters, HookRecord } from '../../../protocol/webhooks.ts';
import { isWebAddress } from '../../../shared/links/links.ts';
import { merge } from '../../../shared/rules/versions.ts';

export type ListName = keyof HookParameters;

/** An entry while the editor is open. */
export interface EditedParameter extends HookParameter {
  editing?: boolean;
  /** The server's own mark of a version. */
  __v?: unknown;
}

export interface EditedHook extends HookRecord {
  parameters: Record<ListName, EditedParameter[]>;
}

/** The lists of parameters in the order in which they are checked. */
export const LISTS: ListName[] = ['header', 'path', 'body'];

export const newHook: EditedHook = {
  _id: 0,
  hookComponent: null,
  hookType: null,
  description: '',
  active: true,
  url: '',
  method: 'POST',
  parameters: { header: [], path: [], body: [] },
};

const newParameter: EditedParameter = {
  isDynamic: false,
  source: '',
  key: '',
  value: '',
  dataType: 'String',
  example: 'example',
};

/** The lists with every entry as `how` makes it. */
function mapEntries<Entry>(
  { parameters }: EditedHook,
  how: (entry: EditedParameter, list: ListName, place: number) => Entry,
) {
  const entriesOf = (list: ListName) =>
    (parameters?.[list] ?? []).map((entry, place) => how(entry, list, place));
  return { header: entriesOf('header'), path: entriesOf('path'), body: entriesOf('body') };
}

/** A stored hook to work on, with all panels closed. */
export const draftOf = (hook: HookRecord): EditedHook => ({
  ...hook,
  parameters: mapEntries(hook, (entry) => ({ ...entry, editing: false })),
});

function withoutMarks(entry: EditedParameter): HookParameter {
  const { editing: _, __v: _version, ...own } = entry;
  return own;
}

/** The hook as it is sent: without what only the editor, or the server's storage, knows. */
export const cleaned = (hook: EditedHook): HookRecord => ({
  ...hook,
  parameters: mapEntries(hook, withoutMarks),
});

/** `mine` with what others have changed since `before`, list by list. What is open in the editor stays open. */
export function joinHooks(before: EditedHook, mine: EditedHook, theirs: EditedHook): EditedHook {
  const [old, own, others] = [cleaned(before), cleaned(mine), cleaned(theirs)];
  const joined = merge(old, own, others);
  const changed = [own, others].find(({ hookComponent }) => hookComponent !== old.hookComponent);
  const parameters = merge(old.parameters, own.parameters, others.parameters);
  return {
    ...joined,
    hookType: (changed ?? joined).hookType,
    parameters: mapEntries({ ...joined, parameters }, (entry, list, place) => ({
      ...entry,
      editing: mine.parameters[list][place]?.editing ?? false,
    })),
  };
}

/** Another component has other events. */
export const chooseComponent = (hook: EditedHook, component?: HookComponent): EditedHook => ({
  ...hook,
  hookComponent: component?.name ?? null,
  hookType: component?.hookTypes[0] ?? null,
});

/** One panel is open at a time; a press on the open one closes it. */
export const startEditing = (hook: EditedHook, list: ListName, place: number): EditedHook => ({
  ...hook,
  parameters: mapEntries(hook, (entry, ownList, ownPlace) => ({
    ...entry,
    editing: ownList === list && ownPlace === place && !entry.editing,
  })),
});

/** The new entry stands last, with its panel open. */
export function addParameter(hook: EditedHook, list: ListName): EditedHook {
  const entry = list === 'header' ? { ...newParameter, headerKey: '' } : newParameter;
  const { parameters } = hook;
  const longer = { ...hook, parameters: { ...parameters, [list]: [...parameters[list], entry] } };
  return startEditing(longer, list, parameters[list].length);
}

const withList = (hook: EditedHook, list: ListName, entries: EditedParameter[]): EditedHook => ({
  ...hook,
  parameters: { ...hook.parameters, [list]: entries },
});

export const changeParameter = (
  hook: EditedHook,
  list: ListName,
  place: number,
  changes: Partial<HookParameter>,
): EditedHook =>
  withList(
    hook,
    list,
    hook.parameters[list].map((entry, own) => (own === place ? { ...entry, ...changes } : entry)),
  );

export const deleteParameter = (hook: EditedHook, list: ListName, place: number): EditedHook =>
  withList(hook, list, hook.parameters[list].toSpliced(place, 1));

/** With a blank or a colon in the name of a header, the whole request never leaves. */
export const isHeaderName = (name: string) => /^[\w!#$%&'*+.^`|~-]+$/.test(name);

export function isParameterValid(entry: HookParameter, list: ListName): boolean {
  const { isDynamic, source, key, value, headerKey } = entry;
  if (list === 'header' && !isHeaderName(headerKey || key)) return false;
  if (isDynamic) return Boolean(key && source);
  if (list === 'header') return Boolean(value);
  return list === 'body' || Boolean(key && value);
}

/** The words for what keeps it from being saved, each once. */
export function problemsOf(hook: EditedHook): string[] {
  const isWrong = mapEntries(hook, (entry, list) => !isParameterValid(entry, list));
  return [
    ...(hook.description ? [] : ['description']),
    ...(isWebAddress(hook.url) ? [] : ['url']),
    ...(LISTS.some((list) => isWrong[list].includes(true)) ? ['parameters'] : []),
  ];
}
