/*
 * Uploads nine generated files through the real upload call, then lists them with voice control
 * that can be switched. The component suspends on the upload's promise until all files are stored,
 * and a shared file's id is written below the list.
 */
import { use, useState } from 'react';

import { toMediaFile } from '../../src/ui/files/mediaFile.ts';
import { MediaFileList } from '../../src/ui/files/MediaFileList.tsx';
import { sendFile } from '../../src/ui/files/sendFile.ts';
import { Toggle } from '../../src/ui/inputs/Toggle.tsx';
import { useKit } from '../../src/ui/kit.ts';
import { makePdf, makePicture, makeVideo } from '../sampleFiles.ts';

async function storeFiles(token: string | null) {
  const [picture, video] = await Promise.all([makePicture(0.2), makeVideo()]);
  // The same picture under seven names, `Valve 1.png` to `Valve 7.png`.
  const pictures = Array.from({ length: 7 }, (_, index) => [picture, `Valve ${index + 1}.png`] as const);
  const files = [...pictures, [video, 'Wheel.webm'], [makePdf(12), 'Maintenance manual.pdf']] as const;
  // The upload takes a signal, but nothing aborts this one.
  const { signal } = new AbortController();
  return Promise.all(
    files.map(async ([content, name]) => {
      const file = new File([content], name, { type: content.type });
      const record = await sendFile(file, { url: '/api/files/', token, signal, onProgress: () => {} });
      return toMediaFile(record, {});
    }),
  );
}

/**
 * Kept outside the component because `use` needs the same promise at each render; a new one would
 * suspend again and upload again.
 */
let storing: ReturnType<typeof storeFiles> | undefined;
/**
 * Only the first call's token counts. A failed upload is kept as well, until the page is reloaded.
 */
const storeOnce = (token: string | null) => (storing ??= storeFiles(token));

/** The files of a step while somebody follows an instruction in a call. */
export default function MediaFileListSample() {
  const { getToken } = useKit();
  const files = use(storeOnce(getToken()));
  const [isListening, setListening] = useState(false);
  const [shared, setShared] = useState('');
  return (
    <>
      <Toggle label="Voice control" value={isListening} onChange={setListening} />
      <MediaFileList
        files={files}
        voiceControlActive={isListening}
        shareFileInConference={(id) => setShared(id)}
      />
      <output>{shared && `Shared: ${shared}`}</output>
    </>
  );
}
