/*
 * Shows one dropzone for a list of files and three for a single picture, all given the same upload
 * address. The parent owns the results: the dropzones report what was added or removed, and the
 * states here feed it back to them as props. The embedded file is kept apart from the list, as an
 * id with a page range.
 */
import { useState } from 'react';

import type { FileRecord, MediaFile } from '../../src/protocol/files.ts';
import { AvatarDropzone } from '../../src/ui/files/AvatarDropzone.tsx';
import { FileDropzone } from '../../src/ui/files/FileDropzone.tsx';
import type { FileChanges } from '../../src/ui/files/MediaFileList.tsx';

/**
 * Absolute, built from the origin of the page, so it follows the host and port the kit is opened
 * on.
 */
const url = `${location.origin}/api/files/`;
const FILE_TYPES = [
  'image/jpeg',
  'image/png',
  'image/gif',
  'video/mp4',
  'video/webm',
  'video/quicktime',
  'application/pdf',
];
/**
 * The symbol's dropzone puts SVG in front of these; the other two picture dropzones take them as
 * they are.
 */
const PICTURE_TYPES = ['image/jpeg', 'image/jpg', 'image/png'];

/** An instruction's step: any files, one of which it shows, and three pictures of its own. */
export default function FileUploadersSample() {
  const [files, setFiles] = useState<MediaFile[]>([]);
  // An empty `file` means that no file is embedded, an empty `range` that no pages are chosen.
  const [inline, setInline] = useState<{ file: string; range: number[] }>({ file: '', range: [] });
  // A `FileRecord`, unlike the two states below, because its dropzone is the one with `rawFile`
  // set.
  const [preview, setPreview] = useState<FileRecord | null>(null);
  const [symbol, setSymbol] = useState<MediaFile | null>(null);
  const [title, setTitle] = useState<MediaFile | null>(null);

  // Takes partial changes to one file: a field left undefined is not touched.
  const change = (id: string, { inlineFile, inlineFilePageRange }: FileChanges) => {
    // Compared with undefined because false is a real value here: it clears the embedding. Turning
    // it on for file `a` gives `{ file: 'a', range: [] }`, so pages chosen earlier are dropped.
    if (inlineFile !== undefined) setInline({ file: inlineFile ? id : '', range: [] });
    // Choosing pages also makes the file the embedded one. It runs second, so with both fields in
    // one change this state wins.
    if (inlineFilePageRange) setInline({ file: id, range: inlineFilePageRange });
  };

  return (
    <>
      <FileDropzone
        url={url}
        wantedMimeTypes={FILE_TYPES}
        additionalMetadata={{ instructionId: null }}
        files={files}
        showFiles
        onAddFile={(file) => setFiles([...files, file])}
        onRemoveFile={(id) => setFiles(files.filter((file) => file.id !== id))}
        onUpdateFile={change}
        inlineFile={inline.file}
        inlineFilePageRange={inline.range}
        inlineFileLabel="Embed"
      />
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 24, marginTop: 24 }}>
        <AvatarDropzone
          url={url}
          wantedMimeTypes={PICTURE_TYPES}
          additionalMetadata={{ scheduledCallId: null }}
          rawFile
          avatar={preview}
          onAdd={setPreview}
          onRemove={() => setPreview(null)}
          width={126}
          height={126}
          backgroundSize="cover"
          inputLabel="JPG / PNG"
        />
        <AvatarDropzone
          url={url}
          wantedMimeTypes={['image/svg+xml', ...PICTURE_TYPES]}
          additionalMetadata={{ productId: null }}
          avatar={symbol}
          onAdd={setSymbol}
          onRemove={() => setSymbol(null)}
          enableImageViewer
          width={240}
          height={180}
          inputLabel="SVG"
        />
      </div>
      <div style={{ maxWidth: 560, marginTop: 24 }}>
        <AvatarDropzone
          url={url}
          wantedMimeTypes={PICTURE_TYPES}
          additionalMetadata={{ instructionId: null }}
          avatar={title}
          onAdd={setTitle}
          onRemove={() => setTitle(null)}
          height={200}
          showsOriginal
          inputLabel="A title image, as wide as its place"
        />
      </div>
    </>
  );
}
