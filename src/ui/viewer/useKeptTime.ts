import type { SyntheticEvent } from 'react';

import { useBookmark } from '../hooks/useBookmark.ts';

/** What a plain video needs to go on where somebody has left it. Without an address it begins anew. */
export function useKeptTime(address: string) {
  const { view, keep } = useBookmark(address && `FILE ${address}`, { place: 0 });
  return {
    src: view.place ? `${address}#t=${view.place}` : address,
    onTimeUpdate({ currentTarget: { currentTime, ended } }: SyntheticEvent<HTMLVideoElement>) {
      keep({ place: ended ? 0 : Math.floor(currentTime) });
    },
  };
}
