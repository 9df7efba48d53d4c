import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { ask } from '../overlays/question.ts';
import type { Shell } from '../shell.ts';

const WIDEST = 1920;
const FRAME_RATE = 15;

/** Today's browsers refuse the older `mandatory` form for a display. */
const createScreenMediaConstraints = (): DisplayMediaStreamOptions => ({
  video: { width: { max: WIDEST }, frameRate: { max: FRAME_RATE } },
  audio: false,
});

type Needs = Pick<Shell, 'broadcasts' | 'dialogs' | 'host' | 'storage' | 'texts' | 'toast'>;

/** How browsers refuse to open their picker while no press is being handled. */
const WITHOUT_PRESS = ['InvalidAccessError', 'InvalidStateError'];

async function pickInBrowser({ broadcasts, dialogs, texts: { t } }: Needs, isPressed: boolean) {
  const pick = () => navigator.mediaDevices.getDisplayMedia(createScreenMediaConstraints());
  const picked = isPressed
    ? await pick().catch((error: unknown) => {
        if (!WITHOUT_PRESS.includes(String(fieldsOf(error).name))) throw error;
      })
    : undefined;
  if (picked) return picked;

  const call = new AbortController();
  broadcasts.on('callControl:callEnded', () => call.abort(), call);
  const question = {
    title: t('views.conference.notification.screenHasBeenMuted'),
    text: t('dialog.screenshare.text.pleaseNote'),
    ok: t('dialog.screenshare.button.share'),
    cancel: t('general.button.cancel'),
  };
  await ask(dialogs, question, { signal: call.signal, multiple: true, kind: 'mustAnswer' });
  return pick();
}

/**
 * Browsers bring their own picker, which they open only in a press. Without a press the person is asked first. In the
 * desktop program the part that gets `screenShare:choose` asks the person.
 */
export async function captureScreen(shell: Needs, isPressed = true): Promise<MediaStream> {
  const { broadcasts, host, storage, toast } = shell;
  if (!host.captureSources) return pickInBrowser(shell, isPressed);
  await new Promise((resolve, reject) => broadcasts.send('screenShare:choose', { resolve, reject }));
  const video: MediaTrackConstraints & { mandatory: object } = {
    mandatory: {
      chromeMediaSource: 'desktop',
      chromeMediaSourceId: storage.data.selectedScreen,
      maxWidth: WIDEST,
      maxFrameRate: FRAME_RATE,
    },
  };
  return navigator.mediaDevices.getUserMedia({ audio: false, video }).catch((error: unknown) => {
    toast.show({ text: 'dialog.screenshare.text.notShared', type: 'error' });
    throw error;
  });
}
