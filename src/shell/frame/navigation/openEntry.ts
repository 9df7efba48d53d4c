import type { Shell } from '../../core/shell.ts';
import { targetOf } from './navigation.ts';

type Needs = Pick<Shell, 'auth' | 'broadcasts' | 'callControl' | 'feature' | 'logger' | 'panels'>;

/** What the menu does for an entry; most just open. */
export function openEntry(shell: Needs, id: string, signOut: () => void): void {
  const { auth, broadcasts, callControl, feature, logger, panels } = shell;
  panels.close();

  const actions: Record<string, () => unknown> = {
    LOGOUT: signOut,
    BROWSER_SCREEN_SHARE: () => callControl.shareScreen().catch(logger.error),
    EMPTY_WHITEBOARD: () => broadcasts.send('callControl:START:whiteboard:empty'),
    INFORMATION_CENTER: () => feature.open(id, { data: null }, true),
    // During a call the chat comes to the conference.
    CHAT: () => feature.open(id, undefined, feature.isActive('CONFERENCE')),
  };
  const open = actions[id] ?? (() => feature.open(targetOf(id, auth.getRole())));
  open();
}
