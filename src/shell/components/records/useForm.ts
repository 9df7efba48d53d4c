import { useRef, useState, type ChangeEvent } from 'react';

import { useShell } from '../../core/useShell.ts';
import { refusalsOf, type Faults } from './faults.ts';

interface FormOptions<Draft> {
  /** What is wrong with it, as texts by field; asked before it is sent, and nothing is sent while it finds something. */
  check?(draft: Draft): Faults;
  /** The text for the server's word about a field, such as "TEAM_NAME_IN_USE". */
  textOf?(message: string, field: string): string | undefined;
}

/**
 * The fields of an editor. It works on a copy, so that a list never shows what wasn't saved; what is wrong stands under
 * its field, and what was typed stays until the server has confirmed it.
 */
export function useForm<Draft extends object>(record: Draft, options: FormOptions<Draft> = {}) {
  const { check = () => ({}), textOf = () => undefined } = options;
  const { logger, toast } = useShell();
  const [draft, setDraft] = useState(() => structuredClone(record));
  const [faults, setFaults] = useState<Faults>({});
  const [isSaving, setSaving] = useState(false);
  const form = useRef<HTMLFormElement>(null);

  const change = (changes: Partial<Draft>) => {
    setDraft((before) => ({ ...before, ...changes }));
    setFaults((before) =>
      Object.fromEntries(Object.entries(before).filter(([field]) => !Object.hasOwn(changes, field))),
    );
  };

  /** Marks fields, and leads to the first of them. */
  const mark = (found: Faults) => {
    setFaults(found);
    requestAnimationFrame(() => form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());
  };

  return {
    /** For the element around the fields. */
    form,
    draft,
    faults,
    isSaving,
    change,
    mark,
    /** What a `StyledTextField` needs of a text in the draft. */
    field(name: keyof Draft & string) {
      return {
        name,
        value: draft[name] ?? '',
        onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
          change({ [name]: target.value } as Partial<Draft>),
        error: name in faults,
        helperText: faults[name],
      };
    },
    /** Sends it by `send`, and says how it went. True when the server has confirmed it. */
    async save(send: (draft: Draft) => Promise<unknown>): Promise<boolean> {
      if (isSaving) return false;
      const found = check(draft);
      if (Object.keys(found).length > 0) {
        mark(found);
        toast.show({ text: 'general.label.errorFillRequiredFields', type: 'error' });
        return false;
      }
      setSaving(true);
      try {
        await send(draft);
        toast.show({ text: 'general.label.saved', type: 'success' });
        return true;
      } catch (error) {
        logger.error(error);
        toast.show({ text: 'general.label.errorWhileSaving', type: 'error' });
        const refused = refusalsOf(error).map(({ path, message }) => [path, textOf(message, path) ?? '']);
        mark(Object.fromEntries(refused));
        return false;
      } finally {
        setSaving(false);
      }
    },
  };
}
