import type { Frame, JSHandle, Page } from 'playwright-core';

import type { Shell } from '../../src/shell/core/shell.ts';
import type { Route } from '../../src/widgets/app/addresses/routes.ts';
import type { Widgets } from '../../src/widgets/app/widgets.ts';

interface Drawn {
  memoizedProps: Record<string, unknown> | null;
  child: Drawn | null;
}

/** Runs in the page: React keeps what each part was drawn with. */
function findProp([root, name]: [string, string]): unknown {
  const element = document.querySelector(root)!;
  const key = Object.keys(element).find((key) => key.startsWith('__reactContainer$'))!;
  const container = (element as unknown as Record<string, { stateNode: { current: Drawn } }>)[key]!;
  let part: Drawn | null = container.stateNode.current;
  while (part && !(name in (part.memoizedProps ?? {}))) part = part.child;
  return part?.memoizedProps?.[name];
}

/** The client's own services: what is open to this person, and the way there. */
export const shellOf = (page: Page) => page.evaluateHandle(findProp as () => Shell, ['.app', 'shell']);

/** Resolves when the shell begins to play this sound. */
export const plays = (shell: JSHandle<Shell>, name: string) =>
  shell.evaluate(
    ({ sound }, name) =>
      new Promise<void>((hear) => {
        const player = sound.getAudioElement(name);
        if (player) player.addEventListener('playing', () => hear(), { once: true });
      }),
    name,
  );

/** All screens that the embedded app has. */
export const screensOf = (frame: Frame) =>
  frame.evaluateHandle(findProp as () => Route[], ['.react-root', 'routes']);

export const widgetsOf = (frame: Frame) =>
  frame.evaluateHandle(findProp as () => Widgets, ['.react-root', 'value']);
