// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, describe, expect, test, vi } from 'vitest';

import type { CadModelFile, CadModelMetadata, CadScene } from '../../../../protocol/cadModels.ts';
import { lateAnswer, settle } from '../../../core/fakes.ts';
import type { Shell } from '../../../core/shell.ts';
import { testShell, type Situation } from '../../../testing.tsx';
import en from '../../../texts/en.json';
import { reportMedia } from '../../call/testing.ts';
import CadManager from './CadManager.tsx';
import LinkModelDialog from './LinkModelDialog.tsx';
import ScenePreview, { type SceneInputs } from './ScenePreview.tsx';

const LIST = 'GET /api/cadModels/models';
const status = { state: 'FINISHED', time: ' - 12 s', filename: 'pump', totalMeshes: 300 } as const;

const modelOf = (_id: string, metadata: CadModelMetadata = {}): CadModelFile => ({
  _id,
  filename: `${_id}.stp`,
  contentType: 'application/octet-stream',
  metadata: {
    owner: 'me',
    thumbnail: null,
    status,
    converted: { hq: 'a', mix: null, lq: 'c' },
    fileMulterPath: 'x',
    ...metadata,
  },
});

const pass = (time = 0) => act(() => vi.advanceTimersByTimeAsync(time).then(settle));
const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name });
const statusLine = () => screen.getByText(/^Status/).textContent;

async function press(name: string | RegExp, role = 'button') {
  fireEvent.click(screen.getByRole(role, { name }));
  await pass();
}

async function open(
  dialog: (ends: { close(): void; cancel(): void }) => ReactNode,
  situation: Situation,
  inCall = false,
) {
  const made = await testShell({
    user: { _id: 'me', email: 'me@x.de', role: 'expert' },
    features: ['CAD_MANAGER', 'CAD_VIEWER', 'PRODUCTS_CARE'],
    tables: { en },
    page: inCall ? 'conference' : undefined,
    ...situation,
  });
  if (inCall) await made.enterCall('call');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const ends = { close: vi.fn(), cancel: vi.fn() };
  const { unmount } = made.show(dialog(ends));
  await pass();
  const { callControl, feature } = made.shell;
  return {
    ...made,
    ...ends,
    unmount,
    started: vi.spyOn(callControl, 'startModule'),
    errors: () => made.said.mock.calls.flatMap(([{ text, type }]) => (type === 'error' ? text : [])),
    async withdrawFeatures() {
      Object.assign(made.answers, { 'GET /api/features/enabled/': {} });
      await act(() => feature.prepareEnabled().then(() => feature.get({ force: true })));
    },
  };
}

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/** Whether a model or scene can be started once another member has opened their viewer, or closed it. */
function canStart(shell: Shell, isOther: boolean, name: string) {
  vi.spyOn(shell.callControl, 'getIsCadViewerOpen').mockReturnValue(isOther);
  act(() => shell.broadcasts.send(isOther ? 'cadViewer:started' : 'cadViewer:stopped', undefined));
  return screen.queryByRole<HTMLButtonElement>('button', { name })?.disabled === false;
}

