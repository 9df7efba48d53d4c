import { useContext, useEffect, useLayoutEffect, useState } from 'react';

import type { MediaFile } from '../../../protocol/files.ts';
import { toMediaFile } from '../../../ui/files/mediaFile.ts';
import { RunningUploadsContext } from '../../../ui/files/runningUploads.ts';
import { useUploads } from '../../../ui/files/useUploads.ts';
import { useKit } from '../../../ui/kit.ts';
import { useWidgets } from '../../app/useWidgets.ts';

interface Begun {
  place: string;
  file: File;
}

interface KeptUploadsProps {
  /** The name under which the record is kept. */
  name: string;
  /** Says whose files they are. */
  additionalMetadata: object;
  onStored(file: MediaFile, place: string): void;
}

/** Files on their way to the server outlive their editor's page: when it comes back, they are sent anew. */
export function KeptUploads({ name, ...target }: KeptUploadsProps) {
  const { keptWork } = useWidgets();
  const uploads = useContext(RunningUploadsContext);
  const key = `${name} uploads`;
  const [begun] = useState(() => keptWork.find<{ files: Begun[] }>(key)?.files ?? []);

  // As the editor closes, this has to end before the uploads are stopped.
  useLayoutEffect(() => {
    let kept = begun.length;
    let latest = 0;
    return uploads?.list.watch(() => {
      const running = uploads.list.get().filter(({ id }) => !id);
      const newest = running.at(-1)?.key ?? 0;
      if (running.length === kept && newest === latest) return;
      [kept, latest] = [running.length, newest];
      if (kept > 0) keptWork.keep(key, { files: running.map(({ place, file }) => ({ place, file })) });
      else keptWork.drop(key);
    });
  }, [keptWork, uploads, key, begun]);

  return begun.map((one, index) => <SentAnew key={index} {...one} {...target} />);
}

function SentAnew({ place, file, onStored, additionalMetadata }: Begun & Omit<KeptUploadsProps, 'name'>) {
  const url = `${useKit().server}/api/files/`;
  const target = { url, additionalMetadata, place, wantedMimeTypes: [file.type] };
  const { add } = useUploads(target, (record, size) => onStored(toMediaFile(record, size), place));
  const [sendOnce] = useState(() => () => add([file]));
  useEffect(sendOnce, [sendOnce]);
  return null;
}
