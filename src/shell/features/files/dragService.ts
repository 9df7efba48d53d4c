import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../../core/shell.ts';

export interface DragService {
  /** Refuses drops on the page, until the returned function is called, or the next page. */
  block(): () => void;
}

const loadBody = () => loadCode(() => import('./upload/pageDrop.ts'));

const holdsFiles = ({ dataTransfer }: DragEvent) => Boolean(dataTransfer?.types.includes('Files'));

/** Upload areas take their files themselves, and fields take dragged text. */
const isTaken = (event: DragEvent) =>
  event.target instanceof Element &&
  event.target.closest(holdsFiles(event) ? '.dropzone, .drop-area' : 'input, textarea, [contenteditable]');

/** Stores the files that are dropped anywhere on the page. */
export function createDragService(shell: Shell): DragService {
  const { auth, broadcasts, logger, platform, rcMessenger, router, toast } = shell;
  const blocks = new Set<symbol>();
  let overlay: AbortController | undefined;

  function showOverlay(event: DragEvent) {
    event.preventDefault();
    if (!holdsFiles(event) || overlay) return;
    const { signal } = (overlay = new AbortController());
    if (blocks.size > 0 || !auth.isLoggedIn()) return;
    loadBody()
      .then((body) => body.showOverlay(shell, signal))
      .catch(logger.error);
  }

  function removeOverlay() {
    overlay?.abort();
    overlay = undefined;
  }

  function allowDrop(event: DragEvent) {
    event.stopPropagation();
    event.preventDefault();
    if (!holdsFiles(event)) removeOverlay();
  }

  function drop(event: DragEvent) {
    removeOverlay();
    if (isTaken(event)) return;
    event.preventDefault();
    // The event gives them up as soon as it is over.
    const files = [...(event.dataTransfer?.files ?? [])];
    if (files.length === 0 || !auth.isLoggedIn()) return;
    if (blocks.size > 0)
      return void toast.show({ text: 'services.dragservice.notpossible', icon: 'content:block' });
    const own = shell.ofSignIn();
    loadBody()
      .then((body) => body.storeFiles(own, files))
      .catch((error: unknown) => {
        logger.error(error);
        own.toast.show({ text: 'services.dragservice.error', icon: 'alert:warning', type: 'error' });
      });
  }

  /** A drag over the embedded page is heard there only. Its upload areas and editors keep what is theirs. */
  function followInFrame(event: DragEvent) {
    if (!holdsFiles(event) || event.defaultPrevented || event.view?.document.querySelector('.drop-area'))
      return;
    if (event.type === 'drop') drop(event);
    else showOverlay(event);
  }

  function listenInFrame() {
    for (const name of ['dragenter', 'dragover', 'drop'] as const) {
      rcMessenger.currentView()?.document.addEventListener(name, followInFrame);
    }
  }

  // Also while nobody is signed in: a browser would leave the client for a file that nobody catches.
  function start() {
    if (platform.androidApp || platform.iOSApp) return logger.dev('Drag and Drop is not supported here.');
    logger.dev('Starting Drag and Drop Service...');
    const { body } = document;
    body.addEventListener('dragenter', showOverlay);
    body.addEventListener('dragover', allowDrop);
    body.addEventListener('dragleave', allowDrop);
    body.addEventListener('mousemove', removeOverlay);
    body.addEventListener('drop', drop);
    body.addEventListener('dragdrop', (event) => event instanceof DragEvent && drop(event));
    window.addEventListener('blur', removeOverlay);
    rcMessenger.onReady(listenInFrame);
    listenInFrame();
  }

  broadcasts.on('application:started', start);
  router.after(() => blocks.clear());

  return {
    block() {
      const own = Symbol();
      blocks.add(own);
      return () => void blocks.delete(own);
    },
  };
}
