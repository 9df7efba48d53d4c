// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import type { CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { reportMedia } from '../../call/testing.ts';
import { captureStart } from '../state/capture.ts';
import { after, at, explode, hide, label, modelOf, select, stroke, TURN, UNDO } from '../state/testing.ts';
import { GEARBOX, joins, PARTS, passes, PLACEMENT, startCall, type Member } from './testing.ts';

vi.mock('./takePicture.ts', () => ({ takePicture: (_scene: unknown, kind: string) => kind }));

const SHARE = 'POST /api/cadModels/sharedModelInCall/c1/bob/gear%2Fbox';
const SAVE = 'POST /api/cadModels/saveScene';
const camera = { cameraPos: at(9), targetPos: at(1) };
const SCENE = {
  name: ['getSceneState'],
  aMsgs: [captureStart(after([hide(4), ...stroke(1)]), { model: modelOf(), camera, ownUserId: 'ann' })],
};

/** Ann shows the gearbox, and Bob watches. */
async function showing(startParams?: typeof SCENE) {
  const { enter } = startCall();
  const ann = await enter('ann');
  const bob = await enter('bob');
  await ann.start(GEARBOX, startParams);
  await ann.load();
  return { enter, ann, bob };
}

async function together(startParams?: typeof SCENE) {
  const call = await showing(startParams);
  await joins(call.bob, call.ann);
  return call;
}

async function does(member: Member, ...commands: CadViewerCommand[]) {
  for (const command of commands) {
    member.viewer().issue(command);
    await passes();
  }
}

const bridged = ({ toScreen }: Member) =>
  toScreen.mock.calls.map(([event, content]) => [event, fieldsOf(content).mode].join(' ').trim());
const posted = ({ requests }: Member, call: string) => requests.filter((request) => request.call === call);

test('the owner invites and becomes the picture; a member asks, is let in and leaves the picture', async () => {
  const { ann, bob } = await showing();
  expect(ann.sent).toMatchObject([
    { message: 'INVITE', model: GEARBOX, startParams: { name: [], aMsgs: [] } },
    { message: 'PEERCONNECTED', aMsg: { command: 'peerconnected', userId: 'ann' } },
    { message: 'READY', aMsg: { command: 'ready', userId: 'ann', width: 800, height: 600 } },
  ]);
  expect(bridged(ann)).toEqual([
    'mediastream:save-stream',
    'conference:unmute-stream',
    'conference:feature spectator',
    'conference:join-feature interactive',
  ]);
  expect([bob.isOpen(), bob.shell.callControl.getIsCadViewerOpen()]).toEqual([false, true]);

  await joins(bob, ann);
  expect(posted(ann, SHARE)).toHaveLength(1);
  expect(bob.viewer().share).toEqual({ callID: 'c1', member: 'bob' });
  expect(bridged(bob)).toEqual(['conference:join-feature interactive', 'conference:decouple-session']);
  expect(ann.viewer().peers.get()).toEqual([{ id: 'bob', rdy: true, width: 800, height: 600 }]);
});

test.each([
  ['declined', false, []],
  ['accepted, but the model cannot be shared', true, ['modelNotShared']],
])('a request that is %s is answered, and can be made again', async (_, isAgreed, toasts) => {
  const { ann, bob } = await showing();
  ann.answers[SHARE] = 500;
  bob.ask();
  bob.say({ message: 'ASKSENDERTOJOIN', id: 'bob', noId: false });
  await ann.answer(isAgreed);
  expect([ann.toasts(), bob.toasts().at(-1), bob.isOpen()]).toEqual([toasts, 'requestDeclined', false]);
  ann.answers[SHARE] = {};
  await joins(bob, ann);
  expect(ann.shell.dialogs.open.get()).toHaveLength(1);
});

test("a wish to join waits for the owner's model, and who may not join is told", async () => {
  const { enter } = startCall();
  const [ann, bob, cay] = [await enter('ann'), await enter('bob'), await enter('cay', { features: [] })];
  await ann.start();
  for (const member of [bob, bob, cay]) member.ask();
  expect(bob.messages()).toEqual([]);
  await ann.load();
  expect([bob.messages(), cay.messages()]).toEqual([['ASKSENDERTOJOIN'], []]);
  expect([bob.toasts().at(-1), cay.toasts().at(-1)]).toEqual(['requestToJoin', 'joinNotAllowed']);
});

