import { answerBefore } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';
import { createOpenTool } from '../../collaboration/openTools.ts';
import { createStoreOnce, savePicture } from '../../collaboration/storeOnce.ts';
import { areSame, asSaved } from '../board.ts';
import { drawBoard } from '../drawing/shapes.ts';
import { savedSize } from '../drawing/sizes.ts';
import type { Session } from '../session.ts';

type Needs = Pick<
  Shell,
  | 'auth'
  | 'broadcasts'
  | 'callControl'
  | 'dialogs'
  | 'http'
  | 'line'
  | 'logger'
  | 'ofSignIn'
  | 'service'
  | 'texts'
  | 'toast'
>;

const QUALITY = 0.92;

/** Resolves when neither another tool nor another call is open, over which the question would stand. */
function whenFree({ broadcasts, callControl, service }: Needs, { callID, name }: Session): Promise<void> {
  const openTool = service(createOpenTool);
  const isFree = () =>
    ['', callID].includes(callControl.getCallID()) && [undefined, name].includes(openTool.get()?.key);
  return new Promise((resolve) => {
    const life = new AbortController();
    const look = () => {
      if (life.signal.aborted || !isFree()) return;
      life.abort();
      resolve();
    };
    life.signal.addEventListener('abort', openTool.watch(look));
    broadcasts.on('callControl:callEnded', look, life);
    look();
  });
}

/** Asks whether to save a drawing. If another dialog takes the place of the question, it is asked again afterwards. */
async function askToSave(
  shell: Needs,
  session: Session,
  text: string,
  ok: string,
): Promise<boolean | undefined> {
  const { t } = shell.texts;
  const question = {
    title: t('dialog.whiteboard.confirm.title'),
    text: t(text),
    ok: t(ok),
    cancel: t('general.button.noSave'),
    isCancelFinal: true,
  };
  await whenFree(shell, session);
  if (session.board.get().isSaved) return false;
  const answer = await answerBefore(
    ['syncfeature:started', 'callControl:callEstablished', 'whiteboard:savedElsewhere'],
    shell,
    question,
  );
  return answer === 'overtaken' ? askToSave(shell, session, text, ok) : answer;
}

/** Stores the whole board, however it is zoomed. After a failure it offers to try again. */
export async function saveWhiteboard(
  shell: Needs,
  session: Session,
  storeOnce = createStoreOnce(shell),
): Promise<void> {
  const { broadcasts, callControl, logger, toast } = shell;
  const board = session.board.get();
  const { callID } = session;
  try {
    const picture = await session.picture;
    const size = savedSize(picture);
    const canvas = Object.assign(document.createElement('canvas'), size);
    const context = canvas.getContext('2d');
    if (context) drawBoard(context, picture, board.shapes, size);
    const data = canvas.toDataURL('image/jpeg', QUALITY);
    await savePicture(shell, { callID, data }, storeOnce);
  } catch (error) {
    logger.error('###whiteboard - could not save whiteboard', error);
    const triesAgain = await askToSave(
      shell,
      session,
      'dialog.whiteboard.confirm.notSaved',
      'general.button.tryAgain',
    );
    return triesAgain ? saveWhiteboard(shell, session, storeOnce) : undefined;
  }
  // Shapes that were drawn meanwhile aren't in the saved picture.
  const now = session.board.get();
  if (areSame(now.shapes, board.shapes)) session.board.set(asSaved(now));
  broadcasts.send('whiteboard:saved');
  toast.show({ text: 'dialog.whiteboard.text.whiteboardSaved', type: 'success' });
  if (!callID || callID !== callControl.getCallID()) return;
  callControl.sendBroadcastCallMessage('conference', 'MESSAGE', 'savedSnapshot');
  session.tellSaved(board.shapes);
}

export async function offerToSave(shell: Needs, session: Session): Promise<void> {
  const answer = await askToSave(shell, session, 'dialog.whiteboard.confirm.text', 'general.button.save');
  // Only the answer no gives up the drawing. After Escape or Back it is saved, too.
  if (answer === false) shell.logger.dev('Whiteboard was not saved');
  else await saveWhiteboard(shell, session);
}
