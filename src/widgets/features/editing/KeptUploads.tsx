import { useContext, useEffect, useLayoutEffect, useState } from 'react';

import type { FileRecord, MediaFile } from '../../../protocol/files.ts';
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
  /** `record` is the file as the server has it. */
  onStored(file: MediaFile, place: string, record: FileRecord): void;
}

/** Files on their way to the server outlive their editor's page: when it comes back, they are sent anew. */
export function KeptUploads({ name, ...target }: KeptUploadsProps) {
  const { keptWork } = useWidgets();
  const { uploadRules } = useKit();
  const uploads = useContext(RunningUploadsContext);
  const prefix = `${name} uploads `;
  const [begun] = useState(() => {
    const names = keptWork.names().filter((one) => one.startsWith(prefix));
    names.sort((one, other) => one.localeCompare(other, 'en', { numeric: true }));
    return names.map((name) => ({ name, ...(keptWork.find<Begun>(name) as Begun) }));
  });

  // As the editor closes, this has to end before the uploads are stopped.
  useLayoutEffect(() => {
    /** Each file is kept by itself, for a film takes long to write. */
    const names = new Map(begun.map(({ file, name }) => [file, name]));
    let sent: File[] = [];
    return uploads?.list.watch(() => {
      const running = uploads.list.get().filter(({ id }) => !id);
      const files = running.map(({ file }) => file);
      for (const file of sent) {
        if (files.includes(file)) continue;
        keptWork.drop(names.get(file)!);
        names.delete(file);
      }
      for (const { key, place, file } of running) {
        if (names.has(file)) continue;
        names.set(file, `${prefix}${Date.now()} ${key}`);
        keptWork.keep(names.get(file)!, { place, file });
      }
      sent = files;
    });
  }, [keptWork, uploads, prefix, begun]);

  // Without the server's rules each file would be refused.
  return uploadRules && begun.map((one) => <SentAnew key={one.name} {...one} {...target} />);
}

function SentAnew({ place, file, onStored, additionalMetadata }: Begun & Omit<KeptUploadsProps, 'name'>) {
  const url = `${useKit().server}/api/files/`;
  const target = { url, additionalMetadata, place, wantedMimeTypes: [file.type] };
  const { add } = useUploads(target, (record, size) => onStored(toMediaFile(record, size), place, record));
  const [sendOnce] = useState(() => () => add([file]));
  useEffect(sendOnce, [sendOnce]);
  return null;
}
