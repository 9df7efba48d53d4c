import type { Plugin } from '../../core/plugin.ts';
import type { Shell } from '../../core/shell.ts';
import { createOptInService } from './optInService.ts';

function hearOfRecordings({ auth, rcMessenger, socket, texts, toast }: Shell) {
  socket.on('recording:file:processed', (news) => {
    toast.show({ text: texts.t('service.record.file.processed', { file: news?.file }), delay: 5000 });
  });
  rcMessenger.onReady(() =>
    rcMessenger.on('update:encryptionKey', (encryptionKey) => {
      if (auth.isLoggedIn()) auth.setCurrentUser({ ...auth.getCurrentUser(), encryptionKey });
    }),
  );
}

export default { atStart: [hearOfRecordings, createOptInService] } satisfies Plugin;
