// @vitest-environment happy-dom
import { cleanup, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { doing, press, stored, testFiles } from '../../files/testing.tsx';
import CallMediaDialog from './CallMediaDialog.tsx';

afterEach(cleanup);

test('what was removed from the call leaves the list', async () => {
  const video = stored('press.webm', 'video/webm', { owner: 'other', callID: 'c' });
  const { answers, shell } = await testFiles({
    answers: {
      'GET /api/files/callphotos/c': [],
      'GET /api/files/callvideos/c': [video],
      'DELETE /api/files/referencedFile/press.webm': {},
    },
  });
  await doing(() => void shell.dialogs.show(CallMediaDialog, { call: { _id: 'c', callID: 'c' } }));
  await press('press.webm');
  answers['GET /api/files/callvideos/c'] = [];
  await press('Delete');
  await press('Remove from the call', 'menuitem');
  await press('Remove from the call');
  expect(await screen.findByText('No videos.')).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'press.webm' })).toBeNull();
});
