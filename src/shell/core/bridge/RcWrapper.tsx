/*
 * Loads the widgets app in an iframe and follows it from loading to shown or failed. When the
 * frame has loaded it gets the server's styles and the themes, and the messenger's handshake then
 * decides the outcome. A frame that takes too long fails as well, and trying again mounts a new
 * one.
 */
import { useEffect, useState } from 'react';

import { darkTheme, lightTheme } from '../../../shared/theme.ts';
import { Loader } from '../../../ui/Loader.tsx';
import { useShell } from '../useShell.ts';
import { addServerStyles, getIFrameMetadata } from './rcWrapperService.ts';

import './rcWrapper.css';

type Phase = 'loading' | 'shown' | 'failed';

/**
 * In ms, counted from the moment the frame is mounted.
 */
const PATIENCE = 15_000;

/** Shows the widgets app at a route; a new `path` gets a new frame. */
export default function RcWrapper({ path }: { path: string }) {
  const [attempt, setAttempt] = useState(0);
  if (!path) return null;
  // A new key makes React discard the old frame with its phase. A retry turns `0 /x` into `1 /x`,
  // so loading and its time limit start afresh.
  return <WidgetsFrame key={`${attempt} ${path}`} path={path} retry={() => setAttempt(attempt + 1)} />;
}

function WidgetsFrame({ path, retry }: { path: string; retry: () => void }) {
  const { logger, platform, rcMessenger, storage, texts } = useShell();
  const [phase, setPhase] = useState<Phase>('loading');
  const server = storage.data.credentials.hostname;
  const { name, hostname } = getIFrameMetadata(platform, server);

  useEffect(() => {
    // Once the phase changes, the cleanup has stopped the timer, so a frame that is shown can't
    // fail late.
    if (phase !== 'loading') return;
    const limit = setTimeout(() => setPhase('failed'), PATIENCE);
    return () => clearTimeout(limit);
  }, [phase]);

  function open(frame: HTMLIFrameElement) {
    // An error page of the browser, or another site, lets nobody in.
    const { contentDocument, contentWindow } = frame;
    // The browser gives no `contentDocument` for a page of another origin.
    if (!contentDocument || !contentWindow) return setPhase('failed');
    addServerStyles(contentDocument, server);
    Object.assign(contentWindow, { customReactDarkTheme: darkTheme, customReactLightTheme: lightTheme });
    logger.registerFrame(frame);
    // False means that nothing in the frame answered the greeting, as with a page that loaded but
    // isn't the widgets app.
    setPhase(rcMessenger.register(frame) ? 'shown' : 'failed');
  }

  // This takes the iframe out of the document, so the messenger no longer counts it among its open
  // frames.
  if (phase === 'failed') {
    return (
      <div className="rc-wrapper rc-wrapper-failed" role="alert">
        <p>{texts.t('general.label.systemNotReachable')}</p>
        <button type="button" className="button is-primary" onClick={retry}>
          {texts.t('general.button.tryAgain')}
        </button>
      </div>
    );
  }
  return (
    <div className="rc-wrapper">
      {phase === 'loading' && (
        <div className="rc-wrapper-loading">
          <Loader size="big" />
        </div>
      )}
      {/* Our own app on our own origin, which shares live objects with this page. */}
      {/* oxlint-disable-next-line react/iframe-missing-sandbox */}
      <iframe
        name={name}
        title={storage.app.name}
        src={hostname + path}
        data-phase={phase}
        onLoad={(event) => open(event.currentTarget)}
      />
    </div>
  );
}
