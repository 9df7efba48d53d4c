import { createElement } from 'react';

import type { ConferenceFeature } from '../../../../protocol/conference.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { CadViewerIcon } from '../controls/CadViewerIcon.tsx';
import type { ToolbarEntry } from './toolbarEntry.ts';

export const handEntry: ToolbarEntry = {
  id: 'hand',
  label: 'conference.additional-buttons.ariaLabel.hand',
  look({ currentParticipant }) {
    const { hand } = currentParticipant.live.metadata;
    return {
      icon: hand ? 'hand-lowered' : 'hand-raised',
      text: `conference.additional-buttons.${hand ? 'lower-hand' : 'rise-hand'}`,
      isOn: hand,
      skill: 'hand',
    };
  },
  press({ service, widgetsStore }) {
    const { hand } = conferenceSlice.of(widgetsStore.getState()).currentParticipant.live.metadata;
    service(createConference).sendConferenceAction({
      name: 'hand',
      params: { raise: !hand },
      destination: 'me',
    });
  },
};

const cadViewerIn = (features: ConferenceFeature[]) => features.find(({ name }) => name === 'cad-viewer');

const requestJoinCadViewer = ({ shellBridge }: Widgets) =>
  shellBridge.send('feature:request-join-cad-viewer', {});

/** Lets a member who only watches the 3D viewer's picture enter the viewer itself. */
export const joinCadViewerEntry: ToolbarEntry = {
  id: 'joinCadViewer',
  look({ call, currentParticipant, platformService }) {
    const isWatching = cadViewerIn(currentParticipant.live.features)?.mode === 'spectator';
    const isOffered =
      cadViewerIn(call.activeArea.features) && isWatching && !platformService.isSmartGlasses();
    return isOffered
      ? {
          icon: createElement(CadViewerIcon),
          text: 'conference.additional-buttons.join-cad-viewer',
          skill: 'feature',
        }
      : undefined;
  },
  press: requestJoinCadViewer,
};
