import { useCallback } from 'react';

import type { ContactRecord } from '../../../protocol/contacts.ts';
import { useShell } from '../../core/useShell.ts';
import { recordsIn, useRecords, type Records } from './useRecords.ts';

/** The user's contacts, in the server's order. */
export function useContacts(): Records<ContactRecord> {
  const { http } = useShell();
  const fetchAll = useCallback(
    async (signal: AbortSignal) =>
      recordsIn(await http.call('GET /api/users/me/contacts', { signal })).filter(({ _id }) => _id),
    [http],
  );
  return useRecords(fetchAll);
}