test('a phone that comes late sees the same in its own quality, and ten undos take all back for everybody', async () => {
  const { enter, ann, bob } = await together();
  await does(ann, explode(3), select(11), TURN);
  ann.scene.moveCamera(camera);
  const before = ann.sight();
  await does(ann, hide(0), ...stroke(1), label(2), hide(3), ...stroke(4));
  await does(bob, label(5), hide(6), ...stroke(7, 'bob'), label(8), hide(9, 10));

  const cay = await enter('cay', { platform: { android: true } });
  await joins(cay, ann);
  expect(cay.viewer().getModel()).toMatchObject({ quality: '2', ...PLACEMENT });
  expect(ann.sight().strokes).toHaveLength(3);
  expect([bob.sight(), cay.sight()]).toEqual([ann.sight(), ann.sight()]);
  expect(
    bob
      .viewer()
      .peers.get()
      .map(({ id }) => id)
      .toSorted(),
  ).toEqual(['ann', 'cay']);

  const members = [ann, bob, cay];
  for (let count = 0; count < 10; count++) await does(members[count % 3]!, UNDO);
  expect(members.map(({ sight }) => sight())).toEqual([before, before, before]);
});

test('a box selection hides alike on both sides', async () => {
  const { ann, bob } = await together();
  ann.viewer().selectBox([3, 4]);
  await does(ann, { command: 'removeSceneElement' });
  expect(bob.sight()).toEqual({ ...ann.sight(), selected: [3, 4], hidden: [] });
});

test('commands wait for a gesture, keep their order and pass an odd one; a state waits for them', async () => {
  const { enter, ann, bob } = await together();
  ann.scene.isBusy.mockReturnValue(true);
  await does(bob, hide(1));
  bob.say({ message: 'ONSLIDEROPACITY', aMsg: { command: 'onSliderOpacity', value: null } });
  bob.say({ message: 'TREEHOVEROBJECTS' });
  await does(bob, UNDO, hide(2));
  const cay = await enter('cay');
  await joins(cay, ann);
  expect(ann.sight().hidden).toEqual([]);
  ann.scene.isBusy.mockReturnValue(false);
  await passes();
  expect([ann, bob, cay].map(({ sight }) => sight().hidden)).toEqual([[2], [2], [2]]);
});

test.each<[string, (ann: Member, bob: Member, cay: Member) => unknown]>([
  ['the owner and a member', (ann, bob) => [ann.viewer().issue(hide(1)), bob.viewer().issue(hide(2))]],
  ['two members', (_, bob, cay) => [bob.viewer().issue(hide(1)), cay.viewer().issue(hide(2))]],
  [
    'the owner and a member who types a label',
    async (ann, bob) => {
      bob.scene.isBusy.mockReturnValue(true);
      await does(ann, hide(1));
      bob.viewer().issue(label(2));
      bob.scene.isBusy.mockReturnValue(false);
    },
  ],
])('when %s act at once, an undo takes back the same for everybody', async (_, act) => {
  const { enter, ann, bob } = await together();
  const cay = await enter('cay');
  await joins(cay, ann);
  await act(ann, bob, cay);
  await passes();
  ann.sent.length = 0;
  await does(bob, UNDO);
  expect(ann.sight()).toMatchObject({ hidden: [1], labels: [] });
  expect([bob.sight(), cay.sight(), ann.sent]).toEqual([ann.sight(), ann.sight(), []]);
});

