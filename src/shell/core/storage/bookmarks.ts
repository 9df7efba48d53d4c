import type { Bookmark, Bookmarks } from '../../../protocol/bridge.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Router } from '../router/router.ts';

export interface ShellBookmarks extends Bookmarks {
  /** Lets a feature's screens, or one of them, begin anew: it is opened from a menu, or its dialog was closed. */
  forget(name: string): void;
}

interface Needs {
  broadcasts: Pick<Broadcasts, 'on'>;
  router: Pick<Router, 'has'>;
}

/** The names of screens begin with the id of their feature. */
const featureOf = (screen: string) => screen.split(' ', 1)[0]!;

/** Keeps the places of both applications' screens, because a frame goes with its page. */
export function createBookmarks({ broadcasts, router }: Needs): ShellBookmarks {
  const bookmarks = new Map<string, Bookmark>();
  /** What a call, or a file that is shared in it, has taken away. It waits for its person, however they come back to it. */
  const interrupted = new Set<string>();
  const isPage = (feature: string) => router.has(feature) || router.has(feature.toLowerCase());
  /** The page with a place of its own that was opened last. */
  let page = '';

  function interrupt() {
    for (const screen of bookmarks.keys())
      if (featureOf(screen) === page || !isPage(featureOf(screen))) interrupted.add(screen);
  }
  broadcasts.on('callControl:callEstablished', interrupt);
  // It also closes the dialogs that were opened in it.
  broadcasts.on('callControl:callEnded', interrupt);
  // The shared file takes the catalogue's place.
  broadcasts.on('products:share-file-in-conference', interrupt);
  broadcasts.on('AUTH:RESET', () => {
    bookmarks.clear();
    interrupted.clear();
  });

  return {
    find(screen) {
      if (isPage(featureOf(screen))) page = featureOf(screen);
      interrupted.delete(screen);
      return bookmarks.get(screen);
    },
    keep(screen, changes) {
      // What was made in a frame would keep the whole frame in memory.
      bookmarks.set(screen, { ...bookmarks.get(screen), ...structuredClone(changes) });
    },
    forget(name) {
      for (const screen of bookmarks.keys())
        if (`${screen} `.startsWith(`${name} `) && !interrupted.has(screen)) bookmarks.delete(screen);
    },
  };
}
