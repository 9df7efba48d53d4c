/*
 * Generates a picture, two PDFs and a video in the browser and opens them in the modal viewer,
 * each from its own button. The video also plays inline in the page. A toggle passes
 * `disablePDFDownload` to the viewer.
 */
import { use, useState } from 'react';

import { GenericButton } from '../../src/ui/bars/GenericButton.tsx';
import { ViewerModal } from '../../src/ui/files/ViewerModal.tsx';
import { Toggle } from '../../src/ui/inputs/Toggle.tsx';
import type { MediaItem } from '../../src/ui/viewer/mediaItem.ts';
import { VideoViewer } from '../../src/ui/viewer/VideoViewer.tsx';
import { makePdf, makePicture, makeVideo } from '../sampleFiles.ts';

async function makeFiles(): Promise<MediaItem[]> {
  const video = await makeVideo();
  const picture = await makePicture();
  // The order matters: buttons open files by index, and the inline player takes `files[2]`, the
  // video. The object URLs are not revoked, so they stay valid while the page lives.
  return [
    { fileType: 'image', name: 'Valves.png', customSrc: URL.createObjectURL(picture) },
    { fileType: 'application', name: 'Manual.pdf', customSrc: URL.createObjectURL(makePdf(100)) },
    { fileType: 'video', name: 'Wheel.webm', customSrc: URL.createObjectURL(video) },
    {
      fileType: 'application',
      name: 'Locked.pdf',
      customSrc: URL.createObjectURL(makePdf(1, { isLocked: true })),
    },
  ];
}

/**
 * Started once when the module loads, so that `use` gets the same promise at each render.
 */
const making = makeFiles();

/** The viewer over the page, and a video in its text. */
export default function MediaViewerSample() {
  const files = use(making);
  // Undefined means closed. Index 0 is the first file, so the check below compares with undefined
  // instead of testing for truth.
  const [opened, setOpened] = useState<number>();
  const [isReadOnly, setReadOnly] = useState(false);
  return (
    <>
      <div className="stage-row">
        {files.map(({ name }, index) => (
          <GenericButton key={name} text={name!} onClick={() => setOpened(index)} />
        ))}
      </div>
      <Toggle label="Documents may only be read" value={isReadOnly} onChange={setReadOnly} />
      <VideoViewer src={files[2]!.customSrc!} autoPlay={false} inline />
      {opened !== undefined && (
        <ViewerModal
          files={files}
          index={opened}
          close={() => setOpened(undefined)}
          disablePDFDownload={isReadOnly}
        />
      )}
    </>
  );
}
