/*
 * Binds work to the sign-in during which it began. `followSignIn` holds one abort signal at a time
 * and ends it at `AUTH:RESET`; `begin` wraps the shell so that requests, toasts and dialogs obey
 * that signal; `createSignInShells` hands out the wrapped shell.
 */
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { services } from '../../../shared/services.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Shell, SignInShell } from '../shell.ts';

/** Returns a function that gives the signal of the present sign-in. */
export function followSignIn(broadcasts: Pick<Broadcasts, 'on'>): () => AbortSignal {
  let life = new AbortController();
  broadcasts.on('AUTH:RESET', () => {
    // Requests end as if they were refused, so that nobody tries again.
    life.abort(new RequestError(401, undefined, 'The sign-in has ended.'));
    life = new AbortController();
  });
  return () => life.signal;
}

function begin(shell: Shell, life: AbortSignal): SignInShell {
  const { dialogs, http, toast } = shell;
  const own: SignInShell = {
    ...shell,
    life,
    http: http.during(life),
    toast: { ...toast, show: (request) => (life.aborted ? () => {} : toast.show(request)) },
    dialogs: {
      ...dialogs,
      show: (dialog, locals, { signal, ...options } = {}) =>
        dialogs.show(dialog, locals, {
          ...options,
          signal: signal ? AbortSignal.any([life, signal]) : life,
        }),
    },
    own: services(() => own),
    ofSignIn: () => own,
  };
  return own;
}

export function createSignInShells(shell: () => Shell, signIn: () => AbortSignal): Shell['ofSignIn'] {
  let own: SignInShell | undefined;
  // The signal marks the sign-in: while it is the same object the wrapped shell is reused, and
  // after a reset the next call builds another.
  return () => (own = own?.life === signIn() ? own : begin(shell(), signIn()));
}