describe('the library', () => {
  const library = (list: unknown, situation: Situation = {}) =>
    open((ends) => <CadManager locals={{}} {...ends} />, {
      ...situation,
      answers: { [LIST]: list, ...situation.answers },
    });

  test('takes no dropped file; once it is closed the page does again', async () => {
    const { shell, said, unmount } = await library([]);
    shell.broadcasts.send('application:started');
    const getFileConfig = vi.spyOn(shell.fileService, 'getFileConfig');
    const dataTransfer = { files: [new File(['x'], 'a.png', { type: 'image/png' })], types: ['Files'] };
    fireEvent.drop(document.body, { dataTransfer });
    expect(said.mock.lastCall?.[0].text).toBe('services.dragservice.notpossible');
    unmount();
    fireEvent.drop(document.body, { dataTransfer });
    await vi.waitFor(() => expect(getFileConfig).toHaveBeenCalled());
  });

  test('gives way to the next one, which each dropped model opens, and which takes no dropped file either', async () => {
    const { close, cancel, said, shell, show, unmount } = await library([]);
    shell.broadcasts.send('application:started');
    const next = { close: vi.fn(), cancel };
    show(<CadManager locals={{}} {...next} />);
    await pass();
    expect([close, next.close].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
    unmount();
    fireEvent.drop(document.body, { dataTransfer: { files: [new File(['x'], 'a.png')], types: ['Files'] } });
    expect(said.mock.lastCall?.[0].text).toBe('services.dragservice.notpossible');
  });

  test('shows twenty models more at a time, and leaves out what is no record', async () => {
    await library([null, { _id: 'odd' }, ...Array.from({ length: 45 }, (_, place) => modelOf(`m${place}`))]);
    const shown = () => document.querySelectorAll('.cad-model').length;
    expect([shown(), screen.queryByText('m24.stp')]).toEqual([20, null]);
    for (const count of [40, 45]) {
      fireEvent.scroll(document.querySelector('.infinite-scroll')!, { target: { scrollTop: -100 } });
      fireEvent.scroll(document.querySelector('.infinite-scroll')!, { target: { scrollTop: 0 } });
      expect(shown()).toBe(count);
    }
    fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'm' } });
    expect(shown()).toBe(20);
  });

  test('offers no start while another member shows a model, nor to who may open nothing for the others', async () => {
    const { shell } = await library([modelOf('pump')]);
    expect([true, false].map((isOther) => canStart(shell, isOther, 'Start'))).toEqual([false, true]);
    reportMedia(shell, { isRestricted: true });
    expect(screen.queryByRole('button', { name: 'Start' })).toBeNull();
  });

  test('starts the viewer in the quality that suits the device, or in the chosen one', async () => {
    const { started } = await library([modelOf('pump')], { platform: { androidApp: true } });
    await press('Start');
    fireEvent.change(screen.getByRole('combobox'), { target: { value: '0' } });
    await press('Start');
    const model = {
      id: 'pump',
      thumbnail: null,
      time: ' - 12 s',
      filename: 'pump',
      totalMeshes: 300,
      lq: true,
      mix: false,
      hq: true,
    };
    expect(started.mock.calls).toEqual(
      ['2', '0'].map((quality) => [
        'cadViewer',
        { model: { ...model, quality }, startParams: { name: [], aMsgs: [] } },
      ]),
    );
  });

  test('a list that failed is not an empty one, and news that overtake the next one are kept', async () => {
    const { answers, receive } = await library(500);
    expect(screen.getByRole('status').textContent).toContain('could not be loaded');
    const { answer, arrive } = lateAnswer();
    Object.assign(answers, { [LIST]: () => answer });
    await press('general.button.tryAgain');
    receive('cadModels:cadModelStateUpdated', { fileID: 'pump', metadata: modelOf('pump').metadata });
    receive('cadModels:updatedModel', { model: 'pump', thumbnail: 'picture' });
    arrive([modelOf('pump', { status: { state: 7 }, converted: undefined })]);
    await pass();
    expect([statusLine(), screen.queryByRole('progressbar')]).toEqual(['Status: Ready - 12 s', null]);
    expect(document.querySelector('img')?.src).toContain('/api/cadModels/get/picture');
  });

  test('a conversion is asked after until it is over, and a refused one is told', async () => {
    const [convert, ask] = ['GET /api/cadModels/convert/pump', 'GET /api/cadModels/convertingstatus/pump'];
    const steps = [{ status: { state: 3, totalMeshes: 3, currentMesh: 1 } }, modelOf('pump').metadata];
    const { answers, requests, errors } = await library([modelOf('pump')], {
      answers: { [convert]: 500, [ask]: () => steps.shift() },
    });
    for (const line of ['Status: Ready - 12 s', 'Status: Waiting for its turn']) {
      await press(/^Actions/);
      await press('Convert again', 'menuitem');
      expect(statusLine()).toBe(line);
      Object.assign(answers, { [convert]: {} });
    }
    expect(errors()).toEqual(['dialog.cadManager.error.notConverted']);
    await pass(3000);
    expect(screen.getByRole<HTMLProgressElement>('progressbar').value).toBe(33);
    await pass(3000);
    await pass(30_000);
    expect([statusLine(), requests.filter(({ call }) => call === ask).length]).toEqual([
      'Status: Ready - 12 s',
      2,
    ]);
  });

  test.each<[string, CadModelMetadata, string[]]>([
    ['an own model', {}, ['Share with contacts', 'Link to products', 'Delete', 'Convert again']],
    [
      'one without its upload',
      { fileMulterPath: undefined },
      ['Share with contacts', 'Link to products', 'Delete'],
    ],
    [
      "somebody else's in an unknown state",
      { owner: 'you', status: { state: 42 } },
      ['Remove from my files'],
    ],
  ])('the menu of %s', async (_, metadata, entries) => {
    await library([modelOf('pump', metadata)]);
    await press(/^Actions/);
    expect(screen.getAllByRole('menuitem').map((entry) => entry.lastChild?.textContent)).toEqual(entries);
  });

  test('closes when its feature is withdrawn', async () => {
    const { cancel, withdrawFeatures } = await library([]);
    await withdrawFeatures();
    expect(cancel).toHaveBeenCalled();
  });
});

