// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import { createServiceMessage, UNSENT_MESSAGE } from './serviceMessage.ts';

afterEach(cleanup);

test.each([
  [{}, 'general.label.sent'],
  [500, 'admin.systemMessage.label.errorSendingMessage'],
  [new RequestError(0), 'general.label.error.unanswered'],
])('the preview sends its message, closes and says how it went (%j)', async (answer, text) => {
  const { shell, show, requests, said } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'POST /api/connection/serviceMessage': answer },
  });
  shell.keptWork.keep(UNSENT_MESSAGE, { serviceMessage: 'Down at noon' });
  show(<DialogHost />);
  const inputs = { localMessage: ' Down at noon ', localReadOnly: false, localVia: 'email' } as const;
  act(() => shell.service(createServiceMessage).open(inputs));
  const send = await screen.findByRole('button', { name: /viaEmail/ }, { timeout: 20_000 });
  await act(async () => fireEvent.click(send));
  expect(requests.map(({ body }) => body)).toEqual([
    { type: 'service', message: 'Down at noon', via: 'email' },
  ]);
  expect(said).toHaveBeenCalledWith(expect.objectContaining({ text }));
  expect(shell.dialogs.isOpen()).toBe(false);
  expect(await shell.keptWork.isEmpty()).toBe(text === 'general.label.sent');
});