test('only the owner ends, admits, saves and gives the state, and nobody speaks for another', async () => {
  const { enter, ann, bob } = await together();
  const [eve, cay] = [await enter('eve'), await enter('cay')];
  const before = bob.sight();
  const commands = [
    { command: 'destroy' },
    { command: 'saveScene', name: 'Mine', hideObjects: false },
    { command: 'getSenderState', state: SCENE.aMsgs[0] },
    { ...SCENE.aMsgs[0], command: 'getSceneState' },
    { command: 'peerDisconnected', userId: 'ann' },
  ];
  for (const aMsg of commands) {
    eve.say({ message: aMsg.command.toUpperCase(), aMsg });
    eve.say({ message: 'DESELECTALL', aMsg });
  }
  for (const message of ['STOPPED', 'BYE', 'JOINPEER']) eve.say({ message, id: 'cay' });
  const flags = {
    annotationLinesChanged: true,
    selectionLinesChanged: true,
    gridChanged: true,
    resolutionChanged: true,
  };
  ann.say({ message: 'CHANGESETTINGS', aMsg: { command: 'changeSettings', reloadRequired: true, ...flags } });
  await passes();
  expect([ann.sight(), bob.sight(), cay.isOpen()]).toEqual([before, before, false]);
  expect([posted(ann, SAVE), posted(bob, SAVE), bob.scene.changeSettings.mock.calls]).toEqual([[], [], []]);
});

test.each<[string, (ann: Member) => unknown]>([
  ['closes the viewer', (ann) => ann.viewer().close()],
  [
    'loses the feature',
    (ann) => {
      vi.spyOn(ann.shell.feature.getFeature('CAD_VIEWER'), 'isAccessable').mockReturnValue(false);
      ann.shell.broadcasts.send('features:updated');
    },
  ],
])('when the owner %s, it ends for everybody, and no camera is turned on', async (_, ends) => {
  const { enter, ann, bob } = await together();
  const cay = await enter('cay');
  const { signal } = bob.viewer();
  cay.ask();
  await passes();
  ann.sent.length = 0;
  for (const { toScreen } of [ann, bob]) toScreen.mockClear();
  ends(ann);
  await passes();
  expect(ann.messages()).toEqual(['DESTROY', 'STOPPED', 'PEERDISCONNECTED']);
  expect(bridged(ann)).toEqual(['conference:mute-stream', 'conference:feature-close']);
  expect(bridged(bob)).toEqual(['conference:join-feature spectator', 'conference:couple-session']);
  expect(signal.aborted).toBe(true);
  for (const { shell } of [ann, bob, cay]) {
    expect([shell.dialogs.isOpen(), shell.callControl.getIsCadViewerOpen()]).toEqual([false, false]);
  }
});

test('who works alone when a call comes can watch and join there, and finds the own model after it as it was; a reload asks', async () => {
  const isAskedBeforeReload = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { enter } = startCall();
  const cay = await enter('cay', {}, '');
  await cay.start();
  await cay.load();
  expect(isAskedBeforeReload()).toBe(false);
  await does(cay, hide(1), ...stroke(2));
  expect(isAskedBeforeReload()).toBe(true);
  const own = cay.viewer();
  const before = cay.sight();

  await cay.enterCall('c1');
  await passes();
  expect([cay.isOpen(), own.signal.aborted]).toEqual([false, false]);
  await cay.start();
  await cay.load();
  expect(cay.messages()).toContain('INVITE');
  expect(cay.sight().hidden).toEqual([]);
  await does(cay, ...stroke(3));
  const { strokes } = cay.sight();

  // What was marked in the call comes first.
  cay.shell.callControl.hangUp();
  await passes();
  await cay.appear();
  await cay.load();
  expect(cay.sight().strokes).toEqual(strokes);
  cay.viewer().close();
  await passes();
  expect(cay.viewer()).toBe(own);
  expect(cay.sight()).toEqual(before);
  own.close();
  await passes();
  expect(isAskedBeforeReload()).toBe(false);
  await cay.start();
  expect(cay.isOpen()).toBe(true);
});

