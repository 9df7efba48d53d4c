import { useCallback, useState } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { surely } from '../../../shared/requests/surely.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { RecordList } from '../../components/records/RecordList.tsx';
import { useAttempt } from '../../components/records/useAttempt.ts';
import { useRecords } from '../../components/records/useRecords.ts';
import { useRemoval } from '../../components/records/useRemoval.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { AnnouncementEntry } from './AnnouncementEntry.tsx';
import { createAnnouncementService } from './announcementService.ts';
import { draftOf, formOf } from './draft.ts';
import { byStart, isActive } from './rules.ts';

import './announcementAdmin.css';

const AnnouncementAdminDialog = lazyPart(() => import('./AnnouncementAdminDialog.tsx'));

/** The administrators' list of announcements. */
export default function AnnouncementAdmin() {
  const { dialogs } = useShell();
  const announcementService = useService(createAnnouncementService);
  const t = useTexts();
  const { load, ...answer } = useRecords(
    useCallback(
      async (signal: AbortSignal) => (await announcementService.getAll(signal)).toSorted(byStart),
      [announcementService],
    ),
    'announcement:update',
  );
  const attempt = useAttempt(load);
  const askToRemove = useRemoval(load);
  /** Null while nothing is being selected. */
  const [selected, setSelected] = useState<string[] | null>(null);

  const edit = (id?: string) =>
    dialogs
      .show(AnnouncementAdminDialog, { id }, { fullscreen: true, escapeToClose: false })
      .then(load, () => {});

  const remove = (chosen: AnnouncementRecord[]) =>
    askToRemove(
      {
        title: t('general.label.areYouSure'),
        text: chosen.map(({ title }) => title).join(', '),
        ok: t('general.button.delete'),
        cancel: t('general.button.cancel'),
      },
      () => {
        // Without an answer it is sent again, and something else may be selected by then.
        setSelected((now) => (now === selected ? null : now));
        return announcementService.remove(chosen.map(({ _id }) => _id));
      },
    );

  const deactivate = (id: string) => {
    const end = async () => {
      // The announcement is read again: somebody else may have edited it since the list was loaded.
      const now = draftOf(await announcementService.get(id));
      const ended = formOf({ ...now, deactivate: true, end: new Date() });
      await surely(() => announcementService.save(ended), {
        find: async (signal) => !isActive(await announcementService.get(id, signal)),
      });
    };
    return attempt(end, 'general.label.error', 'admin.announcement.label.deactivated');
  };

  const toggle = (id: string) =>
    setSelected((ids) => (ids?.includes(id) ? ids.filter((other) => other !== id) : [...(ids ?? []), id]));

  const list = Array.isArray(answer.records) ? answer.records : [];
  const chosen = list.filter(({ _id }) => selected?.includes(_id));
  return (
    <section className="announcement-admin">
      <header>
        <h2>{t('feature.title.announcements')}</h2>
        {chosen.length > 0 && (
          <button type="button" className="bar-button" onClick={() => void remove(chosen)}>
            <Icon name="action:delete" />
            {t('general.button.delete')} ({chosen.length})
          </button>
        )}
        <button
          type="button"
          className="bar-button"
          aria-pressed={selected !== null}
          disabled={list.length < 2}
          onClick={() => setSelected(selected ? null : [])}
        >
          <Icon name="action:check_circle" />
          {t('general.button.select')}
        </button>
        <button type="button" className="bar-button is-primary" onClick={() => void edit()}>
          <Icon name="content:add_circle_outline" />
          {t('general.button.add')}
        </button>
      </header>
      <RecordList
        list={answer}
        emptyIcon="navigation:campaign"
        emptyText={t('announcement.label.noAnnouncements')}
        hasSearch={false}
        rowHeight={88}
        narrowRowHeight={204}
      >
        {(announcement) => (
          <AnnouncementEntry
            key={announcement._id}
            announcement={announcement}
            isSelected={selected?.includes(announcement._id)}
            onPress={() => (selected ? toggle(announcement._id) : void edit(announcement._id))}
            onDeactivate={() => void deactivate(announcement._id)}
            onDelete={() => void remove([announcement])}
          />
        )}
      </RecordList>
    </section>
  );
}
