// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "navigation": { "disableChildFrameNavigation": true } } }
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';

import type { SyncEvent } from '../../../../protocol/viewers.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { KitContext, plainKit } from '../../../../ui/kit.ts';
import { DialogHost } from '../../../frame/hosts/DialogHost.tsx';
import { testShell, type Situation } from '../../../testing.tsx';
import { reportMedia } from '../../call/testing.ts';
import plugin from '../plugin.ts';
import { createSplitFeature } from '../splitView/splitService.ts';
import { createPdfviewerService, createVideoSessionPlayerService } from './syncService.ts';

const PDF = 'pdfviewer:syncMessage';
const VIDEO = 'videosession:syncMessage';
const me = { id: 'me@example.com', name: 'Me' };
const other = { id: 'other@example.com', name: 'Other' };

beforeAll(async () => {
  HTMLMediaElement.prototype.load = () => {};
  await Promise.all([import('./PdfViewerDialog.tsx'), import('./VideoSessionPlayerDialog.tsx')]);
}, 60_000);
afterEach(cleanup);

async function inCall(situation: Situation = {}) {
  const user = { _id: 'me', email: me.id, name: me.name, role: 'expert' as const };
  const test = await testShell({
    plugins: [plugin],
    features: ['SPLITVIEW', 'conference'],
    user,
    ...situation,
  });
  const { shell, receive, sent } = test;
  vi.spyOn(shell.callControl, 'getCallID').mockReturnValue('call');
  const members = (...participants: object[]) =>
    act(() => receive('callControl:userJoined', { callID: 'call', participants }));
  await test.enterCall('call');
  shell.app.trigger('register');
  members(me, other);
  test.show(
    <KitContext value={{ ...plainKit, isVuzix: shell.platform.vuzix }}>
      <div className="rc-wrapper" data-testid="conference" />
      <DialogHost />
    </KitContext>,
  );
  const server = shell.storage.data.credentials.hostname;
  const hear = (event: SyncEvent, method: string, data?: object, callID = 'call', from = other) =>
    act(async () => receive(event, { method, callID, data, from }));
  return {
    ...test,
    server,
    members,
    hear,
    async invite(event: SyncEvent, url = `${server}/api/files/sharedFileInCall/call/1`) {
      await hear(event, 'INVITE', { url });
      await screen.findByRole('dialog');
    },
    told: (event: SyncEvent) => sent.filter(([name]) => name === event).map(([, message]) => message),
  };
}

const press = (name: string | RegExp) =>
  act(async () => fireEvent.click(screen.getByRole('button', { name })));

async function closeAnd(answer: 'yes' | 'no') {
  await press('general.button.close');
  await screen.findByText('dialog.sharedFile.confirm.close');
  await press(`general.button.${answer}`);
}

