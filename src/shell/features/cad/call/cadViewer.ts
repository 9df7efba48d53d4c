import { loadCode } from '../../../../shared/loadCode.ts';
import type { Shell } from '../../../core/shell.ts';
import type { ViewerSession } from './session.ts';

const RETRY_PAUSE = 5000;

/** Listens for a 3D viewer to be started, here or by another member of a call. All else loads with the first. */
export function createCadViewer(shell: Shell) {
  const { broadcasts, callControl, http, logger, toast } = shell;
  let noTreeAllowed = true;
  let session: Promise<ViewerSession> | undefined;

  async function askAboutTree() {
    try {
      const info = await http.call('GET /api/cadModels/additionalInfo');
      noTreeAllowed = info.configCadViewerNoTree ?? noTreeAllowed;
    } catch {
      setTimeout(askAboutTree, RETRY_PAUSE);
    }
  }

  /** Passes news on to the session in the order in which it was heard. */
  function tell(news: (session: ViewerSession) => void) {
    session ??= loadCode(() => import('./session.ts')).then(({ createSession }) =>
      createSession(shell, () => noTreeAllowed),
    );
    session.then(news, (error: unknown) => {
      session = undefined;
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
    });
  }

  callControl.registerForMessage('cadViewer');
  broadcasts.on('callControl:START:cadViewer', (record) => tell(({ start }) => start(record)));
  broadcasts.on('callControl:INVITE:cadViewer', (message) => tell(({ hear }) => hear(message)));
  broadcasts.on('callControl:MESSAGE:cadViewer', (message) => tell(({ hear }) => hear(message)));
  void askAboutTree();
}
