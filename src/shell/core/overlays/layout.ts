/** What fills the screen of a call: a dialog, the conference below it, or half of each. */
export type Layout = 'dialog' | 'both' | 'conference';

/** What the conference waits for: an answer before anything else, or one that leaves time for the user's own things. */
export type Asking = 'question' | 'request';

interface Situation {
  /** The layout that the person wants. */
  wish?: Layout;
  /** Too small for both at once. */
  isSmall: boolean;
  asking?: Asking;
  /** Any member may have opened it, for all of them. */
  isShared?: boolean;
  /** Neither the conference nor another dialog takes its place. */
  outlastsOthers?: boolean;
  /** Such a dialog stood already when this one opened. */
  mustWait?: boolean;
}

/** Nothing hides a question until it is answered; what made room for it comes back as it was. */
export function layoutOf({ wish = 'dialog', isSmall, ...dialog }: Situation): Layout {
  const { asking, isShared, mustWait, outlastsOthers } = dialog;
  const usual = isSmall && wish === 'both' ? 'dialog' : wish;
  if (mustWait) return 'conference';
  const hidesQuestion = usual === 'dialog' && (asking === 'question' || (asking && isShared));
  if (!hidesQuestion || outlastsOthers) return usual;
  return isSmall ? 'conference' : 'both';
}
