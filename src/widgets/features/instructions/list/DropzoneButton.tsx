import CircularProgress from '@mui/material/CircularProgress';
import { useState } from 'react';

import { getSupportedMimeTypes } from '../../../../shared/rules/uploadRules.ts';
import { DropArea } from '../../../../ui/files/DropArea.tsx';
import { refusalOf } from '../../../../ui/files/refusal.ts';
import { sendFile } from '../../../../ui/files/sendFile.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../ui/kit.ts';

interface DropzoneButtonProps<Stored> {
  icon: string;
  label: string;
  url: string;
  wantedMimeTypes: string[];
  /**
   * The upload resolves with the record that the server made of the file. The answer is whether the server has it, which
   * an upload may leave open.
   */
  onStart(upload: Promise<Stored>): Promise<boolean>;
}

/** Takes one file and sends it at once. One that the rules refuse starts nothing. */
export function DropzoneButton<Stored extends { _id: string }>(props: DropzoneButtonProps<Stored>) {
  const { icon, label, url, wantedMimeTypes, onStart } = props;
  const kit = useKit();
  const [progress, setProgress] = useState<number>();

  async function take([file]: File[]) {
    if (!file) return;
    const refusal = refusalOf(file, wantedMimeTypes, kit);
    if (refusal) return kit.notify(refusal, 'error');
    setProgress(0);
    const upload = sendFile<Stored>(file, { url, token: kit.getToken(), onProgress: setProgress });
    const isStored = await onStart(upload);
    if (!isStored) kit.notify(kit.t('reusable.dropzone.error.serverError'), 'error');
    setProgress(undefined);
  }

  return (
    <div className="dropzone-button">
      {progress === undefined ? (
        <DropArea mimeTypes={getSupportedMimeTypes(kit.uploadRules, wantedMimeTypes)} onFiles={take}>
          <Icon name={icon} size={64} label={label} />
        </DropArea>
      ) : (
        <UploadProgressPreview percent={Math.round(progress)} label={label} />
      )}
    </div>
  );
}

/** Once everything is sent, nobody knows how long the server takes. */
function UploadProgressPreview({ percent, label }: { percent: number; label: string }) {
  const ring = { size: 64, thickness: 4, 'aria-label': label };
  if (percent >= 100) return <CircularProgress {...ring} />;
  return (
    <>
      <CircularProgress {...ring} variant="determinate" value={percent} />
      <small>{percent}%</small>
    </>
  );
}
