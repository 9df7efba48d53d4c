import { state } from '../../../shared/state.ts';
import type { AppEvent } from '../../core/appEvents.ts';
import type { Shell } from '../../core/shell.ts';

const PATIENCE = 2000;

/**
 * Says that the line is gone, once it is gone for a while, or that the server owes an answer. Once
 * closed, it is a thin bar for the rest of the run.
 */
export function createOfflineNotice({
  app,
  http,
  socket,
  storage,
}: Pick<Shell, 'app' | 'http' | 'socket' | 'storage'>) {
  const shown = state<'nothing' | 'notice' | 'bar'>('nothing');
  let timer: ReturnType<typeof setTimeout> | undefined;

  const show = () => {
    if (shown.get() === 'nothing') shown.set(storage.states.showOfflineDialog ? 'notice' : 'bar');
  };
  const wait = () => {
    if (!app.state.asleep) timer ??= setTimeout(show, PATIENCE);
  };
  const hide = () => {
    clearTimeout(timer);
    timer = undefined;
    if (!http.isUnanswered.get()) shown.set('nothing');
  };
  // A phone app takes its connection away when it sleeps. After that the line has its time to come back.
  const sleep = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  // The network may be another one, on which the server can't be reached. A sign-in counts as `reconnect`, too.
  const comeOnline = () => {
    hide();
    if (!socket.connected) wait();
  };
  const followAnswers = () => {
    if (http.isUnanswered.get()) show();
    else if (timer === undefined) hide();
  };
  // `line` waits for the server to know this client; the notice speaks of the connection only.
  const reactions: [AppEvent, () => void][] = [
    ['disconnect', wait],
    ['offline', wait],
    ['connect', hide],
    ['reconnect', comeOnline],
    ['online', comeOnline],
    ['pause', sleep],
    ['resume', comeOnline],
  ];

  return {
    shown,
    /** Listens until the returned function is called. */
    start() {
      for (const [name, react] of reactions) app.onEvent(name, react);
      if (app.state.offline || !socket.connected) wait();
      followAnswers();
      const forget = http.isUnanswered.watch(followAnswers);
      return () => {
        forget();
        for (const [name, react] of reactions) app.removeEvent(name, react);
        hide();
      };
    },
    toggle() {
      if (shown.get() === 'notice') {
        storage.states.showOfflineDialog = false;
        shown.set('bar');
      } else {
        shown.set('notice');
      }
    },
  };
}
