// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import { createRcWrapperService } from '../../components/embedding/rcWrapperService.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import texts from '../../texts/en.json';
import { createLateNotifications } from '../notifications/lateNotifications.ts';
import serviceMessage from '../serviceMessage/plugin.ts';
import ringing from './plugin.ts';

const kim = { id: 'kim@example.com', name: 'Kim' };

async function setUp() {
  const frame = await testShell({
    plugins: [ringing, serviceMessage],
    user: { email: 'me@example.com', name: 'Me', role: 'technician' },
    tables: { en: texts },
  });
  const playing = new Set<string>();
  vi.spyOn(frame.shell.sound, 'play').mockImplementation((name) => playing.add(name));
  vi.spyOn(frame.shell.sound, 'stop').mockImplementation((name) => playing.delete(name));
  frame.show(<DialogHost />);
  const receive: typeof frame.receive = (...event) => act(() => frame.receive(...event));
  return { ...frame, receive, playing };
}

afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a call rings with sound, title and desktop notice, and all go with its caller', async () => {
  const notices = new Set<object>();
  vi.stubGlobal(
    'Notification',
    class extends EventTarget {
      static permission = 'granted';
      // Some browsers answer so without a press, whatever was permitted.
      static requestPermission = async () => 'denied';
      isShown = notices.add(this);
      close = () => notices.delete(this);
    },
  );
  const { receive, playing, said } = await setUp();
  const title = document.title;
  const payload = { name: '<b>Press</b>', type: { name: 'P4' }, readableFields: 'Year: 2020' };
  receive('callControl:CALLINVITE', { from: kim, origin: { id: 'lee', name: 'Lee' }, payload });
  await screen.findByRole('dialog', { name: /Kim.*Lee/ }, { timeout: 20_000 });
  expect([document.title, [...playing], notices.size]).toEqual(['Kim is calling', ['ringtone'], 1]);
  // Somebody who types on must not answer.
  expect(document.activeElement?.getAttribute('role') ?? document.activeElement?.tagName).toMatch(/dialog/i);
  fireEvent.click(screen.getByRole('button', { name: 'About this call' }));
  expect(screen.getByText('<b>Press</b> (P4)').textContent).toContain('Year: 2020');

  receive('callControl:CALLCANCEL', { from: kim });
  expect([document.title, [...playing], notices.size]).toEqual([title, [], 0]);
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(said).toHaveBeenCalledWith({ text: 'Kim cancelled the call.' });
});

test.each(['before the call', 'while it rings'])('news %s leave the caller in the title', async (moment) => {
  const { shell, receive } = await setUp();
  await shell.service(createLateNotifications).wake();
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const tellNews = () =>
    receive('notification:new', { _id: '1', category: 'missed_call', date: '2024-03-05', metadata: {} });
  if (moment === 'before the call') {
    tellNews();
    expect(document.title).toBe('New notification');
  }
  receive('callControl:CALLINVITE', { from: kim });
  await screen.findByRole('dialog', { name: 'Kim' }, { timeout: 20_000 });
  if (moment === 'while it rings') tellNews();
  expect(document.title).toBe('Kim is calling');
  act(() => void vi.advanceTimersByTime(5000));
  expect(document.title).toBe('Kim is calling');
});

test('a caller without a name is one in the reader’s language, in the title too', async () => {
  const { receive } = await setUp();
  receive('callControl:CALLINVITE', { from: { ...kim, name: '' } });
  await screen.findByRole('dialog', { name: 'Unregistered user' }, { timeout: 20_000 });
  expect(document.title).toBe('Unregistered user is calling');
});

test('a screen that a lost line kept from loading is not the one of the call that rings on', async () => {
  Element.prototype.moveBefore = Element.prototype.insertBefore;
  onTestFinished(() => void Reflect.deleteProperty(Element.prototype, 'moveBefore'));
  const { shell, receive } = await setUp();
  // This stands in for a real frame, which this DOM would try to load.
  const frame = document.createElement('div') as unknown as HTMLIFrameElement;
  vi.spyOn(shell.service(createRcWrapperService), 'getIFrameElement').mockReturnValue(frame);
  shell.app.trigger('register');
  receive('callControl:CALLINVITE', { from: kim });
  await screen.findByRole('dialog', { name: 'Kim' }, { timeout: 20_000 });
  expect(frame.isConnected).toBe(true);
  act(() => shell.app.trigger('disconnect'));
  screen.getByRole('dialog', { name: 'Kim' });
  expect(frame.isConnected).toBe(false);
});

test('a phone that calls keeps its screen on until the other side has answered', async () => {
  const { shell, receive } = await setUp();
  const asked: string[] = [];
  vi.spyOn(shell.app, 'keepAlive').mockImplementation(() => void asked.push('on'));
  vi.spyOn(shell.app, 'allowSleep').mockImplementation(() => void asked.push('off'));
  receive('connect');
  act(() => shell.callControl.openDialogAndCallUser(kim));
  await screen.findByText('Calling …', {}, { timeout: 20_000 });
  expect(asked).toEqual(['on']);
  receive('callControl:DECLINECALL', { from: kim });
  await screen.findByText('Your call was declined.');
  expect(asked).toEqual(['on', 'off']);
});

test('the dialog of a call that nobody answers closes by itself', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const { shell, receive, playing } = await setUp();
  receive('connect');
  act(() => shell.callControl.openDialogAndCallUser(kim));
  await screen.findByText('Calling …', {}, { timeout: 20_000 });
  await act(async () => void vi.advanceTimersByTime(15_000));
  expect([screen.queryByRole('dialog'), [...playing]]).toEqual([null, []]);
});

test('a call and a service message leave each other alone, and a question that must be answered', async () => {
  const { shell, receive, playing } = await setUp();
  void shell.dialogs.show(() => 'Which camera?', {}, { plain: true, kind: 'mustAnswer' });
  receive('callControl:CALLINVITE', { from: kim });
  await screen.findByText('Kim', {}, { timeout: 20_000 });
  receive('connection:serviceMessage', { message: '  ' });
  receive('connection:serviceMessage', { message: 'Down at noon' });
  await screen.findByText('Down at noon', {}, { timeout: 20_000 });
  act(() => shell.dialogs.cancelAll());
  expect(shell.dialogs.open.get()).toHaveLength(3);
  expect([...playing]).toEqual(['ringtone']);
});

test('a push message that was answered before the start is answered once the server knows the client', async () => {
  const { shell, sent, receive } = await setUp();
  receive('connect');
  shell.app.trigger('disconnect');
  const answers = () => sent.filter(([event]) => event === 'callControl:PUSHCALLDECLINE');
  shell.page.callTrigger = { ...kim, accepted: false, ready: true };
  document.dispatchEvent(new Event('callControl:callTrigger'));
  expect(answers()).toEqual([]);
  shell.app.trigger('register');
  shell.app.trigger('register');
  expect(answers()).toHaveLength(1);
});
