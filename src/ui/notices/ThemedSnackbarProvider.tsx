/*
 * Shows short messages that go away by themselves. The provider lays its own `notify` over the kit
 * around it; a call from its children adds an entry to its state, which is drawn in the stack of
 * its edge. Each message counts down its own time and then has its entry taken out by id. A stack
 * is mounted only while its edge has entries.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { KitContext, useKit, type Kit } from '../kit.ts';
import { placeToast } from './placeToast.ts';

import './notice.css';

interface Snackbar {
  id: number;
  text: string;
  kind: Parameters<Kit['notify']>[1];
  edge: 'top' | 'bottom';
  time: number;
}

const DEFAULT_TIME = 5000;

const icons = { success: 'check_circle', error: 'error', warning: 'warning', info: 'info', default: '' };

/**
 * Shared by all providers, so no id comes twice: it is the React key and the handle for removal.
 */
let latest = 0;

/** A place for short messages, `maxSnack` of them at once. Whatever is in it sends them with the kit's `notify`. */
export function ThemedSnackbarProvider({ maxSnack, children }: { maxSnack: number; children: ReactNode }) {
  const kit = useKit();
  const [snackbars, setSnackbars] = useState<Snackbar[]>([]);
  const ownKit = useMemo<Kit>(
    () => ({
      ...kit,
      notify(text, kind, { edge = 'bottom', time = DEFAULT_TIME } = {}) {
        // A repeat gets a new id, so it is mounted anew at the end with its full time. Past the
        // limit the oldest goes: with a `maxSnack` of 2, A, B and C leave B and C.
        const snackbar = { id: ++latest, text, kind, edge, time };
        // A message that is repeated stands there once.
        setSnackbars((shown) => [...shown.filter((one) => one.text !== text), snackbar].slice(-maxSnack));
      },
    }),
    [kit, maxSnack],
  );
  const remove = (id: number) => setSnackbars((shown) => shown.filter((one) => one.id !== id));

  return (
    <KitContext value={ownKit}>
      {children}
      {(['top', 'bottom'] as const).map((edge) => {
        const here = snackbars.filter((one) => one.edge === edge);
        return here.length > 0 && <Stack key={edge} edge={edge} snackbars={here} onEnd={remove} />;
      })}
    </KitContext>
  );
}

interface StackProps {
  edge: 'top' | 'bottom';
  snackbars: Snackbar[];
  onEnd(id: number): void;
}

/** The snackbars of one edge move together. */
function Stack({ edge, snackbars, onEnd }: StackProps) {
  const stack = useRef<HTMLDivElement>(null);
  // The returned function ends the repeated placing once the stack is unmounted.
  useLayoutEffect(() => placeToast(stack.current!, { edge }), [edge]);
  return (
    <div ref={stack} className={`snackbars at-${edge}`}>
      {snackbars.map((snackbar) => (
        <Message key={snackbar.id} {...snackbar} onEnd={() => onEnd(snackbar.id)} />
      ))}
    </div>
  );
}

function Message({ text, kind, time, onEnd }: Snackbar & { onEnd(): void }) {
  // `onEnd` is a new function whenever the stack is drawn. As a dependency it would restart the
  // countdown each time another message comes or goes.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Nobody reads a page that is out of sight.
    const count = () => {
      clearTimeout(timer);
      // The full time starts over: a message of 5000 ms, hidden after 4000, stays another 5000 on
      // return.
      if (!document.hidden) timer = setTimeout(end, time);
    };
    count();
    document.addEventListener('visibilitychange', count);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', count);
    };
  }, [time]);

  return (
    <div role="alert" className={`notice appears is-${kind}`}>
      {icons[kind] && <Icon name={icons[kind]} />}
      <span>{text}</span>
    </div>
  );
}