test.each<[string, (ann: Member, bob: Member) => Member | Promise<Member>]>([
  [
    'first',
    (ann, bob) => {
      ann.viewer().close();
      return bob;
    },
  ],
  [
    'second',
    (ann, bob) => {
      bob.viewer().close();
      return ann;
    },
  ],
  [
    'second, whose line breaks,',
    async (ann, bob) => {
      await bob.losesLine();
      return ann;
    },
  ],
])(
  'two members show a model, and the %s ends: the others watch and join the one that stays',
  async (_, end) => {
    const { enter, ann, bob } = await showing();
    const cay = await enter('cay');
    await bob.start();
    await bob.load();
    for (const { toScreen } of [ann, bob]) toScreen.mockClear();
    const owner = await end(ann, bob);
    await passes();
    expect(bridged(owner)).toEqual([
      'mediastream:save-stream',
      'conference:unmute-stream',
      'conference:feature spectator',
      'conference:join-feature interactive',
    ]);
    await joins(cay, owner);
    expect(cay.sight()).toEqual(owner.sight());
  },
);

test('who works on one of two models leaves the other alone, and needs the word of one owner only', async () => {
  const { enter, ann, bob } = await showing();
  const cay = await enter('cay');
  await bob.start();
  await bob.load();
  await joins(cay, ann);
  await does(ann, hide(1));
  await cay.losesLine();
  await cay.regainsLine();
  await does(cay, hide(2));
  await does(bob, hide(3));
  expect([ann, bob, cay].map(({ sight }) => sight().hidden)).toEqual([[1, 2], [3], [1, 2]]);
  expect([bob.viewer().peers.get(), bob.shell.dialogs.open.get().length]).toEqual([[], 1]);
});

test.each<[string, (ann: Member, bob: Member) => unknown, boolean]>([
  [
    'the owner hangs up',
    (ann) => ann.shell.callControl.sendBroadcastCallMessage('conference', 'BYE', {}),
    false,
  ],
  [
    "the owner's line is lost for good",
    async (ann) => {
      await ann.losesLine();
      await passes(90_000);
    },
    false,
  ],
  [
    'the owner comes back without it',
    async (ann, bob) => {
      await ann.losesLine();
      bob.receive('callControl:userReconnected', { callID: 'c1', id: 'ann', participants: [] });
      await passes(15_000);
    },
    false,
  ],
  ['the call ends', (_, bob) => bob.shell.callControl.hangUp(), false],
  ['the member closes it', (_, bob) => bob.viewer().close(), true],
  ['the member is restricted', (_, bob) => reportMedia(bob.shell, { isRestricted: true }), true],
])("a member's viewer is gone when %s", async (_, ends, isStillShown) => {
  const { ann, bob } = await together();
  await ends(ann, bob);
  await passes();
  expect([bob.isOpen(), bob.shell.callControl.getIsCadViewerOpen()]).toEqual([false, isStillShown]);
});

test('after a broken line a member catches up, or learns that it is over', async () => {
  const { ann, bob } = await together();
  await bob.losesLine();
  await does(ann, hide(1));
  await bob.regainsLine();
  expect(bob.sight().hidden).toEqual([1]);

  await bob.losesLine();
  ann.viewer().close();
  await passes();
  await bob.regainsLine();
  expect(bob.isOpen()).toBe(false);
});

test("while the owner's line is lost the members go on, and it goes on with the owner", async () => {
  const { ann, bob } = await together();
  await ann.losesLine();
  await does(ann, hide(1));
  expect(bob.viewer().peers.get()).toEqual([{ id: 'ann', rdy: false }]);
  await ann.regainsLine();
  await passes(90_000);
  expect([bob.sight().hidden, bob.viewer().peers.get()]).toMatchObject([[1], [{ id: 'ann', rdy: true }]]);
  expect(ann.viewer().peers.get()).toMatchObject([{ id: 'bob', rdy: true }]);
});

test.each(['owner', 'member'])(
  "what is done while the %s's line is dead without a word is kept",
  async (who) => {
    const { ann, bob } = await together();
    const [away, other] = who === 'owner' ? [ann, bob] : [bob, ann];
    await does(away, hide(0));
    away.diesOut();
    await does(away, hide(1), ...stroke(2, away.id));
    await does(other, label(3), hide(4));
    expect(other.sight().hidden).toEqual([0, 4]);
    await away.regainsLine();
    expect(ann.sight()).toMatchObject({ strokes: [[2, 2]], labels: [expect.anything()] });
    expect(ann.sight().hidden.toSorted()).toEqual([0, 1, 4]);
    expect(bob.sight()).toEqual(ann.sight());
  },
);

