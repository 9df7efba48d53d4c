import { useCallback, useId, useState, type ReactNode } from 'react';

import type { StoredCallEntry } from '../../../../protocol/callRecords.ts';
import type { FileRecord } from '../../../../protocol/files.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { ListNotice } from '../../../../ui/ListNotice.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { useTexts } from '../../../core/useTexts.ts';
import { readCallEntry } from '../../callHistory/callEntry.ts';
import { ChatTab } from '../../callHistory/detail/ConversationTabs.tsx';
import { createFilemanagerService } from '../../files/filemanagerService.ts';
import { MediaGrid, MediaTile, Thumbnail } from '../../files/MediaGrid.tsx';
import { baseOf, isThumbnail } from '../../files/rules.ts';

const TEXT = 'dialog.callhistory.tab.media.text';
type View = 'media' | 'chat';

const TABS: [View, string][] = [
  ['media', 'Call media'],
  ['chat', 'Chat'],
];

/** Pictures, videos and chat of one call. */
export default function CallMediaDialog({ locals, close }: DialogProps<{ call: StoredCallEntry }>) {
  const t = useTexts();
  const panelId = useId();
  const [view, setView] = useState<View>('media');
  return (
    <DialogFrame title="Call Media / Chat" onClose={close}>
      <Tabs<View> tabs={TABS} value={view} onChange={setView} panelId={panelId} />
      <div id={panelId} role="tabpanel" className="usage-call-media">
        {view === 'media' ? (
          <Media callID={locals.call.callID} />
        ) : (
          <ChatTab call={readCallEntry(locals.call, t)} />
        )}
      </div>
    </DialogFrame>
  );
}

function Media({ callID }: { callID: string }) {
  const { http, storage } = useShell();
  const t = useTexts();
  const filemanagerService = useService(createFilemanagerService);
  const server = storage.data.credentials.hostname;
  const photos = useRecords(
    useCallback(
      (signal) => http.call('GET /api/files/callphotos/:callID', { callID, signal }),
      [http, callID],
    ),
  );
  const videos = useRecords(
    useCallback(
      (signal) => http.call('GET /api/files/callvideos/:callID', { callID, signal }),
      [http, callID],
    ),
  );

  const showPreview = (file: FileRecord) =>
    filemanagerService.showPreview({ file, callReference: true }, false);

  const tileOf = (file: FileRecord, base: FileRecord, address?: string) => (
    <MediaTile
      key={file._id}
      name={base.filename}
      picture={<Thumbnail file={file} address={address} />}
      onOpen={() => showPreview(base)}
    />
  );
  return (
    <>
      <Group title={t(`${TEXT}.images`)} empty={t(`${TEXT}.noImages`)} kind="photos" {...photos}>
        {(all) =>
          all
            .filter(isThumbnail)
            .map((file) => tileOf(file, baseOf(file, all), fileAddress(server, file._id)))
        }
      </Group>
      <Group title={t(`${TEXT}.videos`)} empty={t(`${TEXT}.noVideos`)} kind="videos" {...videos}>
        {(all) => all.map((file) => tileOf(file, file))}
      </Group>
    </>
  );
}

interface GroupProps extends ReturnType<typeof useRecords<FileRecord>> {
  title: string;
  empty: string;
  kind: 'photos' | 'videos';
  children(files: FileRecord[]): ReactNode[];
}

function Group({ title, empty, kind, records, load, children }: GroupProps) {
  const t = useTexts();
  const tiles = Array.isArray(records) ? children(records) : [];
  return (
    <section>
      <h3>{title}</h3>
      {records === 'loading' && <p>{t('general.label.loading')}</p>}
      {records === 'failed' && (
        <ListNotice icon="cloud_off" text={t('dialog.callhistory.error.media')} onRetry={() => void load()} />
      )}
      {Array.isArray(records) && tiles.length === 0 && <p>{empty}</p>}
      {tiles.length > 0 && <MediaGrid kind={kind}>{tiles}</MediaGrid>}
    </section>
  );
}
