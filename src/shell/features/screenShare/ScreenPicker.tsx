import { useCallback, useEffect, useState } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import type { CaptureSource } from '../../core/host/host.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { shownName } from './sessionScreenShareWindow.ts';

import './screenPicker.css';

const cardOf = ({ id, name, thumbnail }: CaptureSource) => ({
  id,
  name: shownName(name),
  picture: thumbnail.toDataURL(),
});

/** The desktop's screens and windows, to share one of them. */
export default function ScreenPicker({ close, cancel }: DialogProps) {
  const { host, logger, storage } = useShell();
  const t = useTexts();
  const [cards, setCards] = useState<ReturnType<typeof cardOf>[]>();
  const [selected, setSelected] = useState(storage.data.selectedScreen);
  useCallEnd(cancel);

  const refresh = useCallback(() => {
    host
      .captureSources?.()
      .then((sources) => setCards(sources.map(cardOf)))
      .catch((error: unknown) => {
        logger.error('Desktop-Capturer: Could not get sources (1).', error);
        setCards((shown) => shown ?? []);
      });
  }, [host, logger]);
  useEffect(refresh, [refresh]);

  function select(id: string, name: string) {
    storage.set('selectedScreen', id);
    storage.set('selectedScreenName', name);
    setSelected(id);
  }

  return (
    <DialogFrame
      title={t('dialog.screenshare.text.selectScreen')}
      onClose={cancel}
      actions={
        <>
          <DialogButton onClick={refresh}>{t('dialog.screenshare.button.refresh')}</DialogButton>
          <DialogButton variant="contained" onClick={() => close()}>
            {t('dialog.screenshare.button.share')}
          </DialogButton>
        </>
      }
    >
      <p className="screen-picker-note">{t('dialog.screenshare.text.pleaseNote')}</p>
      {!cards && <Loader size="small" />}
      {cards?.length === 0 && (
        <ListNotice icon="desktop_access_disabled" text={t('dialog.screenshare.text.noSources')} />
      )}
      <div className="screen-picker">
        {cards?.map(({ id, name, picture }) => (
          <button key={id} type="button" aria-pressed={id === selected} onClick={() => select(id, name)}>
            <img src={picture} alt="" />
            {name}
          </button>
        ))}
      </div>
    </DialogFrame>
  );
}
