import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { Mesh, Vector3, type Camera, type Object3D, type Scene, type Vector3Like } from 'three';
import { expect, onTestFinished, vi } from 'vitest';

import type { CadModelDescriptor } from '../../../../protocol/cadModels.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { DialogHost } from '../../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../../testing.tsx';
import { openViewer, type ViewerOpening } from '../call/openViewer.ts';
import { archiveOf, type Block } from '../scene/testing.ts';
import CadViewerDialog from './CadViewerDialog.tsx';
import { renderers } from './standInRenderer.ts';

/** Off the file's origin, as many are. The pins are alike; the housing, between them, is larger. */
export const MACHINE: Block[] = [
  { name: 'Left pin', groups: ['Pins'], at: [-700, 100, 0], color: [0, 0, 0] },
  { name: 'Housing', size: [600, 600, 600], at: [100, 100, 0], color: [1, 1, 1] },
  { name: 'Right pin', groups: ['Pins'], at: [900, 100, 0], opacity: 0.3 },
];

export const passes = (time = 1000) => act(() => vi.advanceTimersByTimeAsync(time));

export const button = (tooltip: string) =>
  screen.queryByRole('button', { name: `dialog.cadViewer.tooltip.${tooltip}` });

interface Setting extends Partial<Omit<ViewerOpening, 'model'>> {
  model?: Partial<CadModelDescriptor>;
  /** The parts, or the status with which the server refuses them. */
  answer?: Block[] | number;
}

/** A viewer in a call on the real screen and scene, once it has loaded or failed. Only the renderer is a stand-in. */
export async function showViewer({ answer = MACHINE, model, ...opening }: Setting = {}) {
  const file = typeof answer === 'number' ? answer : archiveOf('gear_hq', answer);
  const client = await testShell({
    user: { _id: 'u', email: 'me' },
    platform: { android: opening.isMobile ?? false },
    answers: { 'GET /api/cadModels/getCadModel/m/hq': file },
  });
  const { shell } = client;
  const life = new AbortController();
  const { signal } = life;
  const sent: Record<string, unknown>[] = [];
  const pen = new Proxy({}, { get: (_, name) => (name === 'canvas' ? {} : () => ({ width: 500 })) });
  vi.useFakeTimers();
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never);
  const note = (body: unknown) => sent.push(JSON.parse(JSON.stringify(fieldsOf(body).aMsg)));
  vi.spyOn(shell.callControl, 'sendBroadcastCallMessage').mockImplementation(
    (_, __, body) => void note(body),
  );
  vi.spyOn(shell.callControl, 'sendLastingCallMessage').mockImplementation((_, __, body) => `${note(body)}`);

  const running = openViewer(shell, {
    model: { id: 'm', quality: '0', filename: 'gear', thumbnail: 't', ...model },
    startParams: { name: [], aMsgs: [] },
    isInvited: false,
    isInCall: true,
    isMobile: false,
    isUltraLow: false,
    noTreeAllowed: false,
    signal,
    onAlone() {},
    onCanvas() {},
    close() {},
    ...opening,
  });
  const { viewer } = running;
  const close = () => act(() => life.abort());
  onTestFinished(() => {
    life.abort();
    cleanup();
    vi.useRealTimers();
  });

  client.show(<DialogHost />);
  act(() => void shell.dialogs.show(CadViewerDialog, viewer, { plain: true, signal }).catch(() => {}));
  await vi.waitFor(
    async () => {
      await passes(200);
      expect(document.querySelector('#dddW-white[aria-busy="false"]')).not.toBeNull();
    },
    { interval: 1, timeout: 20_000 },
  );
  await passes();

  const renderer = renderers.at(-1)!;
  const drawn = (): [Scene, Camera] => renderer.render.mock.lastCall!;
  const meshOf = (place: number) => {
    const group = drawn()[0].children.find(({ type }) => type === 'Group');
    const mesh = group?.children[place];
    if (!(mesh instanceof Mesh)) throw new Error(`The scene has no part at place ${place}.`);
    return mesh;
  };
  const centreOf = (place: number) =>
    meshOf(place).localToWorld(meshOf(place).geometry.boundingSphere.center.clone());

  function onScreen(point: Vector3Like) {
    const { x, y } = new Vector3().copy(point).project(drawn()[1]);
    return { clientX: ((x + 1) * innerWidth) / 2, clientY: ((1 - y) * innerHeight) / 2 };
  }

  /** Presses at the first spot, moves over the others, and lets go at the last. */
  async function stroke(spots: ReturnType<typeof onScreen>[], how: PointerEventInit = {}, holdTime = 0) {
    const pointer = { pointerId: 1, pointerType: 'mouse', ...how };
    fireEvent.pointerDown(renderer.domElement, { ...pointer, ...spots[0] });
    for (const spot of spots.slice(1)) fireEvent.pointerMove(renderer.domElement, { ...pointer, ...spot });
    await passes(holdTime);
    fireEvent.pointerUp(renderer.domElement, { ...pointer, ...spots.at(-1) });
    await passes();
  }

  return {
    ...client,
    viewer,
    renderer,
    close,
    sent,
    sentOf: (name: string) => sent.filter(({ command }) => command === name),
    async hears(aMsg: { command: string } & Record<string, unknown>, id = 'other') {
      act(() => running.receive(aMsg.command, aMsg, { id, isOwner: true }));
      await passes();
    },
    async press(key: string, target: Element = document.body) {
      fireEvent.keyUp(target, { keyCode: key.charCodeAt(0) });
      await passes();
    },
    camera: () => drawn()[1],
    named: (name: string): Object3D[] => drawn()[0].getObjectsByProperty('name', name),
    meshOf,
    centreOf,
    onScreen,
    over: (place: number) => onScreen(centreOf(place)),
    stroke,
  };
}
