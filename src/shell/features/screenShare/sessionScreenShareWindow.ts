import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { Shell } from '../../core/shell.ts';

const ScreenPicker = lazyPart(() => import('./ScreenPicker.tsx'));

type Needs = Pick<
  Shell,
  'broadcasts' | 'callControl' | 'dialogs' | 'host' | 'sessionControl' | 'storage' | 'texts'
>;

/** On the desktop: asks which screen to share, and shows the program's small window for as long as it is shared. */
export function createScreenShareWindow(shell: Needs): void {
  const { broadcasts, callControl, dialogs, host, sessionControl, storage, texts } = shell;
  const { messages } = host;
  if (!messages) return;
  let isShown = false;

  broadcasts.on('screenShare:choose', ({ resolve, reject }) => {
    dialogs.show(ScreenPicker, {}, { multiple: true, fullscreen: isSmallScreen() }).then(resolve, reject);
  });
  messages.on('screenshare:stop', callControl.muteScreen);
  sessionControl.live.watch(() => {
    // A screen that the conference's own toolbar shares has its own notice.
    const isShared = callControl.isSharingScreen() && sessionControl.hasHandedPicture();
    if (isShared === isShown) return;
    isShown = isShared;
    if (!isShared) return messages.send('screenshare:hide', { stop: false });
    messages.send('screenshare:show', {
      sharingTranslation: `${texts.t('window.screenshare.sharing')} "${storage.data.selectedScreenName}"`,
      stopSharingTranslation: texts.t('window.screenshare.stopSharing'),
      hideTranslation: texts.t('window.screenshare.hide'),
    });
  });
}
