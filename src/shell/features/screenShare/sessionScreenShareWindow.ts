import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { Shell } from '../../core/shell.ts';

const ScreenPicker = lazyPart(() => import('./ScreenPicker.tsx'));

type Needs = Pick<
  Shell,
  'broadcasts' | 'callControl' | 'dialogs' | 'host' | 'rcMessenger' | 'sessionControl' | 'storage' | 'texts'
>;

const LONGEST_NAME = 60;

/** What the small window and the picker call a screen or window. */
export const shownName = (name: string) =>
  name.length < LONGEST_NAME ? name : `${name.slice(0, LONGEST_NAME)}...`;

/** Asks on the desktop which screen to share, and shows the program's small window for as long as it is shared. */
export function createScreenShareWindow(shell: Needs): void {
  const { broadcasts, callControl, dialogs, host, rcMessenger, sessionControl, storage, texts } = shell;
  const { messages } = host;
  if (!messages) return;
  let isShown = false;

  broadcasts.on('screenShare:choose', ({ resolve, reject }) => {
    dialogs.show(ScreenPicker, {}, { multiple: true, fullscreen: isSmallScreen() }).then(resolve, reject);
  });
  rcMessenger.on('conference:screen-chosen', ({ id, name }) => {
    storage.set('selectedScreen', id);
    storage.set('selectedScreenName', shownName(name));
  });
  messages.on('screenshare:stop', sessionControl.muteScreen);
  sessionControl.live.watch(() => {
    const isShared = callControl.isSharingScreen();
    if (isShared === isShown) return;
    isShown = isShared;
    if (!isShared) return messages.send('screenshare:hide', { stop: false });
    // A program without a list of its own says nothing of what was chosen.
    const name = host.captureSources ? ` "${storage.data.selectedScreenName}"` : '';
    messages.send('screenshare:show', {
      sharingTranslation: texts.t('window.screenshare.sharing') + name,
      stopSharingTranslation: texts.t('window.screenshare.stopSharing'),
      hideTranslation: texts.t('window.screenshare.hide'),
    });
  });
}
