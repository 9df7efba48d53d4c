import type { ServiceMessageWay } from '../../../protocol/connection.ts';
import { isAnswer } from '../../../shared/requests/RequestError.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { DialogOptions } from '../../core/overlays/dialogs.ts';
import type { Shell } from '../../core/shell.ts';

const ServiceMessageDialog = lazyPart(() => import('./ServiceMessageDialog.tsx'));

/** The name under which a message is kept until it was sent. */
export const UNSENT_MESSAGE = 'service-message';

/** An administrator's word to everybody: its preview there, and its notice wherever it arrives. */
export interface ServiceMessage {
  send(message: string, via?: ServiceMessageWay): Promise<void>;
  open(inputs: { localMessage: unknown; localReadOnly: boolean; localVia?: ServiceMessageWay }): void;
  close(): void;
}

type Needs = Pick<Shell, 'dialogs' | 'http' | 'keptWork' | 'logger' | 'socket' | 'toast'>;

export function createServiceMessage({
  dialogs,
  http,
  keptWork,
  logger,
  socket,
  toast,
}: Needs): ServiceMessage {
  let preview: AbortController | undefined;
  const close = () => preview?.abort();

  async function send(message: string, via: ServiceMessageWay = 'socket') {
    try {
      await http.call('POST /api/connection/serviceMessage', { body: { type: 'service', message, via } });
      keptWork.drop(UNSENT_MESSAGE);
      toast.show({ text: 'general.label.sent', type: 'success' });
    } catch (error) {
      logger.error(error);
      // Everybody may have it already, and a second try would tell them twice.
      const isUnsent = isAnswer(error);
      toast.show({
        text: isUnsent ? 'admin.systemMessage.label.errorSendingMessage' : 'general.label.error.unanswered',
        type: 'error',
      });
      throw error;
    } finally {
      close();
    }
  }

  const open: ServiceMessage['open'] = ({ localMessage, localReadOnly, localVia = 'socket' }) => {
    const message = typeof localMessage === 'string' ? localMessage.trim() : '';
    if (!message) return;
    // The sender's own notice arrives before the answer to the request, and must outlast the preview.
    if (!localReadOnly) preview = new AbortController();
    const options: DialogOptions = {
      multiple: true,
      fullscreen: isSmallScreen(),
      ...(localReadOnly ? { kind: 'mustAnswer', outlastsSignOut: true } : { signal: preview?.signal }),
    };
    const locals = {
      message,
      via: localVia,
      onSend: localReadOnly ? undefined : () => send(message, localVia),
    };
    dialogs.show(ServiceMessageDialog, locals, options).catch(() => {});
  };

  socket.on('connection:serviceMessage', (news) =>
    open({ localMessage: news?.message, localReadOnly: true }),
  );

  return { send, open, close };
}
