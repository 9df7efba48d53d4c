import { useCallback, useEffect, useState } from 'react';

import type { AnnouncementRecord } from '../../protocol/announcements.ts';
import { useShell } from '../core/useShell.ts';
import { byStart } from './rules.ts';

type Answer = AnnouncementRecord[] | 'loading' | 'failed';

/** All announcements as administrators see them. What is there stays until the new list has come. */
export function useAnnouncements() {
  const { announcementService, logger, socket } = useShell();
  const [announcements, setAnnouncements] = useState<Answer>('loading');

  const load = useCallback(async () => {
    try {
      setAnnouncements((await announcementService.getAll()).toSorted(byStart));
    } catch (error) {
      logger.error(error);
      setAnnouncements((before) => (before === 'loading' ? 'failed' : before));
    }
  }, [announcementService, logger]);

  useEffect(() => {
    const reload = () => void load();
    reload();
    socket.on('announcement:update', reload);
    return () => {
      socket.off('announcement:update', reload);
    };
  }, [load, socket]);

  return { announcements, load };
}
