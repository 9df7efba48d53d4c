import { useEffect, useState } from 'react';

import { FullscreenLoader } from '../../ui/Loader.tsx';
import { StatusPage } from './StatusPage.tsx';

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
      icon="cloud_off"
      text="The server has not answered yet. Please check your connection."
      action="Try again"
      onAction={() => location.reload()}
    />
  );
}
