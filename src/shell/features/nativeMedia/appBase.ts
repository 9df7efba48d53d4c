import type { Shell } from '../../core/shell.ts';

type Needs = Pick<Shell, 'app' | 'host' | 'logger' | 'platform' | 'socket' | 'storage' | 'texts'>;

/** An iOS app without a native WebSocket can't reach this server's media: it has to come anew from the store. */
export function watchAppBase({ app, host, logger, platform, socket, storage, texts }: Needs): void {
  let isAsking = false;

  socket.on('client:config', async ({ mediaServer }) => {
    if (!platform.iOSApp || mediaServer !== 'FS' || host.hasNativeSocket) return;
    logger.error('Found invalid app base or configuration.');
    // Without a way to the store the reload would only lead here again.
    if (!host.codeUpdate || isAsking) return;
    isAsking = true;
    // The server may speak before the texts have come.
    await texts.use(storage.data.selectedLanguage).catch(logger.error);
    const text = texts.t('views.confirm.cordovaUpdate.storeUpdateRequiredPlugin');
    await host.codeUpdate.requestStoreUpdate(text).catch(() => {});
    app.reload();
  });
}
