import { useRef, useState, type ChangeEvent } from 'react';

import { useShell } from '../../core/useShell.ts';
import { failureText, refusalsOf, type Faults } from './faults.ts';
import { showFirstFault } from './showFirstFault.ts';
import { useDraft, type Origin } from './useDraft.ts';

interface FormOptions<Draft> extends Origin<Draft> {
  /** What is wrong with it, as texts by field. Nothing is sent while it finds something. */
  check?(draft: Draft): Faults;
  /** What else follows from a change. */
  apply?(draft: Draft, changes: Partial<Draft>): Draft;
  /** The text for the server's word about a field, such as "TEAM_NAME_IN_USE". */
  textOf?(message: string, field: string): string | undefined;
  /** Used in place of `textOf`, for an editor that reads more in a refusal than its fields. */
  judge?(error: unknown): Faults;
}

const faultsWhere = (faults: Faults, isWanted: (name: string) => boolean): Faults =>
  Object.fromEntries(Object.entries(faults).filter(([name]) => isWanted(name)));

/**
 * The fields of an editor. It works on a copy, so that a list never shows what wasn't saved; what is wrong stands under
 * its field, and what was typed stays until the server has confirmed it.
 */
export function useForm<Draft extends object>(record: Draft, options: FormOptions<Draft> = {}) {
  const {
    check = () => ({}),
    apply = (draft, changes) => ({ ...draft, ...changes }),
    textOf = () => undefined,
    judge = (error) =>
      Object.fromEntries(refusalsOf(error).map(({ path, message }) => [path, textOf(message, path) ?? ''])),
  } = options;
  const { logger, toast } = useShell();
  const { draft, setDraft, others, storeAll, hold, isSaving, isLocked } = useDraft(record, options);
  /** The fields that somebody has changed and left, or "all" once it was to be saved: others aren't wrong yet. */
  const [checked, setChecked] = useState<string[] | 'all'>([]);
  const [refused, setRefused] = useState<Faults>({});
  const form = useRef<HTMLFormElement>(null);
  const touched = useRef(new Set<string>());

  const found = check(draft);
  const shown = faultsWhere(found, (name) => checked === 'all' || checked.includes(name));
  const faults: Faults = { ...others, ...refused, ...shown };

  const change = (changes: Partial<Draft>) => {
    for (const name of Object.keys(changes)) touched.current.add(name);
    setDraft((before) => apply(before, changes));
    setRefused((before) => faultsWhere(before, (name) => !(name in changes)));
  };

  /** Marks fields, and leads to the first of them. */
  const mark = (found: Faults) => showFirstFault(form, () => setRefused(found));

  /** Nothing is wrong; else it's shown. */
  const isWhole = (found: Faults) => {
    if (Object.keys(found).length === 0) return true;
    showFirstFault(form, () => setChecked('all'));
    toast.show({ text: 'general.label.errorFillRequiredFields', type: 'error' });
    return false;
  };

  return {
    /** The properties for the element around the fields. */
    form,
    draft,
    faults,
    isSaving,
    isLocked,
    change,
    mark,
    /** What a `StyledTextField` needs of a text in the draft. */
    field(name: keyof Draft & string) {
      return {
        name,
        value: draft[name] ?? '',
        onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
          change({ [name]: target.value } as Partial<Draft>),
        onBlur: () => {
          if (touched.current.has(name) && checked !== 'all') setChecked([...checked, name]);
        },
        error: name in faults,
        helperText: faults[name],
      };
    },
    /** Sends it by `send`, and says how it went. True when the server has confirmed it. */
    async save(send: (draft: Draft) => Promise<unknown>): Promise<boolean> {
      if (isSaving || !isWhole(found)) return false;
      setRefused({});
      const isSaved = await hold(async () => {
        try {
          // A colleague may have made a field required, or narrowed what it takes.
          if (!(await storeAll(send, (written) => isWhole(check(written))))) {
            showFirstFault(form, () => {});
            return false;
          }
          toast.show({ text: 'general.label.saved', type: 'success' });
          return true;
        } catch (error) {
          logger.error(error);
          toast.show({ text: failureText(error, 'general.label.errorWhileSaving'), type: 'error' });
          mark(judge(error));
          return false;
        }
      });
      return isSaved === true;
    },
  };
}

/** The form, as it is handed to the parts into which an editor's fields are divided. */
export type Form<Draft extends object> = ReturnType<typeof useForm<Draft>>;
