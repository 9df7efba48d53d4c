/** For tests. */
import type { Bookmark, Bookmarks } from '../../protocol/bridge.ts';

/** Remembers how screens were left, also after the frame or the page in which a test has drawn them. */
export function keepBookmarks(): Bookmarks {
  const kept = new Map<string, Bookmark>();
  return {
    find: (name) => kept.get(name),
    keep: (name, changes) => void kept.set(name, { ...kept.get(name), ...structuredClone(changes) }),
  };
}
