import { useEffect } from 'react';

import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { PanelAction, PanelActions } from '../controls/PanelActions.tsx';
import { videoSender } from '../members.ts';
import { createArActions } from './arActions.ts';
import { ArFlagEntry } from './ArFlagEntry.tsx';
import { arSlice } from './arSlice.ts';
import { isActiveParticipant } from './rules.ts';

import '../controls/sidePanel.css';
import './arFlags.css';

const destination = 'me';

/** The flags that stand in the AR view. A change shows when the server has taken it. */
export default function ArFlagsPanel() {
  const { platformService } = useWidgets();
  const { sendARAction, stopAR } = useService(createArActions);
  const t = useTexts();
  const flags = useWidgetsState((state) => arSlice.of(state).flags);
  const hasLostPicture = useWidgetsState((state) => {
    const { call, currentParticipant } = conferenceSlice.of(state);
    return isActiveParticipant(state) && videoSender(call)?.id !== currentParticipant.id;
  });

  useEffect(() => {
    if (hasLostPicture) stopAR();
  }, [hasLostPicture, stopAR]);

  const create = () =>
    sendARAction({ name: 'create_flag', params: { id: flags.length + 1, label: 'Some Label' }, destination });

  return (
    <div className="conference-panel ar-flags">
      {platformService.configuration.general.debug && (
        <PanelActions>
          <PanelAction icon="add" label={t('ar.flag.text.create')} onClick={create} />
        </PanelActions>
      )}
      <div className="conference-panel-content">
        {flags.length === 0 && <ListNotice icon="flag" text={t('ar.flags.empty')} />}
        <ul>
          {flags.map((flag) => (
            <ArFlagEntry
              key={flag.id}
              flag={flag}
              onRename={(label) =>
                sendARAction({ name: 'update_flag_label', params: { id: flag.id, label }, destination })
              }
              onDelete={() => sendARAction({ name: 'delete_flag', params: { id: flag.id }, destination })}
            />
          ))}
        </ul>
      </div>
    </div>
  );
}