describe.each([
  { event: PDF, name: 'PDF', service: createPdfviewerService },
  { event: VIDEO, name: 'VIDEO', service: createVideoSessionPlayerService },
] as const)('$name', ({ event, name, service }) => {
  test('the sender invites with the shared address, and says goodbye on closing', async () => {
    const { shell, server, told } = await inCall();
    const ended = vi.fn<() => void>();
    shell.broadcasts.on(`${name}:DIALOG:REJECT`, ended);
    await act(async () => shell.service(service).sync({ _id: '1' }, 'call'));
    await screen.findByRole('button', { name: 'dialog.filemanager.tooltip.sync.disable' });
    await closeAnd('no');
    expect(ended).not.toHaveBeenCalled();
    await closeAnd('yes');
    const data = { device: 'web', viewing: expect.any(String) };
    const file = { url: `${server}/api/files/sharedFileInCall/call/1`, fileID: '1' };
    expect(told(event)).toEqual([
      { method: 'INVITE', callID: 'call', data: { ...data, ...file }, from: me },
      { method: 'BYE', callID: 'call', data, from: me },
    ]);
    expect(ended).toHaveBeenCalledOnce();
  });

  test('whoever joins later is invited, too', async () => {
    const { shell, members, told } = await inCall();
    await act(async () => shell.service(service).sync({ _id: '1' }, 'call'));
    await screen.findByRole('button', { name: 'dialog.filemanager.tooltip.sync.disable' });
    members(me, other, { id: 'third', name: 'Third' });
    const [first, again] = told(event).map((message) => fieldsOf(fieldsOf(message).data));
    expect(again).toMatchObject({ url: first!.url, viewing: first!.viewing });
  });

  test('whoever joins later is invited by the others once the sharer has left, and not before', async () => {
    const { invite, receive, told } = await inCall();
    await invite(event);
    const join = (id: string, ...participants: object[]) =>
      act(() => receive('callControl:userJoined', { callID: 'call', id, name: id, participants }));
    const third = { id: 'third', name: 'Third' };
    join('third', me, other, third);
    expect(told(event)).toEqual([]);
    join('fourth', me, third, { id: 'fourth', name: 'Fourth' });
    expect(told(event)).toMatchObject([
      { method: 'INVITE', data: { url: expect.stringContaining('/call/1') } },
    ]);
  });

  test('outside a call nobody is invited, and the switch stays off', async () => {
    const { shell, told } = await inCall();
    await act(async () => shell.service(service).sync({ _id: '1' }, ''));
    await screen.findByRole('dialog');
    await press('dialog.filemanager.tooltip.sync.enable');
    screen.getByRole('button', { name: 'dialog.filemanager.tooltip.sync.enable' });
    expect(told(event)).toEqual([]);
  });

  test('stray messages leave other dialogs alone, and a BYE closes only the viewer', async () => {
    const { shell, hear, invite, told } = await inCall();
    const showOther = () =>
      act(() => void shell.dialogs.show(() => 'Other', {}, { plain: true, multiple: true }).catch(() => {}));
    showOther();
    await hear(event, 'SYNC', { page: 1, state: 'play' });
    await hear(event, 'BYE');
    await hear(event, 'INVITE', { url: 'https://example.com/1' }, 'another call');
    screen.getByText('Other');

    await invite(event);
    await invite(event);
    expect(shell.dialogs.open.get()).toHaveLength(1);
    showOther();
    await hear(event, 'BYE');
    expect(screen.getByRole('dialog').textContent).toBe('Other');
    expect(told(event)).toMatchObject([{ method: 'BYE', callID: null }]);
  });

  test('what was opened or closed on a dead line reaches the others over the next', async () => {
    const { shell, told } = await inCall();
    const back = () => {
      const before = told(event).length;
      shell.app.trigger('register');
      return told(event).slice(before);
    };
    await act(async () => shell.service(service).sync({ _id: '1' }, 'call'));
    await screen.findByRole('button', { name: 'dialog.filemanager.tooltip.sync.disable' });
    const [invitation] = told(event);
    const { viewing } = fieldsOf(fieldsOf(invitation).data);
    expect(back()).toMatchObject([{ method: 'INVITE', data: { fileID: '1', viewing } }]);
    await closeAnd('yes');
    expect(back()).toMatchObject([{ method: 'BYE', callID: 'call', data: { viewing } }]);
  });

  test('a goodbye that comes late leaves the next file open, and an invitation to a closed one opens nothing', async () => {
    const { shell, server, hear, told } = await inCall();
    const hide = vi.fn();
    const said = vi.spyOn(shell.toast, 'show').mockReturnValue(hide);
    const url = `${server}/api/files/sharedFileInCall/call/1`;
    await hear(event, 'INVITE', { url, viewing: 'first' });
    await hear(event, 'BYE', { viewing: 'first' });
    expect(said).toHaveBeenCalledExactlyOnceWith({ text: 'dialog.sharedFile.closedForAll' });
    await hear(event, 'INVITE', { url, viewing: 'next' });
    expect(hide).toHaveBeenCalledOnce();
    await hear(event, 'BYE', { viewing: 'first' });
    expect(shell.dialogs.isOpen()).toBe(true);
    await hear(event, 'BYE', { viewing: 'next' });
    await hear(event, 'INVITE', { url, viewing: 'first', age: 20_000 });
    expect(shell.dialogs.isOpen()).toBe(false);
    expect(told(event).at(-1)).toMatchObject({ method: 'BYE', callID: 'call', data: { viewing: 'first' } });
  });

  test('a file takes the place of the open one for all: its goodbye goes first', async () => {
    const { shell, invite, told } = await inCall();
    await invite(event);
    await act(async () => shell.service(service).sync({ _id: '2' }, 'call'));
    await screen.findByRole('button', { name: 'dialog.filemanager.tooltip.sync.disable' });
    expect(told(event).filter((message) => fieldsOf(message).callID)).toMatchObject([
      { method: 'BYE', data: { viewing: expect.stringMatching(/call.1$/) } },
      { method: 'INVITE', data: { fileID: '2' } },
    ]);
  });

  test('it closes with the call', async () => {
    const { shell, invite, told } = await inCall();
    await invite(event);
    await act(async () => shell.broadcasts.send('callControl:callEnded', 'callEnded'));
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(told(event)).toMatchObject([{ method: 'BYE', callID: null }]);
  });

  test('an address that is not of the web is refused in words', async () => {
    const { invite } = await inCall();
    await invite(event, 'javascript:alert(1)');
    screen.getByText(/error\.unreadable/);
    expect(document.querySelector('[src]')).toBeNull();
  });
});

