// @vitest-environment happy-dom
import { act, cleanup, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { SelectList } from '../../../ui/inputs/SelectList.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { KitContext, plainKit } from '../../../ui/kit.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useDraft } from '../../components/records/useDraft.ts';
import type { DialogProps, Dialogs } from '../../core/overlays/dialogs.ts';
import { answerTo } from '../../core/overlays/question.ts';
import { answerBack } from '../../core/router/back.ts';
import type { Shell } from '../../core/shell.ts';
import { useShell } from '../../core/useShell.ts';
import { testShell } from '../../testing.tsx';
import OtherInstanceLoggedIn from '../status/OtherInstanceLoggedIn.tsx';
import { DialogHost } from './DialogHost.tsx';
import { ToastHost } from './ToastHost.tsx';

function Report({ close }: DialogProps) {
  const { draft, setDraft } = useDraft({ text: '' }, {});
  return (
    <DialogFrame title="Report" onClose={close}>
      <input
        aria-label="What happened?"
        value={draft.text}
        onChange={({ target }) => setDraft({ text: target.value })}
      />
    </DialogFrame>
  );
}
const options = ['Expert', 'Technician'].map((text) => ({ id: text, text }));
function Account({ close }: DialogProps) {
  const [page, setPage] = useState('data');
  const { draft, setDraft } = useDraft({ name: '', role: options[0]!, isActive: true }, {});
  const { name, role, isActive } = draft;
  return (
    <DialogFrame
      title="Account"
      onClose={close}
      actions={
        <Toggle label="Active" value={isActive} onChange={(isActive) => setDraft({ ...draft, isActive })} />
      }
    >
      {page === 'data' && (
        <input
          aria-label="Name"
          value={name}
          onChange={({ target }) => setDraft({ ...draft, name: target.value })}
        />
      )}
      <SelectList items={options} selectedItem={role} onSelect={(role) => setDraft({ ...draft, role })} />
      <SearchBar value="" onChange={() => {}} />
      <button onClick={() => setPage('devices')}>Devices</button>
    </DialogFrame>
  );
}
const Board = ({ close }: DialogProps) => (
  <DialogFrame title="Board" onClose={close}>
    {null}
  </DialogFrame>
);

async function start() {
  const { shell, show, enterCall } = await testShell({ features: ['conference'] });
  show(<DialogHost />);
  const open = (content: typeof Report) =>
    act(async () => void shell.dialogs.show(content, {}, { plain: true }).catch(() => {}));
  await open(Report);
  return {
    shell,
    show,
    enterCall,
    open,
    field: () => screen.queryByLabelText<HTMLInputElement>('What happened?'),
  };
}

const closeTop = () =>
  userEvent.click(screen.getAllByRole('button', { name: 'general.button.close' }).at(-1)!);

/** The browser asks a person who loads the page anew or closes it. */
const isAskedBeforeReload = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

const isShown = (field: HTMLElement | null) => field !== null && field.closest('[inert]') === null;

afterEach(cleanup);

it.each([
  ['plain', true],
  ['other', false],
])(
  'gives the focus back to the page when a dialog goes before the one above it: %s windows',
  async (_, plain) => {
    const { shell, show } = await testShell();
    show(
      <>
        <button>Page</button>
        <DialogHost />
      </>,
    );
    const page = screen.getByRole('button', { name: 'Page' });
    page.focus();
    const lives = [new AbortController(), new AbortController()];
    for (const { signal } of lives) {
      await act(
        async () => void shell.dialogs.show(Board, {}, { plain, multiple: true, signal }).catch(() => {}),
      );
      const close = await screen.findAllByRole('button', { name: 'general.button.close' });
      close.at(-1)!.focus();
    }
    for (const life of lives) await act(async () => life.abort());
    await waitFor(() => expect(document.activeElement).toBe(page));
  },
);

it.each([
  ['conference', true],
  ['DASHBOARD', false],
])('on the page %s dialogs and their lists are dark, whatever the theme: %s', async (page, isDark) => {
  const { show } = await testShell({ page });
  show(<DialogHost />);
  expect(document.body.matches('.dark-mode')).toBe(isDark);
});

