import { useEffect, useState } from 'react';

import { useWidgets } from '../../../app/useWidgets.ts';

/** Safari before 16.4 has these names only; an iPhone has none. */
interface Page extends Document {
  webkitFullscreenElement?: Element | null;
  webkitExitFullscreen?(): void;
  documentElement: HTMLElement & { webkitRequestFullscreen?(): void };
}

const page: Page = document;

const isOnFullscreen = () => Boolean(page.fullscreenElement ?? page.webkitFullscreenElement);

async function follow(enabled: boolean) {
  if (enabled === isOnFullscreen()) return;
  const root = page.documentElement;
  try {
    if (enabled) await (root.requestFullscreen?.() ?? root.webkitRequestFullscreen?.());
    else await (page.exitFullscreen?.() ?? page.webkitExitFullscreen?.());
  } catch {
    // Where the browser refuses, the shell still hides its bars.
  }
}

export interface Fullscreen {
  fullscreenEnabled: boolean;
  setFullscreen(enabled: boolean): void;
}

/** The whole screen for a run, until it is left. `message` asks the page around the frame to hide its bars. */
export function useFullscreen(
  message: 'instructions:set-fullscreen' | 'training:set-fullscreen',
): Fullscreen {
  const { shellBridge } = useWidgets();
  const [fullscreenEnabled, setEnabled] = useState(false);

  // The platform's own means end it, and a call that rings interrupts it.
  useEffect(() => {
    const life = new AbortController();
    const look = () => {
      // A video may have the screen for itself too.
      const isWhole = page.fullscreenElement === page.documentElement;
      if (fullscreenEnabled ? isOnFullscreen() : !isWhole) return;
      setEnabled(!fullscreenEnabled);
      shellBridge.send(message, { enabled: !fullscreenEnabled });
    };
    for (const event of ['fullscreenchange', 'webkitfullscreenchange']) {
      page.addEventListener(event, look, { signal: life.signal });
    }
    return () => life.abort();
  }, [fullscreenEnabled, shellBridge, message]);

  useEffect(
    () => () => {
      void follow(false);
      shellBridge.send(message, { enabled: false });
    },
    [shellBridge, message],
  );

  return {
    fullscreenEnabled,
    setFullscreen(enabled) {
      void follow(enabled);
      setEnabled(enabled);
      shellBridge.send(message, { enabled });
    },
  };
}
