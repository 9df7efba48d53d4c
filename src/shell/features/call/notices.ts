import type { Party } from '../../../protocol/connection.ts';
import { sayOf } from '../../../shared/texts/texts.ts';
import { shownName } from '../../core/call/partyOf.ts';
import type { Shell } from '../../core/shell.ts';

const PERSON = 'social:person';
const CAMERA = 'image:photo_camera';
const CLAIM = 'av:switch_video';

/** Says in a word what happens in the call. Who joins or leaves, and who shows a picture, the conference screen tells. */
export function tellNotices(
  { broadcasts, callControl, texts, toast }: Pick<Shell, 'broadcasts' | 'callControl' | 'texts' | 'toast'>,
  signal: AbortSignal,
): void {
  const on: typeof broadcasts.on = (name, listener) => broadcasts.on(name, listener, { signal });
  const say = (text: string, icon?: string) => toast.show({ text, icon });
  const named = ({ id, name }: Party) => `${shownName(texts.t, name)} (${id})`;
  function nameOf(id: string) {
    const member = callControl.getCallMembers().find((one) => one.id === id);
    return member ? named(member) : id;
  }
  const tell = (who: string, text: string, icon = PERSON) => say(sayOf(who, texts.t(text)), icon);

  on('callControl:userDisconnect', ({ id }) =>
    tell(nameOf(id), 'views.conference.notification.userDisconnected'),
  );
  on('callControl:userReconnected', ({ id }) =>
    tell(nameOf(id), 'views.conference.notification.userReconnected'),
  );
  on('callControl:cameraClaimed', () => say('views.conference.notification.cameraClaimed', CLAIM));
  on('callControl:triggeredSnapshot', (from) =>
    tell(named(from), 'views.conference.notification.triggeredSnapshot', CAMERA),
  );
  on('callControl:savedSnapshot', (from) =>
    tell(named(from), 'views.conference.notification.savedSnapshot', CAMERA),
  );
  on('remoteSettings:cancelRemoteSnapshot', () =>
    say('views.conference.notification.cancelledRemoteSnapshot', CAMERA),
  );
}
