import { UNREGISTERED_NAME, type Party } from '../../../protocol/connection.ts';
import { sayOf } from '../../../shared/texts/texts.ts';
import type { Shell } from '../../core/shell.ts';

const PERSON = 'social:person';
const CAMERA = 'image:photo_camera';
const CLAIM = 'av:switch_video';

const MUTED = new Map<unknown, string>([
  ['INFOSENDERMUTED', 'views.conference.notification.cameraHasBeenMuted'],
  ['INFOSCREENMUTED', 'views.conference.notification.screenHasBeenMuted'],
]);

/** Says in a word what happens in the call. */
export function tellNotices(
  {
    auth,
    broadcasts,
    callControl,
    texts,
    toast,
  }: Pick<Shell, 'auth' | 'broadcasts' | 'callControl' | 'texts' | 'toast'>,
  signal: AbortSignal,
): void {
  const on: typeof broadcasts.on = (name, listener) => broadcasts.on(name, listener, { signal });
  const say = (text: string, icon?: string) => toast.show({ text, icon });
  const named = ({ id, name }: Party) =>
    `${name === UNREGISTERED_NAME ? texts.t('views.participants.name.unregisteredUser') : name} (${id})`;
  function nameOf(id: string) {
    const member = callControl.getCallMembers().find((one) => one.id === id);
    return member ? named(member) : id;
  }
  const tell = (who: string, text: string, icon = PERSON) => say(sayOf(who, texts.t(text)), icon);

  on('callControl:userJoined', (member) => {
    if (member.name === auth.getCurrentUser().name || callControl.isOwn(member)) return;
    tell(named(member), 'views.conference.notification.userJoinedCall');
  });
  on('callControl:BYE:conference', ({ from }) =>
    tell(from.name || 'Partner', 'views.conference.notification.userLeftCall'),
  );
  on('callControl:userDisconnect', ({ id }) =>
    tell(nameOf(id), 'views.conference.notification.userDisconnected'),
  );
  on('callControl:userReconnected', ({ id }) =>
    tell(nameOf(id), 'views.conference.notification.userReconnected'),
  );
  on('callControl:cameraClaimed', () => say('views.conference.notification.cameraClaimed', CLAIM));
  on('callControl:cameraHasBeenClaimed', () =>
    say('views.conference.notification.cameraHasBeenClaimed', CLAIM),
  );
  on('callControl:triggeredSnapshot', (from) =>
    tell(named(from), 'views.conference.notification.triggeredSnapshot', CAMERA),
  );
  on('callControl:savedSnapshot', (from) =>
    tell(named(from), 'views.conference.notification.savedSnapshot', CAMERA),
  );
  on('remoteSettings:cancelRemoteSnapshot', () =>
    say('views.conference.notification.cancelledRemoteSnapshot', CAMERA),
  );
  on('callControl:MESSAGE:conference', ({ body }) => {
    const text = MUTED.get(body);
    if (text) say(text);
  });
}
