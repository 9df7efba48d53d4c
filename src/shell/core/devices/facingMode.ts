import type { Platform } from '../platform.ts';
import type { Storage } from '../storage/storage.ts';

/** Phones and tablets choose the camera by the side it looks to. */
export interface FacingMode {
  isUsingFacingMode(): boolean;
  isFacingModeSet(): boolean;
  isFrontFacing(): boolean;
  setFacingMode(mode: string): void;
}

export const isFacing = (mode: string) => mode === 'user' || mode === 'environment';

export function createFacingMode({
  platform,
  storage: { data },
}: {
  platform: Pick<Platform, 'iOS' | 'android' | 'vuzix'>;
  storage: Pick<Storage, 'data'>;
}): FacingMode {
  const isUsingFacingMode = () => (platform.iOS || platform.android) && !platform.vuzix;

  if (isUsingFacingMode()) {
    data.possibleFacingModes = [...new Set([...data.possibleFacingModes, 'user', 'environment'])];
  }

  function setFacingMode(mode: string) {
    if (!isUsingFacingMode()) return;
    if (mode === 'user' || mode === 'environment') data.selectedFacingMode = mode;
    else console.error(`The camera cannot face "${mode}", only "user" and "environment".`);
  }

  return {
    isUsingFacingMode,
    isFacingModeSet: () => isFacing(data.selectedFacingMode),
    isFrontFacing() {
      if (!isFacing(data.selectedFacingMode)) {
        const [first, ...others] = data.possibleFacingModes;
        data.selectedFacingMode = first === 'user' && others.length === 0 ? 'user' : 'environment';
      }
      return data.selectedFacingMode === 'user';
    },
    setFacingMode,
  };
}
