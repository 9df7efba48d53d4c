import { useCallback, useEffect, useRef, useState } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { isForbidden } from '../../components/records/faults.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAnnouncementService } from './announcementService.ts';
import { byStart } from './rules.ts';

type Answer = AnnouncementRecord[] | 'loading' | 'failed' | 'refused';

/** All announcements as administrators see them. What is there stays until the latest list has come. */
export function useAnnouncements() {
  const { line, logger, socket } = useShell();
  const announcementService = useService(createAnnouncementService);
  const [announcements, setAnnouncements] = useState<Answer>('loading');
  const question = useRef<AbortController>(null);

  const load = useCallback(async () => {
    question.current?.abort();
    const { signal } = (question.current = new AbortController());
    try {
      setAnnouncements((await announcementService.getAll(signal)).toSorted(byStart));
    } catch (error) {
      if (signal.aborted) return;
      logger.error(error);
      setAnnouncements((before) =>
        Array.isArray(before) ? before : isForbidden(error) ? 'refused' : 'failed',
      );
    }
  }, [announcementService, logger]);

  useEffect(() => {
    const reload = () => void load();
    reload();
    const life = new AbortController();
    socket.on('announcement:update', reload, life);
    line.onBack(reload, life);
    return () => {
      life.abort();
      question.current?.abort();
    };
  }, [line, load, socket]);

  return { announcements, load };
}
