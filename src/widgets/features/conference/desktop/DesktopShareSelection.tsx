import { useEffect, useId, useState } from 'react';

import { captureSources } from '../../../../media/desktopHost.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './desktopShareSelection.css';

type Kind = 'screen' | 'window';

const TABS: [Kind, string][] = [
  ['screen', 'Screens'],
  ['window', 'Windows'],
];

async function listSources() {
  const sources = await captureSources(150, true);
  return sources.map(({ id, name, thumbnail, appIcon }) => ({
    id,
    name,
    picture: thumbnail.toDataURL(),
    icon: appIcon?.toDataURL(),
  }));
}

interface DesktopShareSelectionProps {
  close(): void;
  startScreenShare(source: { id: string; name: string }): void;
}

export default function DesktopShareSelection({ close, startScreenShare }: DesktopShareSelectionProps) {
  const t = useTexts();
  const panelId = useId();
  const [sources, setSources] = useState<Awaited<ReturnType<typeof listSources>> | 'failed'>();
  const [kind, setKind] = useState<Kind>('screen');
  const [chosen, setChosen] = useState('');
  const shown = Array.isArray(sources) ? sources.filter(({ id }) => id.includes(kind)) : undefined;
  // A screen that was chosen under the other tab would be shared unseen.
  const source = shown?.find(({ id }) => id === chosen);

  useEffect(() => {
    listSources().then(setSources, (error: unknown) => {
      console.error(error);
      setSources('failed');
    });
  }, []);

  return (
    <DialogWindow fullScreen={screen.width < 601} onClose={close}>
      <DialogFrame
        className="electron-desktop-share-selection"
        title={t('conference.electron.screen-select.headline')}
        onClose={close}
        actions={
          <>
            <DialogButton onClick={close}>{t('general.button.cancel')}</DialogButton>
            <DialogButton
              variant="contained"
              disabled={!source}
              onClick={() => source && startScreenShare(source)}
            >
              {t('conference.electron.screen-select.button.share')}
            </DialogButton>
          </>
        }
      >
        <Tabs<Kind> tabs={TABS} value={kind} onChange={setKind} panelId={panelId} />
        <div id={panelId} role="tabpanel" className="desktop-sources">
          {!sources && <Loader size="small" />}
          {sources === 'failed' && (
            <ListNotice icon="error" text={t('conference.electron.screen-select.request-errored')} />
          )}
          {shown?.length === 0 && (
            <ListNotice
              icon="desktop_access_disabled"
              text={t('conference.electron.screen-select.no-sources-found')}
            />
          )}
          {shown?.map(({ id, name, picture, icon }) => (
            <button
              key={id}
              type="button"
              title={name}
              className={`source-image-wrapper ${id === chosen ? 'selected-source' : ''}`}
              aria-pressed={id === chosen}
              onClick={() => setChosen(id)}
            >
              <img src={picture} alt="" />
              <span className={`source-image-label ${kind === 'screen' ? 'is-screen-source' : ''}`}>
                {icon && <img src={icon} alt="" />}
                <span>{name}</span>
              </span>
            </button>
          ))}
        </div>
      </DialogFrame>
    </DialogWindow>
  );
}
