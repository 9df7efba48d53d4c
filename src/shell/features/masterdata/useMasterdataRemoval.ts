import { useRemoval } from '../../components/records/useRemoval.ts';

/** Asks in words that are the same in every language, then deletes. */
export function useMasterdataRemoval(load: () => Promise<unknown>) {
  const remove = useRemoval(load);
  return (text: string, task: () => Promise<unknown>) =>
    remove({ title: 'Löschen', text, ok: 'Löschen', cancel: 'Abbrechen' }, task);
}
