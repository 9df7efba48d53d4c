import type {
  ActionName,
  ConferenceActions,
  Destination,
  Participant,
  SentAction,
} from '../../../protocol/conference.ts';
import { areSameNotes, clashesOf, onTopOf } from '../../../shared/rules/callNotes.ts';
import { state } from '../../../shared/state.ts';
import type { Widgets } from '../../app/widgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice, type ConferenceSlice } from './conferenceSlice.ts';
import { joinAction } from './members.ts';
import { savedNotes } from './notes/callNotes.ts';

type Conference = Pick<ConferenceSlice, 'call' | 'currentParticipant'>;

interface Sight extends Conference {
  /** The participants at whom the action was aimed, as far as they are still in the call. */
  targets: Participant[];
  /**
   * When it was sent: for chat messages, how many like this one stood in the history or were on their way; for a request to
   * record, how many members had declined an earlier one.
   */
  before: number;
}

/** An action whose effect the conference's state shows. */
interface Deed<Params> {
  /** Names what the action decides. A later decision on the same thing replaces it. */
  about(params: Params): string;
  isDone(params: Params, sight: Sight): boolean;
  /** Whether the action shows, opens or takes something, which after a while would come as a surprise. */
  isBrief?(params: Params): boolean;
  /** The action carries a text that somebody wrote, and is sent again however long the line was away. */
  isText?: true;
}

const openFeature = ({ call }: Conference, feature: string) =>
  call.activeArea.features.some(({ name }) => name === feature);

const countOf = (text: string, { call, currentParticipant }: Conference) =>
  call.history.filter(
    ({ user, action }) =>
      user.id === currentParticipant.id && action.name === 'chat' && action.params.message === text,
  ).length;

const refusalsOf = (members: Participant[]) =>
  members.filter(({ live }) => live.metadata.acceptedRecording === false).length;

const DEEDS: { [Name in ActionName]?: Deed<ConferenceActions[Name]> } = {
  mute_session: {
    about: ({ type }) => type,
    isDone: ({ type }, { targets }) => targets.every(({ live }) => live[type].muted),
  },
  unmute_session: {
    about: ({ type }) => type,
    isDone: ({ type, content }, { targets }) =>
      targets.every(({ live }) => live[type].send && !live[type].muted && live[type].content === content),
    isBrief: () => true,
  },
  hand: {
    about: () => 'hand',
    isDone: ({ raise }, { targets }) => targets.every(({ live }) => live.metadata.hand === raise),
    isBrief: ({ raise }) => raise,
  },
  flashlight: {
    about: () => 'flashlight',
    isDone: ({ on }, { targets }) => targets.every(({ live }) => live.metadata.flashlight === on),
    isBrief: ({ on }) => on,
  },
  change_capabilities: {
    about: () => 'capabilities',
    isDone: ({ capabilities: { canUseFlashlight } }, { targets }) =>
      targets.every(({ live }) => live.capabilities?.canUseFlashlight === canUseFlashlight),
  },
  feature: {
    about: ({ feature }) => `feature ${feature}`,
    // This holds also when another member has opened the feature meanwhile: theirs stays.
    isDone: ({ feature, open }, sight) => openFeature(sight, feature) === open,
    isBrief: ({ open }) => open,
  },
  publish_snapshot: {
    about: ({ filename }) => `snapshot ${filename}`,
    isDone: ({ filename }, { targets }) =>
      targets.every(({ live }) => live.files.some(({ name }) => name === filename)),
  },
  request_recording: {
    about: () => 'recording',
    isDone: (_, { targets, before }) =>
      targets.some(({ live: { metadata } }) => metadata.isRequestingRecording || metadata.isRecording) ||
      // Somebody has declined meanwhile.
      refusalsOf(targets) > before,
    isBrief: () => true,
  },
  stop_recording: {
    about: () => 'recording',
    isDone: (_, { targets }) => targets.every(({ live }) => !live.metadata.isRecording),
  },
  kick: {
    about: ({ ids }) => `kick ${ids.join(' ')}`,
    isDone: (_, { targets }) => targets.length === 0,
    isBrief: () => true,
  },
  join_response: {
    about: () => 'join',
    isDone: (_, { targets }) => targets.length === 0,
    isBrief: () => true,
  },
  conference_notes_edit: {
    about: () => 'notes',
    isDone: (_, { call }) => Boolean(call.information.editor),
    isBrief: () => true,
  },
  conference_notes_cancel: {
    about: () => 'notes',
    isDone: (_, { call, currentParticipant }) => call.information.editor !== currentParticipant.name,
  },
  conference_notes_save: {
    about: () => 'notes',
    // This holds also when somebody else was faster: their text stays, and the form shows both.
    isDone({ before, ...notes }, { call }) {
      const saved = savedNotes(call);
      const work = {
        notes: savedNotes({ information: notes }),
        before: before ? savedNotes({ information: before }) : saved,
      };
      return areSameNotes(onTopOf(work, saved).notes, saved) || clashesOf(work, saved).length > 0;
    },
    isText: true,
  },
  hide_history_entry: {
    about: ({ id }) => `entry ${id}`,
    isDone: ({ id }, { call }) => call.history.some((entry) => entry.id === id && entry.isHidden),
  },
  show_history_entry: {
    about: ({ id }) => `entry ${id}`,
    isDone: ({ id }, { call }) => call.history.some((entry) => entry.id === id && !entry.isHidden),
  },
  chat: {
    about: ({ message }) => `chat ${message}`,
    isDone: ({ message }, sight) => countOf(message, sight) > sight.before,
    isText: true,
  },
  update_persistences: {
    about: () => 'read',
    isDone: ({ lastSeenChatMessage }, { currentParticipant }) =>
      currentParticipant.persistences.lastSeenChatMessage >= lastSeenChatMessage,
  },
};