test('a viewer that is closed before it has a picture leaves the stage to the camera that still runs', async () => {
  const { enter } = startCall();
  const [ann, bob] = [await enter('ann'), await enter('bob')];
  reportMedia(ann.shell, { sender: 'bob' });
  reportMedia(bob.shell, { sender: 'bob', video: { isSending: true } });
  const roles = () => [ann, bob].map(({ shell }) => shell.callControl.getRole());
  await ann.open();
  expect([roles(), ann.messages()]).toEqual([['receiver', 'sender'], []]);
  await ann.appear();
  expect([roles(), ann.messages()[0]]).toEqual([['sender', 'receiver'], 'INVITE']);
  ann.viewer().close();
  await passes();
  expect(roles()).toEqual(['receiver', 'sender']);
});

test('news of the features leaves the camera of a member without a viewer alone', async () => {
  const { enter } = startCall();
  const [ann, bob] = [await enter('ann'), await enter('bob', { features: [] })];
  await ann.start();
  bob.shell.callControl.setRole('sender');
  bob.shell.broadcasts.send('features:updated');
  expect(bridged(bob)).toEqual([]);
});

test('"reset all" leads everybody back to the scene that the owner opened', async () => {
  const { enter, ann, bob } = await together(SCENE);
  const start = ann.sight();
  expect(start).toMatchObject({ hidden: [4], strokes: [[1, 2]], camera });
  await does(bob, hide(0), ...stroke(2, 'bob'));
  const cay = await enter('cay');
  await joins(cay, ann);
  await does(cay, { command: 'resetAll' });
  expect([ann, bob, cay].map(({ sight }) => sight())).toEqual([start, start, start]);
});

test.each([
  ['a model', undefined],
  ['a saved scene', SCENE],
])('who has marked %s still has the marks after the call, and can take them back', async (_, startParams) => {
  const { ann, bob } = await together(startParams);
  await does(ann, hide(3), ...stroke(1));
  await does(bob, label(2));
  const before = ann.sight();
  for (const { shell } of [ann, bob]) shell.callControl.hangUp();
  await passes();
  await ann.appear();
  await ann.load();
  expect([ann.sight(), ann.viewer().hasUnsavedMarks(), bob.isOpen()]).toEqual([before, true, false]);
  await does(ann, UNDO, UNDO, UNDO);
  expect(ann.viewer().hasUnsavedMarks()).toBe(false);
});

test('another quality keeps the state and the history', async () => {
  const { ann, bob } = await together();
  await does(ann, hide(1), ...stroke(2), { command: 'camera', ...camera });
  // Since then everybody looks at the whole model again.
  for (const { scene } of [ann, bob]) scene.moveCamera({ cameraPos: at(3), targetPos: at(0) });
  const before = ann.sight();
  const viewer = ann.viewer();
  viewer.saveSettings({ ...viewer.settings.get(), modelQuality: '1' });
  await passes();
  await ann.load();
  expect([viewer.getModel().quality, ann.sight(), bob.sight()]).toEqual(['1', before, before]);
  await does(ann, UNDO);
  expect(bob.sight()).toMatchObject({ hidden: [1], strokes: [] });
});

test("marks outlast the owner's model that fails to load anew, and settings that are saved then try again", async () => {
  const { ann, bob } = await together();
  await does(ann, hide(1), ...stroke(2), label(3));
  const before = ann.sight();
  const viewer = ann.viewer();
  const save = (modelQuality: '1' | '2') => viewer.saveSettings({ ...viewer.settings.get(), modelQuality });
  save('1');
  await passes();
  await ann.appear();
  const again = vi.fn();
  viewer.failed(again);
  await passes();
  expect(bob.sight()).toEqual(before);
  save('2');
  expect([again.mock.calls.length, viewer.getModel().quality]).toEqual([1, '2']);
  await ann.appear();
  await ann.load();
  expect([ann.sight(), bob.sight()]).toEqual([before, before]);
});