test.each<[string, string, number, typeof VIDEO | typeof PDF, string?]>([
  ['own document', 'ann', 100, VIDEO],
  ['own document', 'zoe', 100, PDF],
  ['own document', 'zoe', 60_000, VIDEO],
  ['document of Lou', 'ann', 100, VIDEO],
  ['document of Lou', 'zoe', 100, PDF],
  ['document of Lou', 'lou', 100, VIDEO],
  ['document of Lou', 'zoe', 100, VIDEO, 'in its place'],
])('of the %s and a video that %s opens %s ms later, all keep %s', async (opened, id, ms, kept, place) => {
  const { shell, server, hear, told } = await inCall();
  const file = { url: `${server}/api/files/sharedFileInCall/call/1` };
  if (opened === 'own document')
    await act(async () => shell.service(createPdfviewerService).sync({ _id: '1' }, 'call'));
  else await hear(PDF, 'INVITE', file, 'call', { id: 'lou', name: 'Lou' });
  await screen.findByRole('dialog');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + ms);
  await hear(VIDEO, 'INVITE', { ...file, instead: place && file.url }, 'call', { id, name: id });
  clock.mockRestore();
  await hear(VIDEO, 'BYE');
  const hasClosed = told(PDF).some((message) => fieldsOf(message).method === 'BYE');
  expect([hasClosed, shell.dialogs.isOpen()]).toEqual(kept === PDF ? [false, true] : [true, false]);
});

test.each([
  ['ann', 100, '2'],
  ['zoe', 100, '1'],
  ['ann', 60_000, '1'],
])('of the own document and one that %s opens %s ms later, all keep document %s', async (id, ms, kept) => {
  const { shell, server, hear, told } = await inCall();
  await act(async () => shell.service(createPdfviewerService).sync({ _id: '1' }, 'call'));
  await screen.findByRole('dialog');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + ms);
  const url = `${server}/api/files/sharedFileInCall/call/2`;
  await hear(PDF, 'INVITE', { url }, 'call', { id, name: id });
  clock.mockRestore();
  const { src } = (await screen.findByRole('dialog')).querySelector('iframe')!;
  expect(src.at(-1)).toBe(kept);
  expect(told(PDF)).not.toContainEqual(expect.objectContaining({ method: 'BYE', callID: 'call' }));
});

test.each([
  ['/api/files/get/1', '/api/files/get/1?service_token=secret#t=0.1', false],
  ['0/file', '0/file#t=0.1', true],
])('a guest’s token goes to the own server only, and nothing to another unasked: %s', async (...row) => {
  const [path, loaded, isAsked] = row;
  const { shell, server, invite } = await inCall({ user: {} });
  vi.spyOn(shell.auth, 'getServiceToken').mockReturnValue('secret');
  await invite(VIDEO, server + path);
  if (isAsked) {
    screen.getByText('dialog.otherServer.text');
    expect(document.querySelector('[src]')).toBeNull();
    await press('general.button.yes');
  }
  const video = document.querySelector('video')!;
  expect(video.src).toBe(server + loaded);
});

test('a document on its way shows that it loads; where its page could not be reached, it can be loaded again', async () => {
  const { invite } = await inCall();
  const shows = () => ['.spinner', 'iframe'].filter((part) => document.querySelector(part));
  await invite(PDF);
  expect(shows()).toEqual(['.spinner', 'iframe']);
  // The browser shows its own error page instead of the document.
  fireEvent.load(document.querySelector('iframe')!);
  expect(shows()).toEqual([]);
  await press('general.button.tryAgain');
  expect(shows()).toEqual(['.spinner', 'iframe']);
});

test('on glasses the keys begin at scrolling in a document that another member opens', async () => {
  const { invite } = await inCall({ platform: { vuzix: true } });
  await invite(PDF);
  expect(document.activeElement?.className).toBe('scrollDown');
});

