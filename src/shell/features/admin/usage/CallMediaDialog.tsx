import { useCallback, useId, useState } from 'react';

import type { StoredCallEntry } from '../../../../protocol/callRecords.ts';
import type { FileRecord } from '../../../../protocol/files.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { readCallEntry } from '../../callHistory/callEntry.ts';
import { ChatTab } from '../../callHistory/detail/ConversationTabs.tsx';
import { MediaGroup } from '../../callHistory/detail/MediaGroup.tsx';
import { createFilemanagerService } from '../../files/filemanagerService.ts';
import { MediaTile, Thumbnail } from '../../files/MediaGrid.tsx';
import { baseOf, thumbnailsIn } from '../../files/rules.ts';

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

  const reload = () => void Promise.all([photos.load(), videos.load()]);
  const showPreview = (file: FileRecord) =>
    filemanagerService.showPreview({ file, callReference: true }, false, reload);

  const tileOf = (file: FileRecord, base: FileRecord, address?: string) => (
    <MediaTile
      key={file._id}
      name={base.filename}
      picture={<Thumbnail file={file} address={address} />}
      onOpen={() => showPreview(base)}
    />
  );
  return (
    <div className="call-media">
      <MediaGroup
        heading={<h3>{t(`${TEXT}.images`)}</h3>}
        empty={t(`${TEXT}.noImages`)}
        files={photos.records}
        tilesOf={(all) =>
          thumbnailsIn(all).map((file) => tileOf(file, baseOf(file, all), fileAddress(server, file._id)))
        }
        onRetry={photos.retry}
      />
      <MediaGroup
        kind="videos"
        heading={<h3>{t(`${TEXT}.videos`)}</h3>}
        empty={t(`${TEXT}.noVideos`)}
        files={videos.records}
        tilesOf={(all) => all.map((file) => tileOf(file, file))}
        onRetry={videos.retry}
      />
    </div>
  );
}
