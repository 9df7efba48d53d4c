import { isAgreed } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';
import { uploaderId } from '../../collaboration/uploaderId.ts';
import { asSaved } from '../board.ts';
import { drawBoard } from '../drawing/shapes.ts';
import { savedSize } from '../drawing/sizes.ts';
import type { Session } from '../session.ts';

type Needs = Pick<
  Shell,
  'auth' | 'broadcasts' | 'callControl' | 'dialogs' | 'http' | 'logger' | 'texts' | 'toast'
>;

const QUALITY = 0.92;

/** A drawing must not be lost to another dialog that happens to open. */
function askToSave({ dialogs, texts: { t } }: Needs, text: string, ok: string) {
  const question = {
    title: t('dialog.whiteboard.confirm.title'),
    text: t(text),
    ok: t(ok),
    cancel: t('general.button.noSave'),
  };
  return isAgreed(dialogs, question, { outlastsOthers: true });
}

/** Stores the whole board, however it is zoomed. After a failure it offers to try again. */
export async function saveWhiteboard(shell: Needs, session: Session): Promise<void> {
  const { auth, broadcasts, callControl, http, logger, toast } = shell;
  const board = session.board.get();
  const callID = callControl.getCallID();
  try {
    const picture = await session.picture;
    const size = savedSize(picture);
    const canvas = Object.assign(document.createElement('canvas'), size);
    const context = canvas.getContext('2d');
    if (context) drawBoard(context, picture, board.shapes, size);
    const data = canvas.toDataURL('image/jpeg', QUALITY);
    await http.call('POST /api/snapshots/save', { body: { callID, id: uploaderId(auth), data } });
  } catch (error) {
    logger.error('###whiteboard - could not save whiteboard', error);
    const triesAgain = await askToSave(
      shell,
      'dialog.whiteboard.confirm.notSaved',
      'general.button.tryAgain',
    );
    return triesAgain ? saveWhiteboard(shell, session) : undefined;
  }
  // What was drawn meanwhile is not in the picture.
  if (session.board.get() === board) session.board.set(asSaved(board));
  broadcasts.send('whiteboard:saved');
  toast.show({ text: 'dialog.whiteboard.text.whiteboardSaved', type: 'success' });
  if (!session.life.signal.aborted)
    callControl.sendBroadcastCallMessage('conference', 'MESSAGE', 'savedSnapshot');
}

export async function offerToSave(shell: Needs, session: Session): Promise<void> {
  if (await askToSave(shell, 'dialog.whiteboard.confirm.text', 'general.button.save'))
    await saveWhiteboard(shell, session);
  else shell.logger.dev('Whiteboard was not saved');
}
