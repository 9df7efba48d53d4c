import { useEffect, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { answerFrame } from './answerFrame.ts';
import { openCadViewer } from './openCadViewer.ts';
import RcWrapper from './RcWrapper.tsx';

/** A screen of the widgets app over the page, under a title and a way to close it. */
export default function RcDialog({ locals, close }: DialogProps<{ route: string; title: string }>) {
  const shell = useShell();
  const t = useTexts();
  const [route, setRoute] = useState(locals.route);

  useEffect(() => {
    const { broadcasts, rcMessenger } = shell;
    return rcMessenger.onReady(() => {
      answerFrame(shell, setRoute);
      // During a call the start page doesn't open, so the dialog closes itself.
      rcMessenger.on('redirect-to-dashboard', () => close());
      // The products' page below may answer this already.
      if (!rcMessenger.hasListener('products:open-cad-viewer')) {
        rcMessenger.on('products:open-cad-viewer', openCadViewer(shell));
      }
      rcMessenger.on('products:share-file-in-conference', (file) =>
        broadcasts.send('products:share-file-in-conference', file),
      );
    });
  }, [shell, close]);

  return (
    <div className="rc-dialog">
      <DialogBar title={locals.title && t(locals.title)} onClose={close} />
      <RcWrapper path={route} isInDialog />
    </div>
  );
}
