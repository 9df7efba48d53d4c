// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { KitContext, plainKit } from '../ui/kit.ts';
import { settle } from './core/fakes.ts';
import CadManager from './features/cad/library/CadManager.tsx';
import CallHistoryDialog from './features/callHistory/CallHistoryDialog.tsx';
import { ContactList } from './features/contacts/ContactList.tsx';
import FileManager from './features/files/manager/FileManager.tsx';
import { testShell } from './testing.tsx';

afterEach(cleanup);

const ends = { locals: {}, close() {}, cancel() {} };
const kim = { _id: 'kim', name: 'Kim', email: 'kim@example.com', role: 'expert', onlineStatus: {} };

it.each([
  ['contacts', <ContactList key="" name="CONTACTS" />],
  ['documents', <FileManager key="" {...ends} locals={{ openView: 'documents' }} />],
  ['3D models', <CadManager key="" {...ends} />],
  ['calls', <CallHistoryDialog key="" {...ends} />],
])('a search for %s is still there for whoever comes back', async (_, list) => {
  vi.stubGlobal('innerWidth', 1280);
  const { shell, show } = await testShell({
    user: { _id: 'me', email: 'me@example.com', role: 'expert' },
    features: ['CONTACTS', 'FILE_MANAGER', 'CAD_MANAGER', 'CALL_HISTORY'],
    answers: {
      'GET /api/users/me/contacts/metadata': { count: 1 },
      'GET /api/users/me/contacts?groupBy=alphabetical': { K: [kim] },
    },
  });
  const open = async () => {
    const { unmount } = show(
      <KitContext value={{ ...plainKit, bookmarks: shell.bookmarks }}>{list}</KitContext>,
    );
    await act(settle);
    return { unmount, field: await screen.findByRole<HTMLInputElement>('searchbox') };
  };
  const { unmount, field } = await open();
  fireEvent.change(field, { target: { value: 'Kim' } });
  await act(settle);
  unmount();
  expect((await open()).field.value).toBe('Kim');
});
