import { use, useEffect, useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { TitleId } from '../../../../ui/dialogs/titleId.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import type { Shell } from '../../../core/shell.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { OtherServer } from '../../collaboration/OtherServer.tsx';
import { SplitFeature } from '../../collaboration/splitView/SplitFeature.tsx';
import { createParticipantsService } from '../../participants/participantsService.ts';
import { createBoardControls } from '../drawing/boardControls.ts';
import { createGestures, type Gestures } from '../drawing/gestures.ts';
import { boardSize } from '../drawing/sizes.ts';
import { availableColors } from '../drawing/tools.ts';
import { onlyWatches, type Session } from '../session.ts';
import { WhiteboardCanvas } from './WhiteboardCanvas.tsx';
import { WhiteboardToolbar } from './WhiteboardToolbar.tsx';

import './whiteboard.css';

interface Board {
  picture: HTMLImageElement;
  gestures: Gestures;
}

/** In a call each member begins with a colour of their own. */
function firstColor({ callControl, service }: Shell): string {
  const own = service(createParticipantsService).lists.get().inCall.find(callControl.isOwn);
  return own?.color ?? availableColors[0]!;
}

export function WhiteboardDialog({ locals: session, cancel }: DialogProps<Session>) {
  const shell = useShell();
  const t = useTexts();
  const isSpectator = onlyWatches(session, useValue(shell.sessionControl.live));
  const [controls] = useState(() => createBoardControls(session, firstColor(shell)));
  const [board, setBoard] = useState<Board | 'loading' | 'failed'>('loading');
  const [picture, setPicture] = useState(session.picture);
  const [host, setHost] = useState(session.elsewhere);
  const gestures = typeof board === 'object' ? board.gestures : undefined;
  const leave = <DialogButton onClick={() => cancel()}>{t('dialog.whiteboard.button.leave')}</DialogButton>;

  function load() {
    setHost(undefined);
    session.agreeToLoad();
  }

  function tryAgain() {
    session.loadAgain();
    setPicture(session.picture);
    setBoard('loading');
  }

  useEffect(() => {
    const show = (loaded: HTMLImageElement) =>
      setBoard({
        picture: loaded,
        gestures: createGestures(session, controls, boardSize(loaded), session.life.signal),
      });
    picture.then(show, () => setBoard('failed'));
  }, [session, controls, picture]);

  return (
    // The whiteboard keeps the person's theme, also in a call, where other dialogs are dark.
    <div className={`whiteboard-dialog${shell.storage.data.theme === 'light' ? ' is-on-white' : ''}`}>
      <h2 id={use(TitleId)} hidden>
        {t('feature.title.whiteboard')}
      </h2>
      {!isSpectator && <WhiteboardToolbar session={session} controls={controls} gestures={gestures} />}
      <div className="whiteboard-dialog-content">
        {host && (
          <OtherServer host={host} onAgree={load}>
            {leave}
          </OtherServer>
        )}
        {!host && board === 'loading' && <ListNotice text={t('general.label.loading')} />}
        {board === 'failed' && (
          <>
            <ListNotice
              icon="broken_image"
              text={t('dialog.whiteboard.text.pictureNotLoaded')}
              onRetry={tryAgain}
            />
            {leave}
          </>
        )}
        {typeof board === 'object' && (
          <WhiteboardCanvas session={session} isSpectator={isSpectator} controls={controls} {...board} />
        )}
      </div>
      {shell.callControl.getCallID() !== '' && <SplitFeature />}
    </div>
  );
}
