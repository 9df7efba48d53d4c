import { useEffect, useState } from 'react';

import { FullscreenLoader } from '../../ui/Loader.tsx';
import { StatusPage, WayOut } from '../../ui/StatusPage.tsx';

const PATIENCE = 15_000;

/** Shows while the shell's hand-over is awaited. The app may still open after the words. */
export function StartUp() {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const limit = setTimeout(setLate, PATIENCE, true);
    return () => clearTimeout(limit);
  }, []);

  if (!isLate) return <FullscreenLoader />;
  // No language has arrived, so there is no text table to ask.
  return (
    <StatusPage
      as="main"
      icon="cloud_off"
      title="The server has not answered yet"
      text="Please check your connection."
      waysOut={<WayOut onClick={() => location.reload()}>Try again</WayOut>}
    />
  );
}
