import { useEffect } from 'react';

import { fileAddress } from '../../../../../ui/files/mediaFile.ts';
import { useKit } from '../../../../../ui/kit.ts';
import { useWidgetsState } from '../../../../app/useWidgets.ts';
import { embeddedFile } from '../../record.ts';
import { runSlice } from '../runSlice.ts';

/** Loads the pictures of all steps with the first one: where the machine stands there may be no line. */
export function usePicturesAhead(): void {
  const { server } = useKit();
  const ids = useWidgetsState((state) =>
    (runSlice.of(state).instruction?.steps ?? [])
      .flatMap((step) => embeddedFile(step) ?? [])
      .filter(({ fileType }) => fileType === 'image')
      .map(({ id }) => id)
      .join(' '),
  );
  useEffect(() => {
    // The browser keeps a picture for as long as an element holds it.
    const held = ids
      .split(' ')
      .filter(Boolean)
      .map((id) => Object.assign(new Image(), { src: fileAddress(server, id) }));
    return () => void held.splice(0);
  }, [server, ids]);
}
