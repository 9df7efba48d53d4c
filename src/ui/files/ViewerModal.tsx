import Modal from '@mui/material/Modal';
import { Suspense, use, type ComponentProps } from 'react';

import { LastLine } from '../dialogs/lastLine.ts';
import { layer } from '../dialogs/leaveDialog.ts';
import { useKit } from '../kit.ts';
import { lazyPart } from '../lazyPart.tsx';
import { LateContent, Loading } from '../notices/LateContent.tsx';
import { VoiceLayer } from '../voice/VoiceLayer.tsx';

import './viewerModal.css';

const MediaViewer = lazyPart(() => import('../viewer/MediaViewer.tsx'));

/** The media viewer above everything else. Its owner draws it for as long as it's open. */
export function ViewerModal(props: ComponentProps<typeof MediaViewer>) {
  const { t, notify } = useKit();
  const giveUp = () => {
    notify(t('general.label.error'), 'error');
    props.close();
  };
  return (
    <Modal id="presentation-modal" className="viewer-modal" open onClose={() => props.close()}>
      <div className="viewer-modal-content" {...layer}>
        <LateContent close={() => props.close()} onError={giveUp}>
          <Suspense fallback={<Loading isFullScreen close={() => props.close()} />}>
            <VoiceLayer>
              <MediaViewer {...props} />
            </VoiceLayer>
          </Suspense>
        </LateContent>
        {use(LastLine)}
      </div>
    </Modal>
  );
}
