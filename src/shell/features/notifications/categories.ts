import type {
  NotificationCategory,
  NotificationOf,
  NotificationRecord,
} from '../../../protocol/notifications.ts';
import { writeDate, writeTime } from '../../../shared/dates.ts';
import { shownName } from '../../core/call/partyOf.ts';
import type { Shell } from '../../core/shell.ts';
import type { Texts } from '../../core/texts/texts.ts';
import { createChatDialogs } from '../chat/chatDialogs.ts';
import { createChatService } from '../chat/chatService.ts';
import { createFilemanagerService } from '../files/filemanagerService.ts';
import { createParticipantsService } from '../participants/participantsService.ts';
import { chatWords } from './chatWords.ts';

type Words = Pick<Texts, 't' | 'language'>;

export interface NotificationWords {
  title: string;
  description: string;
  /** The usual one is that of the description's first letter. */
  direction?: string;
}

/** What the actions open. */
export type Targets = Pick<
  Shell,
  'auth' | 'callControl' | 'dialogs' | 'feature' | 'rcMessenger' | 'router' | 'service'
>;

interface Action<Notification> {
  text: string;
  /** False while there is nothing to open for this person. */
  isOffered(notification: Notification, targets: Targets): boolean;
  /** False when it did not open. */
  run(notification: Notification, targets: Targets): unknown;
  /** It begins a call, so it has to wait until the running one is over. */
  startsCall?: true;
  /** It rings somebody. During a call in which the person is alone, it invites them into that call. */
  isRing?: true;
  /** A tap on a notice is too little for it: only its own button starts it. */
  isDeliberate?: true;
  /** Nothing is left to do then, so the notification goes; any other only counts as read. */
  isFinal?: true;
}

interface Category<Notification> {
  icon: string;
  color?: string;
  /** Null when there is nothing to tell. */
  words(notification: Notification, words: Words): NotificationWords | null;
  /** What has the same key stands together in the notification centre. */
  group(notification: Notification): string;
  /** Whether a new one is worth an interruption right now. */
  isNews?(notification: Notification, targets: Targets): boolean;
  /** Whether the page itself shows it, so that a pop-up would only say it again. */
  isOnPage?(targets: Targets): boolean;
  action?: Action<Notification>;
}

const dayOf = (text: string) => {
  const date = new Date(text);
  return `${date.getUTCDate()}.${date.getUTCMonth() + 1}.${date.getUTCFullYear()}`;
};

const byDay = ({ category, date }: NotificationRecord) => `${category}/${dayOf(date)}`;

const partner = (metadata: { partner?: { name?: string } }) => ({
  partner: metadata.partner?.name || '[Deleted User]',
});

function dateAndTime(text: string, { language }: Words): string {
  const date = new Date(text);
  return `${writeDate(date, language.get())} - ${writeTime(date, language.get())}`;
}

/** The usual words: a title and a sentence, both with the same values. */
const say =
  <Metadata>(
    title: string,
    text: string,
    valuesOf: (metadata: Metadata, words: Words) => Record<string, string>,
  ) =>
  ({ metadata }: { metadata: Metadata }, words: Words): NotificationWords => {
    const values = valuesOf(metadata, words);
    return { title: words.t(title, values), description: words.t(text, values) };
  };

type ScheduledCall = NotificationOf<'scheduled_call_active' | 'scheduled_call_started'>;

const ownInvitation = ({ metadata }: ScheduledCall, { auth }: Targets) =>
  [metadata.invitations].flat().find((one) => one?.user?._id === auth.getCurrentUser()._id);

const isElsewhere = ({ metadata }: { metadata: { call?: string } }, { callControl }: Targets) =>
  !metadata.call || metadata.call !== callControl.getCallID();