it("sends nothing that was begun in a dialog with the next person's token, and tells them nothing of it", async () => {
  const { shell, receive, requests, said, show } = await testShell({ user: { role: 'expert' } });
  show(<DialogHost />);
  const use = vi.fn<(shell: Pick<Shell, 'http' | 'toast'>) => null>(() => null);
  const List = () => use(useShell());
  await act(async () => void shell.dialogs.show(List, {}, { plain: true }).catch(() => {}));
  const { http, toast } = use.mock.lastCall![0];
  const remove = () => http.call('DELETE /api/files/:id', { id: 'pump' });
  await remove();
  await act(async () => receive('connection:logout', {}));
  requests.length = 0;
  said.mockClear();
  await expect(remove()).rejects.toMatchObject({ status: 401 });
  toast.show({ text: 'general.label.error', type: 'error' });
  expect([requests, said.mock.calls]).toEqual([[], []]);
});

it("brings back what somebody was writing when another's board, or a call, took its place", async () => {
  const { shell, open, field } = await start();
  await userEvent.type(field()!, 'It leaks');
  await open(Board);
  expect(isShown(field())).toBe(false);
  await closeTop();
  await waitFor(() => expect(isShown(field())).toBe(true));
  expect(field()!.value).toBe('It leaks');

  act(() => shell.dialogs.cancelAll());
  act(() => shell.broadcasts.send('callControl:callEstablished', {} as never));
  await open(Board);
  await closeTop();
  expect(isShown(field())).toBe(false);
  act(() => shell.broadcasts.send('callControl:callEnded', 'callEnded'));
  await waitFor(() => expect(isShown(field())).toBe(true));
});

it('closes a form at once while it is empty, and asks when something was written', async () => {
  const { open, field } = await start();
  expect(isAskedBeforeReload()).toBe(false);
  await userEvent.keyboard('{Escape}');
  expect(field()).toBeNull();

  await open(Report);
  await userEvent.type(field()!, 'It leaks{Escape}');
  expect(isAskedBeforeReload()).toBe(true);
  await userEvent.click(await screen.findByRole('button', { name: 'general.button.back' }));
  expect(field()!.value).toBe('It leaks');
  await closeTop();
  await userEvent.click(
    await screen.findByRole('button', { name: 'dialog.filemanager.preview.ariaLabel.closeDialog' }),
  );
  await waitFor(() => expect(field()).toBeNull());
  expect(isAskedBeforeReload()).toBe(false);
});

it('takes its question back when the form was saved meanwhile', async () => {
  const { shell, field } = await start();
  await userEvent.type(field()!, 'It leaks{Escape}');
  await screen.findByRole('button', { name: 'general.button.back' });
  act(() => shell.dialogs.open.get()[0]!.cancel('saved'));
  await waitFor(() => expect(shell.dialogs.isOpen()).toBe(false));
});

it('asks nothing before the reload of a window that rests: no way leads back to the form in it', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const { show, field } = await start();
  await userEvent.type(field()!, 'It leaks');
  show(<OtherInstanceLoggedIn />);
  await userEvent.click(
    screen.getByRole('button', { name: 'views.otherInstanceLoggedIn.button.reloadApplication' }),
  );
  expect([reload.mock.calls.length, isAskedBeforeReload()]).toEqual([1, false]);
});

