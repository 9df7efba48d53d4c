import { UNREGISTERED_NAME, type Party } from '../../../protocol/connection.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

/** Reads a party. Not every server names everybody; undefined stands for nobody at all. */
export function partyOf(value: unknown): Party | undefined {
  const party = fieldsOf(value);
  const { id, name } = party;
  if (typeof id !== 'string') return undefined;
  return { ...party, id, name: typeof name === 'string' && name.trim() ? name : UNREGISTERED_NAME };
}

/** The word for somebody without a name is English on the wire. */
export const shownName = (t: (key: string) => string, name: string): string =>
  name === UNREGISTERED_NAME ? t('views.participants.name.unregisteredUser') : name;
