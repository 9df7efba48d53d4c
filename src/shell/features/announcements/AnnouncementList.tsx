import type { CSSProperties, ReactNode } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { useRowsInSight } from '../../../ui/hooks/useRowsInSight.ts';
import { scaledToFont } from '../../../ui/hooks/useVisibleRows.ts';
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
  const { width } = useWindowSize();
  const entryHeight = scaledToFont(width < 600 ? NARROW_ENTRY_HEIGHT : ENTRY_HEIGHT);
  const { list, first, end, above, below } = useRowsInSight<HTMLUListElement>(
    announcements.length,
    entryHeight + GAP,
  );
  const style = { '--entry-height': `${entryHeight}px`, gap: GAP, paddingTop: above, paddingBottom: below };
  return (
    <ul ref={list} className="announcement-admin-list" style={style as CSSProperties}>
      {announcements.slice(first, end).map(children)}
    </ul>
  );
}