test('a video that a bad line broke off can be loaded again, without closing it for everybody', async () => {
  const { invite, told } = await inCall();
  await invite(VIDEO);
  const video = document.querySelector('video')!;
  const load = vi.spyOn(video, 'load');
  fireEvent.error(video);
  screen.getByText('dialog.filemanager.videos.error.unreadable');
  await press('general.button.tryAgain');
  expect([video.hidden, load.mock.calls.length, told(VIDEO)]).toEqual([false, 1, []]);
});

test('a document of another server opens after a press, and its page is told so', async () => {
  const { server, invite } = await inCall();
  await invite(PDF, 'https://other.example/plan.pdf');
  expect(document.querySelector('iframe')).toBeNull();
  await press('general.button.yes');
  const { dataset, src } = document.querySelector('iframe')!;
  expect([{ ...dataset }, src.split('?file=')[1]]).toEqual([
    { server, elsewhere: 'https://other.example' },
    encodeURIComponent('https://other.example/plan.pdf'),
  ]);
});

test('an iPhone says that it cannot play WebM, and invites nobody', async () => {
  const { shell, told } = await inCall({ platform: { iOS: true } });
  const file = { _id: '1', contentType: 'video/webm' };
  await act(async () => shell.service(createVideoSessionPlayerService).sync(file));
  await screen.findByText('dialog.filemanager.videos.error.unsupported');
  expect(told(VIDEO)).toEqual([]);
});

test('a product’s picture is shared first, and then opens the whiteboard for everybody', async () => {
  const { shell, server, requests } = await inCall();
  const started = vi.spyOn(shell.callControl, 'startModule');
  await act(async () =>
    shell.broadcasts.send('products:share-file-in-conference', { fileID: '1', fileType: 'image' }),
  );
  expect(requests.at(-1)?.call).toBe('POST /api/files/sharedFileInCall/call/1');
  const data = `${server}/api/files/sharedFileInCall/call/1`;
  expect(started).toHaveBeenCalledWith('whiteboard', { data });
});

