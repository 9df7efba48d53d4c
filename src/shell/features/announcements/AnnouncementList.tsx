import type { CSSProperties, ReactNode } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { useVisibleRows, scaledToFont } from '../../../ui/hooks/useVisibleRows.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';

interface AnnouncementListProps {
  announcements: AnnouncementRecord[];
  children(announcement: AnnouncementRecord): ReactNode;
}

const ENTRY_HEIGHT = 88;
/** On a narrow screen the buttons stand below the words. */
const NARROW_ENTRY_HEIGHT = 204;
const GAP = 8;

/** Entries of one height, drawn as they scroll into view. */
export function AnnouncementList({ announcements, children }: AnnouncementListProps) {
  const { width, height } = useWindowSize();
  const entryHeight = scaledToFont(width < 600 ? NARROW_ENTRY_HEIGHT : ENTRY_HEIGHT);
  const { first, end, above, below, onScroll } = useVisibleRows(
    announcements.length,
    entryHeight + GAP,
    height,
  );
  const style = { '--entry-height': `${entryHeight}px`, gap: GAP, paddingTop: above, paddingBottom: below };
  return (
    <div className="announcement-admin-list" onScroll={onScroll}>
      <ul style={style as CSSProperties}>{announcements.slice(first, end).map(children)}</ul>
    </div>
  );
}
