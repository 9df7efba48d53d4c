import { use, useEffect, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogActions, DialogContent } from '../../../ui/dialogs/DialogFrame.tsx';
import { wayOut } from '../../../ui/dialogs/leaveDialog.ts';
import { TitleId } from '../../../ui/dialogs/titleId.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createSnapshot } from './snapshot.ts';

import './snapshot.css';

/** With `sendTimer` 0 the picture goes to the whiteboard as soon as it is taken. */
export default function SnapshotDialog({
  locals: { sendTimer },
  close,
  cancel,
}: DialogProps<{ sendTimer?: number }>) {
  const shell = useShell();
  const { auth, platform } = shell;
  const t = useTexts();
  const titleId = use(TitleId);
  const [snapshot] = useState(() => createSnapshot(shell, close));
  const { picture, progress } = useValue(snapshot.shown);
  useEffect(() => snapshot.take({ transfersAtOnce: sendTimer === 0 }), [snapshot, sendTimer]);
  useCallEnd(close);

  const title = t('dialog.snapshot.heading.transferSnapshotQuestion');
  const isSending = progress === 'sending';

  const onGlasses = (
    <>
      {picture && (
        <DialogButton variant="contained" autoFocus onClick={snapshot.transfer}>
          {t('dialog.snapshot.button.transfer')}
        </DialogButton>
      )}
      <DialogButton onClick={() => cancel()} {...wayOut}>
        {t('general.button.cancel')}
      </DialogButton>
    </>
  );
  const elsewhere = picture && (
    <>
      {auth.getRole() === 'expert' && (
        <DialogButton onClick={snapshot.save}>{t('dialog.snapshot.button.saveSnapshot')}</DialogButton>
      )}
      <DialogButton variant="contained" onClick={snapshot.transfer}>
        {t('dialog.snapshot.button.startWhiteboard')}
      </DialogButton>
    </>
  );
  const sending = (
    <output className="snapshot-sending">
      <Loader size="small" />
      {t('dialog.snapshot.text.sendingImage')}
    </output>
  );
  const answers = platform.vuzix ? onGlasses : elsewhere;

  return (
    <>
      {platform.vuzix ? (
        <h2 id={titleId} hidden>
          {title}
        </h2>
      ) : (
        <DialogBar title={title} onClose={isSending ? undefined : cancel} />
      )}
      <DialogContent className="snapshot-content">
        {picture && (
          <img id="photo" className="take-snapshot-image" src={picture} alt={t('feature.title.snapshit')} />
        )}
        {progress === 'noPicture' && (
          <ListNotice icon="videocam_off" text={t('dialog.snapshot.text.noPicture')} />
        )}
        {progress === 'failed' && (
          <p className="snapshot-error" role="alert">
            {t('dialog.snapshot.text.notSent')}
          </p>
        )}
      </DialogContent>
      {answers && (
        <DialogActions className={platform.hmt1 ? 'snapshot-centred' : ''}>
          {isSending ? sending : answers}
        </DialogActions>
      )}
    </>
  );
}
