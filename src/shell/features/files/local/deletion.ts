import { isAgreed } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';
import { createRecordService } from '../../recordings/recordService.ts';

type Needs = Pick<Shell, 'broadcasts' | 'dialogs' | 'logger' | 'service' | 'texts' | 'toast'>;

/** Asks, and deletes a local recording; true when it is gone. The question ends with a call, like the dialogs below it. */
export async function deleteLocalRecording(needs: Needs, id: string, filename: string): Promise<boolean> {
  const { broadcasts, dialogs, logger, service, texts, toast } = needs;
  const question = {
    title: texts.t('general.label.areYouSure'),
    text: texts.t('dialog.filemanager.deleteFile.textContent', { filename }),
    ok: texts.t('general.button.delete'),
    cancel: texts.t('general.button.cancel'),
    isDeletion: true,
  };
  const life = new AbortController();
  const forget = broadcasts.on('callControl:callEnded', () => life.abort());
  if (!(await isAgreed(dialogs, question, { signal: life.signal }).finally(forget))) return false;
  try {
    await service(createRecordService).delete(id);
    return true;
  } catch (error) {
    logger.error(error);
    toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
    return false;
  }
}
