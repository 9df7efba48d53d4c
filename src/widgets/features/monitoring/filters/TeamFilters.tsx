import Tooltip from '@mui/material/Tooltip';
import { useMemo, useRef, useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { LoadNotice } from '../LoadNotice.tsx';
import { createMonitoringActions } from '../monitoringActions.ts';
import { monitoringSlice, type TeamFilter } from '../monitoringSlice.ts';
import { applyFilter, EMPTY_FILTER, teamName } from './teamFilters.ts';
import { prepareTeamsData } from './teamTree.ts';
import { VirtualizedTreeView } from './VirtualizedTreeView.tsx';

/** Chooses the teams whose figures are shown: one team of each filter, and all filters at once. */
export function TeamFilters() {
  const t = useTexts();
  const { setSelectableTeamFilters } = useService(createMonitoringActions);
  const filters = useWidgetsState((state) => monitoringSlice.of(state).selectableTeamFilters);
  const [edited, setEdited] = useState<TeamFilter>();
  const adder = useRef<HTMLButtonElement>(null);
  const explanation = t('monitoring.filter.label.no-filter-active');

  return (
    <div className="monitoring-teams">
      <span>{t('monitoring.filter.label.teamfilter')}</span>
      <Tooltip title={explanation} enterTouchDelay={0}>
        <button type="button" className="icon-button" aria-label={explanation} vuzix-focus="true">
          <Icon name="info" />
        </button>
      </Tooltip>
      <span>:</span>
      {filters.map((filter) => {
        const names =
          filter.selectedTeams.map(teamName).join(',') ||
          t('monitoring.filter.label.filter.all-teams-selected');
        return (
          <span key={filter.id} className="monitoring-chip">
            <button type="button" title={names} onClick={() => setEdited(filter)} vuzix-focus="true">
              {names}
            </button>
            <IconButton
              icon="cancel"
              label={`${t('general.button.delete')}: ${names}`}
              onClick={() => {
                // This button goes, and the focus with it.
                adder.current?.focus();
                setSelectableTeamFilters(filters.filter(({ id }) => id !== filter.id));
              }}
            />
          </span>
        );
      })}
      <button
        ref={adder}
        type="button"
        className="monitoring-chip is-new"
        aria-label={t('monitoring.filter.label.add-filter')}
        onClick={() => setEdited(EMPTY_FILTER)}
        vuzix-focus="true"
      >
        +
      </button>
      {edited && (
        <TeamFilterDialog
          filter={edited}
          onClose={() => setEdited(undefined)}
          onApply={(filter) => {
            setSelectableTeamFilters(applyFilter(filters, filter));
            setEdited(undefined);
          }}
        />
      )}
    </div>
  );
}

interface TeamFilterDialogProps {
  filter: TeamFilter;
  onApply(filter: TeamFilter): void;
  onClose(): void;
}

function TeamFilterDialog({ filter, onApply, onClose }: TeamFilterDialogProps) {
  const t = useTexts();
  const { width, height } = useWindowSize();
  const teams = useWidgetsState((state) => monitoringSlice.of(state).selectableTeams);
  const standing = useValue(useService(createMonitoringActions).loads).updateSelectableTeams;
  // That there are none is known only by an answer.
  const isMissing = teams.length === 0 && standing !== undefined;
  const nodes = useMemo(() => prepareTeamsData(teams), [teams]);
  const [selectedTeams, setSelectedTeams] = useState(filter.selectedTeams);
  const [searchText, setSearchText] = useState('');
  const title = t('monitoring.filter.label.add-filter');
  return (
    <DialogWindow
      className="monitoring-team-dialog"
      fullScreen={width < 501 || height <= 420}
      onClose={onClose}
    >
      <DialogFrame
        title={title}
        actions={
          <>
            <DialogButton onClick={onClose}>{t('general.button.cancel')}</DialogButton>
            <DialogButton variant="contained" onClick={() => onApply({ ...filter, selectedTeams })}>
              {t('general.button.apply')}
            </DialogButton>
          </>
        }
      >
        {standing === 'running' && isMissing && <Loader size="small" />}
        {isMissing ? (
          <LoadNotice loads={['updateSelectableTeams']} />
        ) : (
          <VirtualizedTreeView
            label={t('monitoring.teams.display-text')}
            nodes={nodes}
            nodeSize={50}
            height={500}
            selectedNodes={selectedTeams}
            onChange={setSelectedTeams}
            searchText={searchText}
            onSearchTextChanged={setSearchText}
          />
        )}
      </DialogFrame>
    </DialogWindow>
  );
}
