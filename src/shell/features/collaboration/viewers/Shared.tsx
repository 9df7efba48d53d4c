import { useState, type ComponentType } from 'react';

import { useShell } from '../../../core/useShell.ts';
import { OtherServer } from '../OtherServer.tsx';
import { sourceFor } from './inStep.ts';
import type { Viewing } from './syncService.ts';

export interface ViewerProps {
  viewing: Viewing;
  /** Undefined when the sender named an address that nobody may load. */
  address?: string;
}

/** Draws the viewer as soon as its content may be loaded. */
export function Shared({
  viewing,
  viewer: Viewer,
}: {
  viewing: Viewing;
  viewer: ComponentType<ViewerProps>;
}) {
  const shell = useShell();
  const [source, setSource] = useState(() => sourceFor(shell, viewing));
  if (!source?.elsewhere) return <Viewer viewing={viewing} address={source?.address} />;
  const { address, elsewhere } = source;
  return <OtherServer host={elsewhere} onAgree={() => setSource({ address })} />;
}