/** In ms. A dead line is usually noticed sooner. */
const SURPRISING_AFTER = 30_000;
/** In ms. After a longer absence the others have gone on, and old actions would disturb them. */
const OUTDATED_AFTER = 120_000;

interface Kept {
  action: SentAction;
  key: string;
  at: number;
  before: number;
  /** The call's history takes no more messages. */
  isRefused?: boolean;
}

export interface UnconfirmedMessage {
  id: string;
  message: string;
  timestamp: string;
  isRefused?: boolean;
}

const deedOf = ({ name }: SentAction) => DEEDS[name] as Deed<unknown> | undefined;

function targetsOf(destination: Destination, { call, currentParticipant: me }: Conference): Participant[] {
  if (destination === 'me') return [me];
  const everybody = [...call.activeArea.participants, ...call.waitingArea.participants];
  if (destination === 'all') return everybody;
  if (destination === 'others') return everybody.filter(({ id }) => id !== me.id);
  return everybody.filter(({ id }) => [destination].flat().includes(id));
}

const isDone = ({ action, before }: Kept, conference: Conference) =>
  deedOf(action)!.isDone(action.params, {
    ...conference,
    before,
    targets: targetsOf(action.destination, conference),
  });

function isWanted({ action, at }: Kept, now: number) {
  const { isBrief, isText } = deedOf(action)!;
  return isText || now - at < (isBrief?.(action.params) ? SURPRISING_AFTER : OUTDATED_AFTER);
}

const REJOIN_ON_IOS_AFTER = 2000;

/**
 * Keeps the actions of this member whose effect the conference's state doesn't show yet. A line can be dead for a while
 * before anybody notices, and what was sent over it is gone. It is sent again when the first state after a reconnection
 * lacks it.
 */