describe('the split view', () => {
  const SWITCH = /^directive.split-feature.label.switch/;
  const conference = () =>
    screen.getByTestId('conference').className.replace(/^rc-wrapper( split-support)? ?/, '');

  test('begins side by side, goes with the last other member, and leaves nothing behind', async () => {
    const { shell, invite, members } = await inCall();
    const { isOpen } = shell.service(createSplitFeature);
    await invite(PDF);
    expect([conference(), isOpen.get()]).toEqual(['split-support-conference-right', true]);
    expect(screen.getByRole('dialog').getAttribute('aria-modal')).toBe('false');
    members(me);
    expect([conference(), screen.queryByRole('button', { name: SWITCH })]).toEqual(['', null]);
    members(me, other);
    await closeAnd('yes');
    expect([conference(), isOpen.get()]).toEqual(['', false]);
  });

  test('Escape leads back to the call, and leaves the file to the others', async () => {
    const { invite, told } = await inCall();
    await invite(PDF);
    const before = told(PDF).length;
    fireEvent.keyDown(document.querySelector('.viewers-content')!, { key: 'Escape' });
    expect([conference(), told(PDF).length]).toEqual(['split-support-conference-right-open', before]);
    const back = screen.getAllByRole('button', { name: SWITCH })[0]!;
    expect(document.activeElement).toBe(back);
    fireEvent.click(back);
    expect(conference()).toBe('split-support-conference-right-closed');
  });

  test('whose role is restricted is back in the call by the button that closes the file for all others', async () => {
    const { shell, invite, told } = await inCall();
    await invite(PDF);
    act(() => reportMedia(shell, { isRestricted: true }));
    const before = told(PDF).length;
    await press('general.button.close');
    expect([conference(), told(PDF).length]).toEqual(['split-support-conference-right-open', before]);
  });

  test('who was left without a goodbye reads that they are alone, and can hang up there', async () => {
    const { shell, invite } = await inCall({ platform: { android: true } });
    await invite(PDF);
    act(() => reportMedia(shell, { isAlone: true }));
    expect(screen.getByRole('dialog').textContent).toContain('views.conference.text.alone');
    screen.getByRole('button', { name: 'dialog.contacts.outgoingCall.button.hangUp' });
    expect(conference()).toBe('');
  });

  test('so they do over a dialog of their own that fills the screen', async () => {
    const { shell } = await inCall();
    act(() => {
      reportMedia(shell, { isAlone: true });
      void shell.dialogs.show(() => 'Files', {}, { plain: true, fullscreen: true });
    });
    await screen.findByText('views.conference.text.alone');
    screen.getByRole('button', { name: 'dialog.contacts.outgoingCall.button.hangUp' });
  });

  test('above a dialog that others leave open it has the whole screen, and half of it once that has closed', async () => {
    const { shell, invite } = await inCall();
    const life = new AbortController();
    const options = {
      plain: true,
      fullscreen: true,
      multiple: true,
      kind: 'ownWork' as const,
      signal: life.signal,
    };
    act(() => void shell.dialogs.show(() => 'Model', {}, options).catch(() => {}));
    await invite(PDF);
    expect(conference()).toBe('split-support-conference-right-closed');
    expect(screen.getAllByRole('button', { name: SWITCH })).toHaveLength(1);
    act(() => life.abort());
    expect(conference()).toBe('split-support-conference-right');
  });

  test('a phone has one switch, and keeps its choice when somebody joins', async () => {
    const { invite, members } = await inCall({ platform: { android: true } });
    await invite(PDF);
    expect(conference()).toBe('split-support-conference-right-closed');
    await press(SWITCH);
    members(me, other, { id: 'third', name: 'Third' });
    expect(conference()).toBe('split-support-conference-right-open');
    expect(document.activeElement).toBe(screen.getByRole('button', { name: SWITCH }));
  });

  test('a video is silent while the call covers it, and then sounds as before', async () => {
    const { invite } = await inCall({ platform: { android: true } });
    await invite(VIDEO);
    const video = document.querySelector('video')!;
    for (const isMuted of [false, true]) {
      video.muted = isMuted;
      await press(SWITCH);
      expect(video.muted).toBe(true);
      await press(SWITCH);
      expect(video.muted).toBe(isMuted);
    }
  });

  test('on a phone another member’s new picture covers a tool, and one that comes back after a break does not', async () => {
    const { shell, invite } = await inCall({ platform: { android: true } });
    reportMedia(shell, { sender: me.id });
    await invite(PDF);
    reportMedia(shell, { sender: other.id });
    expect(conference()).toBe('split-support-conference-right-open');
    await press(SWITCH);
    for (const sender of ['', other.id]) reportMedia(shell, { sender });
    expect(conference()).toBe('split-support-conference-right-closed');
    reportMedia(shell, { picture: 'screen' });
    expect(conference()).toBe('split-support-conference-right-open');
  });

  test('on a phone a question that stood before the tool opened stays above it until it is answered', async () => {
    const { shell, hear, server } = await inCall({ platform: { android: true } });
    act(() => void shell.dialogs.asking.set('question'));
    await hear(PDF, 'INVITE', { url: `${server}/api/files/sharedFileInCall/call/1` });
    const tool = await screen.findByRole('dialog', { hidden: true });
    expect([conference(), tool.closest('[inert]') !== null]).toEqual(['', true]);
    expect(screen.queryByRole('button', { name: SWITCH, hidden: true })).toBeNull();
    act(() => void shell.dialogs.asking.set(undefined));
    expect([conference(), tool.closest('[inert]')]).toEqual(['split-support-conference-right-closed', null]);
  });

  test('a tool waits below a dialog that must be answered first', async () => {
    const { shell, hear, server } = await inCall();
    const life = new AbortController();
    const options = { plain: true, kind: 'mustAnswer' as const, signal: life.signal };
    act(() => void shell.dialogs.show(() => 'Who calls?', {}, options).catch(() => {}));
    await hear(PDF, 'INVITE', { url: `${server}/api/files/sharedFileInCall/call/1` });
    const tool = (await screen.findByText('dialog.pdfviewer.heading')).closest('dialog')!;
    const place = tool.parentElement!;
    expect([place.inert, conference()]).toEqual([true, '']);
    act(() => life.abort());
    expect([place.inert, conference(), document.activeElement]).toEqual([
      false,
      'split-support-conference-right',
      tool,
    ]);
  });

  test('a team without it gets a dialog like any other', async () => {
    const { invite } = await inCall({ features: ['conference'] });
    await invite(PDF);
    expect([conference(), screen.queryByRole('button', { name: SWITCH })]).toEqual(['', null]);
  });
});
