import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** What to tell about the machine that a caller sent along; nothing where none came. */
export function machineWords(payload: unknown): { title: string; fields: string } | undefined {
  const { name, type, readableFields } = fieldsOf(payload);
  if (!textOf(name)) return undefined;
  const kind = textOf(fieldsOf(type).name);
  return {
    title: kind ? `${textOf(name)} (${kind})` : textOf(name),
    fields: textOf(readableFields).trim().replaceAll('  ', ' · '),
  };
}
