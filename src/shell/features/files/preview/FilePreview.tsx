import { useState } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { PdfFrame } from '../../collaboration/viewers/PdfFrame.tsx';
import type { DeleteResult } from '../removals.ts';
import { kindOf } from '../rules.ts';
import { useFileActions } from '../useFileActions.ts';
import { FailureNotice } from './FailureNotice.tsx';
import { Player, PreviewFrame } from './PreviewFrame.tsx';

export interface PreviewInputs {
  file: FileRecord;
  /** It is shown as one of a call's files. */
  callReference?: boolean;
}

export default function FilePreview({ locals, close, cancel }: DialogProps<PreviewInputs, DeleteResult>) {
  const { file, callReference } = locals;
  const t = useTexts();
  const hide = () => close(undefined);
  const { sharing, using, removing } = useFileActions(file, callReference ? 'call' : 'preview', {
    beforeSession: hide,
    onRemoved: close,
  });
  useCallEnd(hide);

  const tools = (
    <>
      {sharing.length > 0 && (
        <ActionMenu icon="share" label={t('general.button.share')} actions={() => sharing} />
      )}
      {using.map(({ icon, text, isDisabled, run }) => (
        <IconButton key={icon} icon={icon} label={text} disabled={isDisabled} onClick={run} />
      ))}
      {removing.length > 0 && (
        <ActionMenu icon="delete" label={t('general.button.delete')} actions={() => removing} />
      )}
    </>
  );
  return (
    <PreviewFrame filename={file.filename} tools={tools} onClose={cancel}>
      <Content file={file} />
    </PreviewFrame>
  );
}

function Content({ file }: { file: FileRecord }) {
  const t = useTexts();
  const address = fileAddress(useShell().storage.data.credentials.hostname, file._id);
  const [hasFailed, setFailed] = useState(false);

  if (hasFailed)
    return (
      <FailureNotice
        file={file}
        icon="broken_image"
        text={t('dialog.filemanager.preview.error.picture')}
        retry={() => setFailed(false)}
      />
    );
  switch (kindOf(file)) {
    case 'image':
      return <img src={address} alt={file.filename} draggable={false} onError={() => setFailed(true)} />;
    case 'video':
      // Every browser tries what is declared so, and then goes by the content.
      return <Player media={address} name={file.filename} type="video/mp4" file={file} />;
    case 'pdf':
      return <PdfFrame address={address} name={file.filename} />;
    default:
      return <ListNotice icon="description" text={t('dialog.filemanager.preview.text.none')} />;
  }
}
