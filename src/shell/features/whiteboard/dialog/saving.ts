import { answerBefore } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';
import type { TextKey } from '../../../core/texts/texts.ts';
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

function askToSave(shell: Needs, text: TextKey, ok: TextKey) {
  const { t } = shell.texts;
  return answerBefore([], shell, {
    title: t('dialog.whiteboard.confirm.title'),
    text: t(text),
    ok: t(ok),
    cancel: t('general.button.noSave'),
    isCancelFinal: true,
  });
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
    const answer = await askToSave(shell, 'dialog.whiteboard.confirm.notSaved', 'general.button.tryAgain');
    return answer ? saveWhiteboard(shell, session, storeOnce) : undefined;
  }
  // Shapes that were drawn meanwhile aren't in the saved picture.
  const now = session.board.get();
  if (areSame(now.shapes, board.shapes)) session.board.set(asSaved(now));
  broadcasts.send('whiteboard:saved');
  toast.show({ text: 'dialog.whiteboard.text.whiteboardSaved', type: 'success' });
  if (callID && callID === callControl.getCallID())
    callControl.sendBroadcastCallMessage('conference', 'MESSAGE', 'savedSnapshot');
}

export async function offerToSave(shell: Needs, session: Session): Promise<void> {
  const answer = await askToSave(shell, 'dialog.whiteboard.confirm.text', 'general.button.save');
  // Only the answer no gives up the drawing. After Escape or Back it is saved, too.
  if (answer === false) shell.logger.dev('Whiteboard was not saved');
  else await saveWhiteboard(shell, session);
}