describe('the preview of a scene', () => {
  const startParams = { name: ['getSceneState'], aMsgs: [{ removedMeshes: [3, 4] }] };

  function preview(
    metadata: CadScene['metadata'],
    inputs: Partial<SceneInputs>,
    situation: Situation = {},
    inCall = false,
  ) {
    const file: CadScene = {
      _id: 'scene',
      filename: 'Inside.png',
      contentType: 'image/png',
      metadata: { owner: 'me', cadScene: true, originalModel: 'pump', callID: 'old', ...metadata },
    };
    const model = inputs.callReference ? [] : [modelOf('pump')];
    return open((ends) => <ScenePreview locals={{ file, model, ...inputs }} {...ends} />, situation, inCall);
  }

  const tools = () =>
    [...document.querySelectorAll('.cad-scene-tools > :not(:disabled)')].map(
      (tool) => tool.getAttribute('title') || tool.getAttribute('aria-label'),
    );
  const [OPEN, DOWNLOAD] = ['Open the scene', 'Download the picture'];

  test.each<[string, () => Promise<unknown>, string[]]>([
    [
      'its owner in a call',
      () => preview({}, {}, {}, true),
      ['Share', 'Delete the scene', OPEN, 'Share with contacts', DOWNLOAD],
    ],
    [
      'its owner in a call in which they may open nothing for the others',
      async () => reportMedia((await preview({}, {}, {}, true)).shell, { isRestricted: true }),
      ['Delete the scene', 'Share with contacts', DOWNLOAD],
    ],
    [
      'its owner in a phone app, without tooltips,',
      () => preview({}, {}, { platform: { iOSApp: true } }),
      ['Delete', OPEN, 'Share with contacts'],
    ],
    [
      'a colleague',
      () => preview({ owner: 'you', sharedWith: ['me'] }, {}),
      [OPEN, 'Remove from my scenes', DOWNLOAD],
    ],
    [
      'its owner, whose model was deleted,',
      () => preview({ originalModel: 'gone' }, {}),
      ['Delete the scene', 'Share with contacts', DOWNLOAD],
    ],
    [
      'a reader of its call',
      () => preview({ owner: 'you' }, { callReference: true }),
      ['Remove the scene from the call', DOWNLOAD],
    ],
  ])('offers %s what they may do', async (_, show, offers) => {
    await show();
    expect(tools()).toEqual([...offers, 'Close']);
  });

  test('cannot start while another member shows a model, also when that begins below it', async () => {
    const { shell } = await preview({}, {}, {}, true);
    expect([true, false].map((isOther) => canStart(shell, isOther, OPEN))).toEqual([false, true]);
  });

  test('starts the viewer only once its model is found', async () => {
    const own = {
      quality: '2',
      deleteObjects: [3, 4],
      thumbnail: 'small',
      fixedScale: 2,
      startParams,
    } satisfies CadScene['metadata'];
    const { answers, started, cancel, errors } = await preview(own, { callReference: true }, {}, true);
    for (const list of [500, [modelOf('valve')]]) {
      Object.assign(answers, { [LIST]: list });
      await press(OPEN);
    }
    expect(errors()).toEqual(['dialog.cadManager.error.notLoaded', 'dialog.cadManager.error.modelIsGone']);
    expect([started.mock.calls, cancel.mock.calls]).toEqual([[], []]);

    Object.assign(answers, { [LIST]: [modelOf('pump')] });
    await press(OPEN);
    const model = {
      id: 'scene',
      quality: '2',
      totalMeshes: 298,
      thumbnail: 'small',
      fixedScale: 2,
      filename: 'pump',
      mix: false,
    };
    expect(started.mock.calls).toMatchObject([['cadViewer', { model, startParams }]]);
    expect(cancel).toHaveBeenCalled();
  });

  test('starts nothing once it is closed', async () => {
    const { answer, arrive } = lateAnswer();
    const { unmount, started } = await preview(
      {},
      { callReference: true },
      { answers: { [LIST]: () => answer } },
    );
    await press(OPEN);
    unmount();
    arrive([modelOf('pump')]);
    await pass();
    expect(started).not.toHaveBeenCalled();
  });
});

