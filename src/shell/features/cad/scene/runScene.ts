import { pause } from '../../../../shared/pause.ts';
import type { Shell } from '../../../core/shell.ts';
import type { OpenViewer } from '../state/viewer.ts';
import { createAssembly } from './assembly.ts';
import { loadModel } from './files/loadModel.ts';
import { FAILURES, ModelFailure } from './files/modelPart.ts';
import { follow } from './follow.ts';
import type { SceneStatus } from './sceneStatus.ts';
import { showModel, type Surfaces } from './showModel.ts';
import { createStage, type Stage } from './stage.ts';

/** In ms. The dialog opens, the status line and the tree are painted, and the camera comes to rest. */
const WAITS = { beforeStart: 500, beforeTree: 10, beforeReady: 500 };
/** A phone knows its new size only a while after it was turned. */
const RESIZE_DELAY = 300;
/** A canvas that isn't painted sends no picture, and a watcher who comes later would see none. */
const STREAM_REPAINT = 500;

interface SceneUse extends Surfaces {
  viewer: OpenViewer;
  sceneStatus: SceneStatus;
  signal: AbortSignal;
}

function followWindow(viewer: OpenViewer, { resize, later, signal }: Stage) {
  let isReportPending = false;

  function fit() {
    resize(viewer.settings.get().resolutionMultiplier);
    if (isReportPending) return;
    isReportPending = true;
    later(RESIZE_DELAY, () => {
      isReportPending = false;
      viewer.issue({ command: 'resize', userId: viewer.ownUserId, width: innerWidth, height: innerHeight });
    });
  }

  window.addEventListener('resize', fit, { signal });
  window.addEventListener('orientationchange', () => later(RESIZE_DELAY, fit), { signal });
  document.addEventListener('fullscreenchange', () => later(RESIZE_DELAY, fit), { signal });
}

function openStage({ viewer, container }: SceneUse, signal: AbortSignal): Stage {
  const { isInCall, isInvited, isMobile } = viewer;
  const { antiAliasing } = viewer.settings.get();
  const keepsDrawingBuffer = viewer.getModel().thumbnail === null && !isInvited;
  const stage = createStage({ container, antiAliasing, keepsDrawingBuffer, isMobile, signal });
  follow([viewer.settings], signal, () => stage.resize(viewer.settings.get().resolutionMultiplier));
  stage.draw();
  followWindow(viewer, stage);
  if (isInCall && !isInvited) {
    const repaint = setInterval(stage.draw, STREAM_REPAINT);
    signal.addEventListener('abort', () => clearInterval(repaint));
  }
  return stage;
}

/** Draws an open viewer until the signal ends. Settings that need another canvas or another variant start it anew. */
export function runScene({ http, logger }: Pick<Shell, 'http' | 'logger'>, use: SceneUse) {
  const { viewer, sceneStatus } = use;

  async function build(signal: AbortSignal, reload: () => void) {
    const wait = (time: number) => pause(time).then(() => signal.throwIfAborted());
    const stage = openStage(use, signal);
    const model = viewer.getModel();
    viewer.started(stage.canvas);

    sceneStatus.loadingWord.set('DOWNLOADING ');
    const onLoading = () => sceneStatus.loadingWord.set('LOADING ');
    const parts = await loadModel(http, { model, share: viewer.share, onLoading, signal });
    signal.throwIfAborted();
    const assembly = createAssembly(parts, model);
    await stage.prepare(assembly);
    const { prepareOutlines, activate } = showModel(viewer, sceneStatus, stage, assembly);

    sceneStatus.loadingWord.set('BUILD TREE ');
    await wait(WAITS.beforeTree);
    sceneStatus.parts.set(assembly.parts.map(({ meshNumber, name, label }) => ({ meshNumber, name, label })));
    sceneStatus.loadingWord.set(undefined);
    prepareOutlines().catch((error: unknown) => signal.aborted || logger.error(error));

    await wait(WAITS.beforeReady);
    viewer.ready({
      ...activate(use),
      // All other settings are drawn as they stand.
      changeSettings: ({ reloadRequired }) => reloadRequired && reload(),
    });
    sceneStatus.isReady.set(true);
  }

  function start() {
    if (use.signal.aborted) return;
    const life = new AbortController();
    const signal = AbortSignal.any([use.signal, life.signal]);

    function reload() {
      life.abort();
      sceneStatus.error.set(undefined);
      sceneStatus.isReady.set(false);
      sceneStatus.parts.set(undefined);
      sceneStatus.hoveredPart.set(undefined);
      sceneStatus.pressedPart.set(undefined);
      sceneStatus.highlighted.set([]);
      start();
    }

    build(signal, reload).catch((error: unknown) => {
      if (signal.aborted) return;
      logger.error(error);
      sceneStatus.loadingWord.set(undefined);
      const text = error instanceof ModelFailure ? error.message : FAILURES.unreadable;
      sceneStatus.error.set({ text, onRetry: reload });
      viewer.failed(reload);
    });
  }

  setTimeout(start, WAITS.beforeStart);
}
