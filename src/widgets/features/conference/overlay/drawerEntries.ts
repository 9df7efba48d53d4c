import type { ComponentType } from 'react';

import { lazyPart } from '../../../../ui/lazyPart.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { arParticipant } from '../ar/rules.ts';
import { unreadMessages } from '../chat/unread.ts';
import type { ControlInputs } from './controlInputs.ts';
import type { DrawerId } from './drawers.ts';

export interface DrawerEntry {
  id: DrawerId;
  icon: string;
  /** Names the button and the drawer. */
  label: TextKey;
  /** Whether the button is shown; without this function it always is. A drawer closes when its button goes. */
  isOffered?(inputs: ControlInputs): boolean;
  /** The number on its button; 0 shows none. */
  badge?(inputs: ControlInputs, isOpen: boolean): number;
  /**
   * The drawer's content, a `lazyPart`. It is a flex item in a column below the drawer's header, and scrolls by itself.
   */
  Content: ComponentType;
}

/** The buttons at the top left, in their order (chat, participants, notes, flags), each with its drawer. */
export const drawerEntries: DrawerEntry[] = [
  {
    id: 'chat',
    icon: 'chat',
    label: 'conference.chat',
    badge: unreadMessages,
    Content: lazyPart(() => import('../chat/ConferenceChat.tsx')),
  },
  {
    id: 'participants',
    icon: 'people',
    label: 'conference.participants',
    badge: ({ call: { waitingArea, activeArea } }) =>
      waitingArea.participants.length +
      activeArea.participants.filter(({ live }) => live.metadata.hand).length,
    Content: lazyPart(() => import('../participants/ParticipantsOverview.tsx')),
  },
  {
    id: 'notes',
    icon: 'assignment',
    label: 'conference.notes',
    isOffered({ settings }) {
      const { title, description, tags } = settings.remoteService?.ref_data ?? {};
      return Boolean(title || description || tags);
    },
    Content: lazyPart(() => import('../notes/ConferenceNotes.tsx')),
  },
  {
    id: 'arFlags',
    icon: 'flag',
    label: 'ar.flags.title',
    isOffered: ({ state }) => Boolean(arParticipant(state)),
    Content: lazyPart(() => import('../ar/ArFlagsPanel.tsx')),
  },
];
