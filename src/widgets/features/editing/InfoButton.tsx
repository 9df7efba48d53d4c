import { useState } from 'react';

import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../ui/dialogs/DialogWindow.tsx';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';

/** Explains what stands beside it. */
export function InfoButton({ title, content }: { title: string; content: string }) {
  const [isOpen, setOpen] = useState(false);
  const { width } = useWindowSize();
  const close = () => setOpen(false);
  return (
    <>
      <IconButton icon="info" label={title} onClick={() => setOpen(true)} />
      {isOpen && (
        <DialogWindow fullScreen={width < 431} onClose={close}>
          <DialogFrame title={title} onClose={close}>
            <p>{content}</p>
          </DialogFrame>
        </DialogWindow>
      )}
    </>
  );
}
