// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import en from '../../texts/en.json';
import { normalise } from './answer.ts';
import ImportUsers from './ImportUsers.tsx';

afterEach(cleanup);

const IMPORT = 'POST /api/users/import';

async function openDialog(answer?: unknown, locals = {}) {
  const { show, requests, shell } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    tables: { en },
    answers: { [IMPORT]: answer },
  });
  const { container, unmount } = show(<ImportUsers locals={locals} close={() => {}} cancel={() => {}} />);
  const choose = (...files: File[]) =>
    act(async () => {
      fireEvent.change(container.querySelector('input[type=file]')!, { target: { files } });
      await settle();
    });
  const press = (name: string) =>
    act(async () => {
      fireEvent.click(screen.getByRole('button', { name }));
      await settle();
    });
  return { choose, press, requests, shell, show, unmount };
}

const table = new File(['name,email'], 'users.csv', { type: 'text/csv' });
const rejected = (reason: object) => ({ status: 'rejected', reason });

test('the results name each user and team with its reasons, and can be narrowed to what failed', async () => {
  const { choose, press, requests } = await openDialog({
    users: [
      rejected({ errorCode: 'outer', error: { errorCode: 'USER_NOT_SAVED' } }),
      rejected({
        user: { name: '<b>Tom', email: 'tom' },
        error: { errors: { email: { message: 'emailInvalid' } } },
      }),
      { status: 'fulfilled', value: { user: { name: 'Ann', email: 'ann@example.com' } } },
    ],
    teams: [{ team: { name: 'Assembly' } }, { team: { name: 'Lost' }, error: 'as it came' }],
  });
  await choose(table);
  await press('Save');
  expect(Object.fromEntries(requests[0]!.body as FormData)).toEqual({
    registrationMail: 'true',
    includeQRCode: 'false',
    file: table,
  });
  const lines = () => screen.getAllByRole('listitem').map((item) => item.lastElementChild!.textContent);
  const failed = [
    `UNKOWN USER (UNKOWN E-MAIL)${en['dialog.userImport.error.USER_NOT_SAVED']}`,
    `<b>Tom (tom)${en['dialog.userImport.error.EMAILINVALID']}`,
  ];
  const added = 'Ann (ann@example.com) was added.';
  expect(lines()).toEqual([added, ...failed, 'Assembly has new members.', 'Lostas it came']);
  await press('Show only what failed');
  expect(lines()).toEqual([...failed, 'Lostas it came']);
});

const large = new File([new Uint8Array(10 * 1024 * 1024 + 1)], 'users.csv', { type: 'text/csv' });

test.each([
  ['too large', large, undefined, 'FILE_TOO_LARGE'],
  ['of another kind', new File(['a'], 'a.png', { type: 'image/png' }), undefined, 'INVALID_FILE_TYPE'],
  ['refused by the server', table, new RequestError(422, 'head_line_missing'), 'HEAD_LINE_MISSING'],
  ['lost on its way', table, new RequestError(0), 'NO_ANSWER'],
] as const)('a file that is %s leads to the reason', async (_, file, answer, word) => {
  const { choose, press, requests } = await openDialog(answer);
  await choose(file);
  if (answer) await press('Save');
  expect(screen.getByText(en[`dialog.userImport.error.${word}`])).toBeTruthy();
  expect(requests).toHaveLength(answer ? 1 : 0);
  // Another file needs a new import.
  expect(screen.queryByRole('button', { name: 'Save' })).toBeNull();
});

test('whoever closes it while it runs still reads how each fared, and the list follows', async () => {
  const { answer, arrive } = lateAnswer();
  const onEnd = vi.fn();
  const { choose, press, shell, show, unmount } = await openDialog(answer, { onEnd });
  await choose(table);
  await press('Save');
  unmount();
  await act(async () => {
    arrive({ users: [rejected({ user: { name: 'Tom', email: 'tom' } })] });
    await settle();
  });
  expect(onEnd).toHaveBeenCalledOnce();
  show(shell.dialogs.open.get()[0]!.content);
  expect(screen.getByText('Tom (tom)')).toBeTruthy();
});

test.each([null, 7, {}, { users: 'odd' }, '', '<html>Bad gateway</html>'])(
  'the odd answer %j has a text',
  (answer) => {
    expect(normalise(answer)).toBe('dialog.userImport.error.UNKNOWN_ANSWER');
  },
);