const joinScheduledCall: Action<ScheduledCall> = {
  text: 'views.notifications.service.action.join',
  startsCall: true,
  isOffered: (notification, targets) =>
    targets.feature.isEnabled('SCHEDULING_JOIN') &&
    isElsewhere(notification, targets) &&
    ownInvitation(notification, targets) !== undefined,
  run(notification, targets) {
    const joinID = `${notification.metadata.call}/${ownInvitation(notification, targets)?.inviteID}`;
    const lobby = `/join/${joinID}`;
    // The agenda has opened it already. A second one would take back the request that was sent from there.
    if (targets.router.screens.current() === lobby) return targets.rcMessenger.send('route', lobby);
    return targets.feature.open('SCHEDULING_JOIN', { joinID, autoJoin: true });
  },
};

const showSchedule: Action<unknown> = {
  text: 'views.notifications.service.action.show',
  isOffered: (_, { feature }) => feature.getFeature('SCHEDULING').isAccessable(),
  run(_, { feature, rcMessenger }) {
    // The page may be open already.
    rcMessenger.send('scheduling:outdated');
    return feature.open('SCHEDULING');
  },
};

const isModel = ({ metadata }: NotificationOf<'file'>) =>
  metadata.file?.contentType === 'application/octet-stream';

/** Everything about each kind of notification. */
const notificationCategories: {
  [Name in NotificationCategory]: Category<NotificationOf<Name>>;
} = {
  chat: {
    icon: 'communication:chat',
    words: ({ metadata }, { t }) => chatWords(metadata.msg, t),
    group: ({ category, metadata }) => `${category}/${metadata.msg?.chat?._id}`,
    isNews: ({ metadata: { msg }, user }, { feature, service }) =>
      feature.getFeature('CHAT').isAccessable() &&
      msg?.from?._id !== user?._id &&
      !service(createChatService).isSeen(msg?.chat?._id) &&
      !service(createChatService).isMuted(msg?.chat),
    action: {
      text: 'views.notifications.service.action.reply',
      isOffered: (_, { feature }) => feature.getFeature('CHAT').isAccessable(),
      run: ({ metadata: { msg } }, { service }) =>
        msg && service(createChatDialogs).openChatDialogWithMessage(msg),
    },
  },
  file: {
    icon: 'content:content_copy',
    words: say(
      'views.notification.directive.sharedFileTitle',
      'views.notification.directive.sharedFileText',
      partner,
    ),
    group: byDay,
    action: {
      text: 'views.notifications.service.action.openFile',
      isOffered: (notification, { feature }) =>
        isModel(notification)
          ? feature.getFeature('CAD_MANAGER').isAccessable()
          : Boolean(notification.metadata.file),
      run(notification, { feature, service }) {
        const { file } = notification.metadata;
        // The picture of a scene leads nowhere. The library has its way into the viewer.
        const isScene = file?.metadata?.cadScene === true && feature.getFeature('CAD_MANAGER').isAccessable();
        if (isScene || isModel(notification)) return feature.open('CAD_MANAGER', undefined, true);
        if (!file) return false;
        service(createFilemanagerService).showPreview({ file, callReference: false }, true);
      },
    },
  },
  info: {
    icon: 'action:info',
    words: ({ title, description }, { t }) => ({ title: title ?? '', description: t(description ?? '') }),
    group: ({ id, date }) => `${id}/${dayOf(date)}`,
  },
  missed_call: {
    icon: 'communication:call_missed',
    color: 'var(--color-error)',
    words: say(
      'views.notification.service.missedCallTitle',
      'views.notification.service.missedCallText',
      partner,
    ),
    group: ({ category, metadata, date }) => `${category}/${metadata.partner?.id}/${dayOf(date)}`,
    action: {
      text: 'views.notifications.service.action.call',
      startsCall: true,
      isRing: true,
      isOffered: ({ metadata }) => Boolean(metadata.partner),
      run: ({ metadata: { partner } }, { callControl }) =>
        partner && callControl.openDialogAndCallUser({ name: partner.name, email: partner.id }),
    },
  },
  conference_invite: {
    icon: 'notification:phone_in_talk',
    color: 'var(--color-warn)',
    words: say(
      'views.notification.service.conferenceInviteTitle',
      'views.notification.service.conferenceInviteText',
      partner,
    ),
    group: byDay,
    isNews: isElsewhere,
    action: {
      text: 'views.notifications.service.action.accept',
      startsCall: true,
      isFinal: true,
      isOffered: (notification, targets) =>
        targets.feature.isEnabled('JOIN') &&
        Boolean(notification.metadata.call) &&
        isElsewhere(notification, targets),
      run: ({ metadata: { call, inviteID } }, { feature }) =>
        feature.open('JOIN', { joinID: `${call}/${inviteID}`, role: 'receiver', autoJoin: true }),
    },
  },
  scheduled_call_active: {
    icon: 'action:schedule',
    color: 'var(--color-info)',
    words: say(
      'views.notification.service.scheduledCallTitle',
      'views.notification.service.scheduledCallActiveText',
      ({ title, date }, words) => ({ title, date: dateAndTime(date, words) }),
    ),
    group: byDay,
    isNews: isElsewhere,
    action: joinScheduledCall,
  },
  scheduled_call_started: {
    icon: 'action:schedule',
    color: 'var(--color-success)',
    words: say(
      'views.notification.service.scheduledCallTitle',
      'views.notification.service.scheduledCallStartedText',
      ({ title }) => ({ title }),
    ),
    group: byDay,
    isNews: isElsewhere,
    action: joinScheduledCall,
  },
  scheduled_call_invite: {
    icon: 'action:schedule',
    words: say(
      'views.notification.service.scheduledCallTitle',
      'views.notification.service.scheduledCallInviteText',
      ({ date }, words) => ({ date: dateAndTime(date, words) }),
    ),
    group: byDay,
    action: showSchedule,
  },
  scheduled_call_updated: {
    icon: 'action:schedule',
    words: say(
      'views.notification.service.scheduledCallTitle',
      'views.notification.service.scheduledCallUpdatedText',
      ({ title }) => ({ title }),
    ),
    group: byDay,
    action: showSchedule,
  },
  scheduled_call_cancelled: {
    icon: 'action:schedule',
    words: say(
      'views.notification.service.scheduledCallTitle',
      'views.notification.service.scheduledCallCancelledText',
      ({ title }) => ({ title }),
    ),
    group: byDay,
    // There is nothing left to show: having read it is all.
    action: { ...showSchedule, run: () => true },
  },
  join_request: {
    icon: 'action:info',
    words: say(
      'views.notification.service.joinRequestTitle',
      'views.notification.service.joinRequestText',
      ({ inquirer }, { t }) => ({
        inquirer: shownName(t, inquirer?.user?.name || inquirer?.user?.email || '[Unknown]'),
      }),
    ),
    group: byDay,
    isNews: ({ metadata: { inquirer } }, { callControl }) =>
      !inquirer?.callID || inquirer.callID === callControl.getCallID(),
    isOnPage: ({ callControl, dialogs }) => callControl.getCallID() !== '' && !dialogs.sight().isPageCovered,
    action: {
      text: 'views.notifications.service.action.acceptJoinRequest',
      isDeliberate: true,
      isFinal: true,
      isOffered: ({ metadata: { inquirer } }, { callControl }) =>
        Boolean(inquirer?.user?.email) &&
        (inquirer?.callID ?? callControl.getCallID()) === callControl.getCallID(),
      run: ({ metadata: { inquirer } }, { service }) =>
        service(createParticipantsService).accept(inquirer?.user?.email ?? ''),
    },
  },
};

/** Undefined for what isn't shown, such as a call that rings by itself. */
export const categoryOf = ({ category }: NotificationRecord): Category<NotificationRecord> | undefined =>
  // Each record meets the entry of its own category.
  Object.hasOwn(notificationCategories, category) ? notificationCategories[category] : undefined;

export const wordsOf = (notification: NotificationRecord, words: Words): NotificationWords | null =>
  categoryOf(notification)?.words(notification, words) ?? null;
