import { onTestFinished, vi } from 'vitest';

import type { CadModelDescriptor, CadStartParams } from '../../../../protocol/cadModels.ts';
import type { CadCamera } from '../../../../protocol/cadViewer.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { testShell, type Situation } from '../../../testing.tsx';
import { reportMedia } from '../../call/testing.ts';
import { hostTools } from '../../call/tools.ts';
import { at, modelOf, sightOf } from '../state/testing.ts';
import type { LoadedScene, OpenViewer } from '../state/viewer.ts';
import { createCadViewer } from './cadViewer.ts';

export const GEARBOX: CadModelDescriptor = {
  id: 'gear/box',
  quality: '0',
  thumbnail: 't',
  time: ' - 2 s',
  totalMeshes: 600,
};
export const PARTS = Array.from({ length: 12 }, (_, part) => part);
export const PLACEMENT = { fixedScale: 2, fixedBox: { min: at(-1), max: at(1) } };

export type Member = Awaited<ReturnType<ReturnType<typeof startCall>['enter']>>;

/** Lets the time pass, by default as much as a viewer waits for anything. */
export async function passes(time = 3000) {
  await vi.dynamicImportSettled();
  await vi.advanceTimersByTimeAsync(time);
}

type Receive = Awaited<ReturnType<typeof testShell>>['receive'];

const isViewer = (locals: unknown): locals is OpenViewer => 'issue' in fieldsOf(locals);

function fakeScene() {
  let camera: CadCamera = { cameraPos: at(0), targetPos: at(0) };
  return {
    ...modelOf(PARTS),
    placement: PLACEMENT,
    objectGotDeletableCapabilities: true,
    isBusy: vi.fn<LoadedScene['isBusy']>(() => false),
    size: () => ({ width: 800, height: 600 }),
    camera: () => camera,
    moveCamera: ({ cameraPos, targetPos }: CadCamera) => void (camera = { cameraPos, targetPos }),
    focus: vi.fn<LoadedScene['focus']>(),
    focusSelected() {},
    resetCamera() {},
    isOverCheckBox: () => false,
    photograph: () => document.createElement('canvas'),
    changeSettings: vi.fn<LoadedScene['changeSettings']>(),
  } satisfies LoadedScene;
}

/** Real shells with a scene that draws nothing, and a server that relays their call messages. */
export function startCall() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const lines = new Map<string, Receive>();
  const clients = new Map<string, Receive>();
  /** What the server keeps for those whose line is lost. */
  const missed = new Map<string, (() => void)[]>();

  function tell(receive: Receive, event: Parameters<Receive>[0], payload: object) {
    const wire = JSON.stringify(payload);
    setTimeout(() => receive(event, JSON.parse(wire)));
  }

  function tellOthers(id: string, event: Parameters<Receive>[0], payload: object) {
    for (const [other, receive] of lines) if (other !== id) tell(receive, event, payload);
    if (fieldsOf(fieldsOf(payload).body).messageID)
      for (const [other, news] of missed)
        if (other !== id) news.push(() => tell(clients.get(other)!, event, payload));
  }

  async function enter(id: string, situation: Situation = {}, callID = 'c1') {
    const user = { _id: `id of ${id}`, email: id, name: id.toUpperCase(), role: 'expert' } as const;
    const client = await testShell({ features: ['CAD_VIEWER'], page: 'conference', user, ...situation });
    const { shell, receive, said } = client;
    const { callControl, dialogs } = shell;
    onTestFinished(() => dialogs.cancelPersonal());
    shell.service(createCadViewer);
    const tools = hostTools(shell, new AbortController().signal);
    const toScreen = vi.spyOn(shell.rcMessenger, 'send');
    const sent: Record<string, unknown>[] = [];
    vi.spyOn(shell.socket, 'emit').mockImplementation((event, ...[payload]) => {
      if (event !== 'callControl:broadcastCallMessage' && event !== 'callControl:callMessage') return;
      const { module, method, body } = fieldsOf(payload);
      if (module === 'cadViewer') sent.push({ message: method, ...fieldsOf(body) });
      if (!lines.has(id)) return;
      tellOthers(id, 'callControl:callMessage', fieldsOf(payload));
      if (event === 'callControl:callMessage') tell(receive, event, fieldsOf(payload));
    });
    if (callID) {
      await client.enterCall(callID);
      reportMedia(shell, {});
      lines.set(id, receive);
      clients.set(id, receive);
      tellOthers(id, 'callControl:userJoined', { callID, id, participants: [] });
      await passes();
    }

    const scene = fakeScene();
    const findViewer = () =>
      dialogs.open
        .get()
        .map(({ content }) => fieldsOf(content.props).locals)
        .find(isViewer);
    const viewer = () => findViewer()!;
    const track = Object.assign(new EventTarget(), { stop() {} });
    const stream = Object.assign(new MediaStream(), {
      getTracks: () => [track],
      getVideoTracks: () => [track],
    });

    return {
      ...client,
      id,
      scene,
      sent,
      viewer,
      isOpen: () => findViewer() !== undefined,
      sight: () => ({ ...sightOf(viewer().state.get(), PARTS), camera: scene.camera() }),
      messages: () => sent.map(({ message }) => message),
      toasts: () => said.mock.calls.map(([{ text }]) => text.replace('dialog.cadViewer.toast.', '')),
      toScreen,
      ask: tools.joinCadViewer,
      say: (body: object) => callControl.sendBroadcastCallMessage('cadViewer', 'MESSAGE', body),
      async open(model = GEARBOX, startParams: CadStartParams = { name: [], aMsgs: [] }) {
        callControl.startModule('cadViewer', { model, startParams });
        await passes();
      },
      /** The viewer's code is there, and its model begins to load. */
      async appear() {
        viewer().started({ captureStream: () => stream });
        await passes();
      },
      async start(...how: [CadModelDescriptor?, CadStartParams?]) {
        await this.open(...how);
        await this.appear();
      },
      async load() {
        viewer().ready(scene);
        await passes();
      },
      async answer(isAgreed: boolean) {
        await passes();
        const { close, cancel } = fieldsOf(dialogs.open.get().at(-1)?.content.props);
        const press = isAgreed ? close : cancel;
        if (typeof press === 'function') press();
        await passes();
      },
      /** Ends the line without a word to anybody. */
      diesOut() {
        lines.delete(id);
        missed.set(id, []);
      },
      async losesLine() {
        this.diesOut();
        tellOthers(id, 'callControl:userDisconnect', { id });
        await passes();
      },
      async regainsLine() {
        receive('disconnect', 'ping timeout');
        lines.set(id, receive);
        for (const tellMissed of missed.get(id) ?? []) tellMissed();
        missed.delete(id);
        shell.app.trigger('register');
        tellOthers(id, 'callControl:userReconnected', { callID, id, participants: [] });
        await passes();
      },
    };
  }

  return { enter };
}

export async function joins(member: Member, owner: Member) {
  member.ask();
  await owner.answer(true);
  await member.appear();
  await member.load();
}
