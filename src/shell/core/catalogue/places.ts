import type { ComponentType } from 'react';

/** Where the frame shows what features put into it. `lazyPart` keeps a content off the first page. */
export interface Places {
  /** Parts that are drawn above every page, in a call too. They show themselves when they have something to say. */
  abovePages: ComponentType[];
  /** Marks at the chat's entry in the bottom bar. */
  atChatEntry: ComponentType[];
  /** Marks at the person's picture, in the top bar and in the menu. */
  atPicture: ComponentType[];
  /** Links below the person's name in the menu. */
  belowName: ComponentType[];
  /** The last line of whatever covers a page. */
  lastLine: ComponentType[];
  /** The panel that the bell opens; in the page only while that is open. */
  notificationPanel: ComponentType[];
}