export function createUnconfirmed({
  platformService,
  service,
  shellBridge,
  socketService,
  widgetsStore: { getState, subscribe },
}: Pick<Widgets, 'platformService' | 'service' | 'shellBridge' | 'socketService' | 'widgetsStore'>) {
  const { beforeLeaving, isBehind, isJoined, received, sendConferenceAction, sent, states } =
    service(createConference);
  /** Chat messages that the history doesn't hold yet. */
  const messages = state<UnconfirmedMessage[]>([]);
  const conference = () => conferenceSlice.of(getState());
  let kept: Kept[] = [];

  function keep(next: Kept[]): void {
    if (next.length === kept.length && next.every((entry, place) => entry === kept[place])) return;
    kept = next;
    messages.set(
      kept.flatMap(({ action, at, isRefused }) =>
        action.name === 'chat'
          ? {
              id: action.params.id ?? String(at),
              message: action.params.message,
              timestamp: new Date(at).toISOString(),
              isRefused,
            }
          : [],
      ),
    );
  }

  function note(action: SentAction): void {
    if (!isJoined()) return;
    const key = `${String(action.destination)} ${deedOf(action)!.about(action.params)}`;
    const ahead = kept.filter((entry) => entry.key === key).length;
    const before =
      action.name === 'chat'
        ? countOf(action.params.message, conference()) + ahead
        : refusalsOf(targetsOf(action.destination, conference()));
    keep([...kept, { action, key, at: Date.now(), before }]);
  }

  /** Forgets the actions whose effect the state shows. Decisions on the same thing show one after the other. */
  function compare(): void {
    if (kept.length === 0 || !isJoined()) return;
    const open = new Set<string>();
    const isOpen = (entry: Kept) => {
      if (!open.has(entry.key) && isDone(entry, conference())) return false;
      open.add(entry.key);
      return true;
    };
    keep(kept.filter(isOpen));
  }

  function repeatLost(): void {
    const last = new Map(kept.map((entry) => [entry.key, entry]));
    const isLost = (entry: Kept) =>
      entry.isRefused ||
      ((entry.action.name === 'chat' || last.get(entry.key) === entry) &&
        isWanted(entry, Date.now()) &&
        !isDone(entry, conference()));
    keep(kept.filter(isLost));
    repeat(kept.flatMap(({ action, isRefused }) => (isRefused ? [] : action)));
  }

  function repeat(actions: SentAction[]): void {
    const timestamp = new Date().toISOString();
    const { callID } = conference().call;
    for (const action of actions)
      socketService.emit('conference:action-request', { callID, action: { ...action, timestamp } });
  }

  /** Whether the member has closed a feature that the state still lists. */
  function isClosing(feature: string): boolean {
    const last = kept.findLast(({ key }) => key === `me feature ${feature}`)?.action;
    return last?.name === 'feature' && !last.params.open;
  }

  function rejoinFeatures(): void {
    if (!isJoined()) return;
    const { call, currentParticipant } = conference();
    for (const feature of call.activeArea.features)
      if (!isClosing(feature.name)) sendConferenceAction(joinAction(feature, currentParticipant));
  }

  beforeLeaving(() => {
    const { callID } = conference().call;
    const actions = kept.flatMap(({ action, isRefused }) =>
      action.name === 'chat' && !isRefused ? action : [],
    );
    if (actions.length > 0) shellBridge.send('conference:unheard', { callID, actions });
    // The shell repeats them on the next line only. This one is back, and they still waited for the state.
    if (isBehind() && socketService.isConnected) repeat(actions);
    keep([]);
  });

  for (const name of Object.keys(DEEDS) as ActionName[]) sent.on(name, note);
  subscribe(compare);
  received.on('error', ({ params }) => {
    const isMeant = ({ action }: Kept) => action.name === 'chat' && action.params.id === params.id;
    if (params.action === 'chat' && params.id)
      keep(kept.map((entry) => (isMeant(entry) ? { ...entry, isRefused: true } : entry)));
  });
  states.on('caughtUp', () => {
    repeatLost();
    if (platformService.isIOS()) setTimeout(rejoinFeatures, REJOIN_ON_IOS_AFTER);
    else rejoinFeatures();
  });

  return { messages };
}
