import { useEffect, useId, useRef, useState } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { writeDottedDay } from '../../../shared/dates.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { Tabs } from '../../../ui/Tabs.tsx';
import { LinkedText } from '../../components/LinkedText.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAnnouncementService } from './announcementService.ts';
import { byStart } from './rules.ts';

import './announcements.css';

interface Given {
  localAnnouncements?: AnnouncementRecord | readonly AnnouncementRecord[] | null;
  localTarget?: AnnouncementRecord | null;
}

/** The announcements to read, one a tab. Without any given it asks for those that are active. */
export default function AnnouncementDialog({ locals, close }: DialogProps<Given>) {
  const { logger } = useShell();
  const announcementService = useService(createAnnouncementService);
  const t = useTexts();
  const panelId = useId();
  const { localAnnouncements, localTarget } = locals;
  const [announcements, setAnnouncements] = useState(
    () => localAnnouncements && [localAnnouncements].flat().toSorted(byStart),
  );
  const [chosen, setChosen] = useState(localTarget?._id);
  const [hasFailed, setFailed] = useState(false);

  useEffect(() => {
    if (localAnnouncements || hasFailed) return;
    const life = new AbortController();
    announcementService.getActive(life.signal).then(
      (active) => setAnnouncements(active.toSorted(byStart)),
      (error) => {
        if (life.signal.aborted) return;
        logger.error(error);
        setFailed(true);
      },
    );
    return () => life.abort();
  }, [announcementService, hasFailed, localAnnouncements, logger]);

  const shown = announcements?.find(({ _id }) => _id === chosen) ?? announcements?.[0];

  const tabs = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // On a phone the tabs don't all fit.
    tabs.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ inline: 'nearest' });
  });

  const titles = announcements?.map(({ _id }, index): [string, string] => [
    _id,
    `${t('announcement.title')} ${index + 1}/${announcements.length}`,
  ]);
  return (
    <DialogFrame
      title={t('feature.title.announcements')}
      onClose={() => close()}
      actions={
        <DialogButton variant="contained" onClick={() => close()}>
          {t('general.button.close')}
        </DialogButton>
      }
    >
      {titles && shown && (
        <div ref={tabs} className="announcement-tabs">
          <Tabs tabs={titles} value={shown._id} onChange={setChosen} panelId={panelId} />
        </div>
      )}
      <div id={panelId} className="announcement-text" role={shown && 'tabpanel'}>
        {shown && <Text key={shown._id} announcement={shown} />}
        {announcements && !shown && (
          <ListNotice icon="navigation:campaign" text={t('announcement.label.noAnnouncements')} />
        )}
        {!announcements &&
          (hasFailed ? (
            <ListNotice
              icon="cloud_off"
              text={t('general.label.systemNotReachable')}
              onRetry={() => setFailed(false)}
            />
          ) : (
            <Loader size="big" />
          ))}
      </div>
    </DialogFrame>
  );
}

function Text({ announcement: { title, text, start } }: { announcement: AnnouncementRecord }) {
  const t = useTexts();
  return (
    <>
      <h3>{title}</h3>
      <p>
        <LinkedText text={text} />
      </p>
      {start && (
        <small>
          {t('announcement.label.from')} {writeDottedDay(new Date(start))}
        </small>
      )}
    </>
  );
}
