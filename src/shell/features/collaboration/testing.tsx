import { act } from '@testing-library/react';
import { vi } from 'vitest';

import type { CallMessageMethod } from '../../../protocol/calls.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell, type Situation } from '../../testing.tsx';
import { hostTools } from '../call/tools.ts';

const ME = 'me@example.com';
const OTHER = { id: 'other@example.com', name: 'Other' };

/** The sender of the call "c1", with the shell's dialogs on the screen. */
export async function senderInCall({
  isCameraOn = true,
  ...situation
}: Situation & { isCameraOn?: boolean }) {
  const test = await testShell({
    page: 'conference',
    user: { email: ME, name: 'Me', role: 'expert' },
    ...situation,
  });
  const { shell, sent, receive } = test;
  shell.app.trigger('register');
  await test.enterCall('c1');
  test.show(<DialogHost />);

  function switchCamera(isSending: boolean) {
    const flow = {
      isSending,
      device: 'live',
      isReceiving: true,
      isConnected: true,
      content: 'camera',
    } as const;
    const torch = { isAvailable: false, isOn: false };
    shell.sessionControl.follow({
      isJoined: true,
      isAlone: false,
      audio: flow,
      video: flow,
      sender: isSending ? ME : '',
      picture: 'camera',
      torch,
    });
  }
  switchCamera(isCameraOn);
  // This plays the part of the conference screen.
  vi.spyOn(shell.rcMessenger, 'send').mockImplementation((_, ...[content]) => {
    const { name } = fieldsOf(content);
    if (name === 'mute_session' || name === 'unmute_session') switchCamera(name === 'unmute_session');
  });
  hostTools(shell, new AbortController().signal);

  return {
    ...test,
    isCameraOn: () => !shell.callControl.isVideoMuted(),
    hear: (module: string, method: CallMessageMethod, body: unknown) =>
      act(() => receive('callControl:callMessage', { from: OTHER, callID: 'c1', module, method, body })),
    /** The bodies that went to the other members. */
    told: (module: string) =>
      sent.flatMap(([, payload]) => (fieldsOf(payload).module === module ? [fieldsOf(payload).body] : [])),
  };
}