describe('the links to products', () => {
  const [PRODUCTS, SAVE] = ['GET /api/product/', 'POST /api/product/references'];
  const sections = (...ids: string[]) => ids.map((id) => ({ id, name: { en: id } }));
  const products = [
    { _id: 'v', name: { en: 'Valve', de: 'Ventil' }, sections: sections('Seat') },
    { _id: 'p', name: { en: 'pump' }, sections: sections('Motor', 'casing', 'Seal') },
    { _id: 'e', name: { en: 'Empty' }, sections: [] },
  ];
  const gone = { id: 'gone', sections: ['x'] };
  const model = modelOf('pump', {
    productReferences: [gone, { id: 'p', sections: ['Seal', 'Motor'] }, { id: 'v', sections: ['Seat'] }],
  });
  const linking = (answers: Situation['answers']) =>
    open((ends) => <LinkModelDialog locals={{ model }} {...ends} />, { answers });
  const boxes = () =>
    screen
      .getAllByRole<HTMLInputElement>('checkbox')
      .map((box) => `${box.checked ? '+' : '-'}${box.getAttribute('aria-label')}`);

  test('are saved with those that the list lacks, and stay as chosen when that fails', async () => {
    const { answers, requests, close, errors } = await linking({ [PRODUCTS]: products, [SAVE]: 500 });
    expect(boxes()).toEqual(['-pump', '-casing', '+Motor', '+Seal', '+Valve', '+Seat']);
    fireEvent.click(screen.getByText('pump'));
    await press('Motor', 'checkbox');
    fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'VENT val' } });
    await press('Valve', 'checkbox');
    await press('Save');
    expect([errors(), close.mock.calls, boxes()]).toEqual([['general.label.error'], [], ['-Valve', '-Seat']]);

    Object.assign(answers, { [SAVE]: {} });
    await press('Save');
    expect(requests.at(-1)?.body).toEqual({
      id: 'pump',
      type: 'model',
      references: [gone, { id: 'p', sections: ['casing', 'Seal'] }],
    });
    expect(close).toHaveBeenCalled();
  });

  test.each([[false], [true]])('outlast the call once somebody has changed them: %s', async (isChanged) => {
    const { cancel, shell } = await linking({ [PRODUCTS]: products });
    if (isChanged) await press('casing', 'checkbox');
    act(() => shell.broadcasts.send('callControl:callEnded', 'callEnded'));
    expect(cancel).toHaveBeenCalledTimes(isChanged ? 0 : 1);
  });

  test('keep what others have linked since the list was loaded, and take nothing while they are saved', async () => {
    const { answer, arrive } = lateAnswer();
    const theirs = modelOf('pump', { productReferences: [gone, { id: 'p', sections: ['Seal'] }] });
    const { requests } = await linking({ [PRODUCTS]: products, [LIST]: [theirs], [SAVE]: answer });
    await press('casing', 'checkbox');
    await press('Save');
    await press('Seat', 'checkbox');
    expect(boxes()).toEqual(['-pump', '+casing', '-Motor', '+Seal', '-Valve', '-Seat']);
    const references = [gone, { id: 'p', sections: ['Seal', 'casing'] }];
    expect(requests.at(-1)?.body).toMatchObject({ references });
    await act(async () => arrive({}));
  });

  test('cannot be saved without the list of products', async () => {
    const { errors } = await linking({ [PRODUCTS]: 500 });
    expect([errors(), button('Save').disabled]).toEqual([['general.label.error'], true]);
  });
});