test("what members do while the owner's model loads anew is kept", async () => {
  const { ann, bob } = await together();
  await does(ann, hide(1));
  const viewer = ann.viewer();
  viewer.saveSettings({ ...viewer.settings.get(), modelQuality: '1' });
  await passes();
  await does(bob, hide(2));
  await ann.appear();
  await does(bob, ...stroke(3, 'bob'), label(4));
  const before = bob.sight();
  await ann.load();
  expect([ann.sight(), bob.sight()]).toEqual([before, before]);
});

test('every member saves a scene of their own, and is told how it went', async () => {
  const { ann, bob } = await together();
  bob.answers[SAVE] = 500;
  const save = { command: 'saveScene', name: 'Leak', hideObjects: true } as const;
  await does(ann, hide(3), save, hide(...PARTS), save);
  expect(posted(ann, SAVE).map(({ body }) => body)).toEqual([
    {
      callID: 'c1',
      user: 'id of ann',
      modelId: GEARBOX.id,
      quality: '0',
      data: 'picture',
      startParams: { name: ['getSceneState'], aMsgs: [expect.objectContaining({ removedMeshes: [3] })] },
      deleteObjects: [3],
      name: 'Leak',
      ...PLACEMENT,
    },
  ]);
  expect(ann.toasts()).toEqual(['savedScene', 'emptyScene']);
  expect(bob.toasts().slice(-2)).toEqual(['sceneNotSaved', 'emptyScene']);
});

test('a scene that is saved without a line is stored once it is back, and once only though the answer gets lost', async () => {
  const { ann } = await showing();
  const LIST = 'GET /api/cadModels/models';
  ann.answers[LIST] = [];
  ann.answers[SAVE] = () => {
    ann.answers[LIST] = [{ _id: 'scene', metadata: { owner: 'id of ann' } }];
    ann.shell.app.trigger('disconnect');
    return new RequestError(0);
  };
  ann.shell.app.trigger('disconnect');
  await does(ann, { command: 'saveScene', name: 'Leak', hideObjects: false });
  expect(posted(ann, SAVE)).toEqual([]);
  for (let returns = 0; returns < 2; returns++) {
    ann.shell.app.trigger('register');
    await passes(20_000);
  }
  expect([posted(ann, SAVE).length, ann.toasts().at(-1)]).toEqual([1, 'savedScene']);
});

test('of two scenes that wait for the line, the one that is stored does not stand for both', async () => {
  const { ann } = await showing();
  const LIST = 'GET /api/cadModels/models';
  ann.answers[LIST] = [];
  ann.answers[SAVE] = () => {
    ann.answers[LIST] = [{ _id: 'leak', metadata: { owner: 'id of ann' } }];
    ann.answers[SAVE] = new RequestError(0);
    return {};
  };
  ann.shell.app.trigger('disconnect');
  for (const name of ['Leak', 'Crack']) await does(ann, { command: 'saveScene', name, hideObjects: false });
  ann.shell.app.trigger('register');
  await passes(30_000);
  expect(ann.toasts().slice(-2)).toEqual(['savedScene', 'sceneNotSaved']);
});

test('outside a call nothing is sent, and a model without a thumbnail gets one', async () => {
  const INFO = 'GET /api/cadModels/additionalInfo';
  const ann = await startCall().enter('ann', { page: 'DASHBOARD', answers: { [INFO]: 500 } }, '');
  ann.answers[INFO] = { configCadViewerNoTree: false };
  await passes(5000);
  await ann.start(
    { ...GEARBOX, thumbnail: null },
    { name: ['getSceneState'], aMsgs: [{ removedMeshes: 'all' }] },
  );
  await ann.load();
  await does(ann, hide(1));
  expect([ann.sight().hidden, ann.viewer().noTreeAllowed]).toEqual([[1], false]);
  ann.viewer().close();
  await passes();
  expect([ann.sent, bridged(ann), ann.isOpen()]).toEqual([[], [], false]);
  expect(posted(ann, 'POST /api/cadModels/setThumb').map(({ body }) => body)).toEqual([
    { modelId: GEARBOX.id, user: 'id of ann', data: 'thumbnail' },
  ]);
});
