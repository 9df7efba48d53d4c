import { loadCode } from '../../../shared/loadCode.ts';
import { isOutgoing, type Ringing } from '../../core/call/signalling.ts';
import type { Shell } from '../../core/shell.ts';

const loadDialogs = () => loadCode(() => import('./showRinging.ts'));

function dialogOf(ringing: Ringing) {
  if (ringing.phase === 'ringing') return 'incoming';
  return isOutgoing(ringing) ? 'outgoing' : undefined;
}

function soundOf({ phase }: Ringing) {
  if (phase === 'ringing') return 'ringtone';
  return ['calling', 'waking', 'woken', 'refused'].includes(phase) ? 'outgoing_call' : undefined;
}

/** Lets the person hear and see a call for exactly as long as it rings. */
export function followRinging(shell: Shell): void {
  const { auth, callControl, lateCode, pages, platform, router, sound } = shell;

  /** Gives each stretch of time in which `read` says the same a life of its own. */
  function follow<Value>(
    read: (ringing: Ringing) => Value | undefined,
    begin: (value: Value, signal: AbortSignal) => void,
  ) {
    let current: Value | undefined;
    let life: AbortController | undefined;
    callControl.ringing.watch(() => {
      const value = read(callControl.ringing.get());
      if (value === current) return;
      current = value;
      life?.abort();
      life = new AbortController();
      if (value) begin(value, life.signal);
    });
  }

  follow(soundOf, (name, signal) => {
    sound.play(name, { loop: true });
    signal.addEventListener('abort', () => sound.stop(name));
  });

  follow(dialogOf, async (dialog, signal) => {
    try {
      const { showIncomingCall, showOutgoingCall } = await loadDialogs();
      if (!signal.aborted) await (dialog === 'incoming' ? showIncomingCall : showOutgoingCall)(shell, signal);
    } catch (error) {
      lateCode.fail(error);
    }
    // A call that nobody can see must not ring on.
    if (!signal.aborted)
      (dialog === 'incoming' ? callControl.declineCall : callControl.sendCallInviteCancel)();
  });

  let isPrepared = false;
  router.after(() => {
    if (isPrepared || !auth.isLoggedIn() || auth.isAdmin()) return;
    isPrepared = true;
    // This loads after the page that is being drawn. A failure shows when somebody rings.
    setTimeout(() => {
      // The call's page and tools too: by the time somebody rings, a new build may have taken them away.
      loadDialogs()
        .then(() => pages.load('conference'))
        .then(() => import('../call/laterTools.ts'))
        .then(async ({ fetchTools, fetchWayOut }) => {
          await fetchWayOut();
          const end = fetchTools(platform);
          // A call needs the line, and fetches them by itself later.
          if (end) callControl.ringing.watch(end);
        })
        .catch(() => {});
      const ringtone = sound.getAudioElement('ringtone');
      if (ringtone) ringtone.preload = 'auto';
    }, 500);
  });
}