it.each<[what: string, isBegun: boolean, change: () => Promise<unknown>]>([
  ['a switch beside the answers', true, () => userEvent.click(screen.getByRole('switch'))],
  [
    'another choice in a list',
    true,
    async () => {
      await userEvent.click(screen.getByRole('combobox'));
      await userEvent.click(screen.getByRole('option', { name: 'Technician' }));
    },
  ],
  [
    'a word on a page of the form that is no longer shown',
    true,
    async () => {
      await userEvent.type(screen.getByLabelText('Name'), 'Kim');
      await userEvent.click(screen.getByRole('button', { name: 'Devices' }));
    },
  ],
  [
    'a switch that was turned back',
    false,
    async () => {
      await userEvent.click(screen.getByRole('switch'));
      await userEvent.click(screen.getByRole('switch'));
    },
  ],
  ['a search', false, () => userEvent.type(screen.getByRole('searchbox'), 'Kim')],
])('leaving a form after %s asks: %s', async (_what, isBegun, change) => {
  const { open } = await start();
  await closeTop();
  await open(Account);
  await change();
  await closeTop();
  const asks = () => screen.queryByRole('button', { name: 'general.button.back' }) !== null;
  const stays = () => screen.queryByText('Devices') !== null;
  await waitFor(() => expect([asks(), stays()]).toEqual([isBegun, isBegun]));
});

function Gone(): never {
  throw new Error('Failed to fetch dynamically imported module');
}

it('a dialog whose code comes late leaves the screen to what must be answered first', async () => {
  const { shell, show } = await testShell();
  show(<DialogHost />);
  let arrive = () => {};
  const code = new Promise<void>((resolve) => (arrive = resolve));
  const Late = lazyPart(async () => {
    await code;
    return { default: Board };
  });
  const life = new AbortController();
  await act(async () => void shell.dialogs.show(Late, {}, { plain: true }).catch(() => {}));
  const above = { plain: true, multiple: true, kind: 'mustAnswer' as const, signal: life.signal };
  await act(async () => void shell.dialogs.show(Report, {}, above).catch(() => {}));
  await act(async () => arrive());
  expect(screen.getAllByRole('heading').map(({ textContent }) => textContent)).toEqual(['Report']);
  await act(async () => life.abort());
  await screen.findByRole('heading', { name: 'Board' });
});

it('Back leaves a dialog whose code is still on its way', async () => {
  const { shell, show } = await testShell();
  show(<DialogHost />);
  const Late = lazyPart(() => new Promise<{ default: typeof Board }>(() => {}));
  await act(async () => void shell.dialogs.show(Late, {}, { plain: true }).catch(() => {}));
  const staysOnPage = await act(async () => answerBack(shell));
  expect([staysOnPage, shell.dialogs.isOpen()]).toEqual([true, false]);
});

it('offers a newer build where that has taken the code of a dialog away', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  document.head.innerHTML = '<script type="module" src="/assets/shell-old.js"></script>';
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    async () => new Response('<script type="module" src="/assets/shell-new.js"></script>'),
  );
  const { shell, show, said } = await testShell();
  show(<DialogHost />);
  shell.broadcasts.send('application:started');
  await vi.dynamicImportSettled();
  await act(async () => void shell.dialogs.show(Gone, {}, { plain: true }).catch(() => {}));
  const offer = await screen.findByRole('dialog', { name: 'feature.title.update_required' });
  await userEvent.click(screen.getByRole('button', { name: /wasSaved.cancel/ }));
  expect(offer.isConnected).toBe(false);
  expect(said).not.toHaveBeenCalled();
});

it('takes no answer from whoever closes a question that could not be read without a line', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { shell, show } = await testShell();
  show(
    <KitContext value={{ ...plainKit, isLineUp: state(false) }}>
      <DialogHost />
    </KitContext>,
  );
  const question = { show: () => shell.dialogs.show(Gone, {}) } as unknown as Dialogs;
  let answer: ReturnType<typeof answerTo> | undefined;
  act(() => void (answer = answerTo(question, { title: '', text: '', ok: '' })));
  await closeTop();
  expect(await answer).toBe(undefined);
});

it('a toast above an open dialog is heard by those who see neither', async () => {
  const { shell, show } = await testShell();
  show(
    <>
      <DialogHost />
      <ToastHost />
    </>,
  );
  await act(async () => void shell.dialogs.show(Report, {}).catch(() => {}));
  await screen.findByRole('dialog', { name: 'Report' }, { timeout: 30_000 });
  act(() => void shell.toast.show({ text: 'Not sent' }));
  expect((await screen.findByRole('status')).textContent).toBe('Not sent');
}, 60_000);
