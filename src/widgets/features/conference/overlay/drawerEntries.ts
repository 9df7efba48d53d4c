import type { ComponentType } from 'react';

import type { TextKey } from '../../../app/translations.ts';
import type { ControlInputs } from './controlInputs.ts';
import type { DrawerId } from './drawers.ts';

export interface DrawerEntry {
  id: DrawerId;
  icon: string;
  /** Names the button and the drawer. */
  label: TextKey;
  /** Always, unless told. A drawer closes when its button goes. */
  isOffered?(inputs: ControlInputs): boolean;
  /** The number on its button; 0 shows none. */
  badge?(inputs: ControlInputs, isOpen: boolean): number;
  /** A `lazyPart`. It is a flex item in a column below the drawer's header, and scrolls by itself. */
  Content: ComponentType;
}

/** The buttons at the top left, in their order (chat, participants, notes, flags), each with its drawer. */
export const drawerEntries: DrawerEntry[] = [];
