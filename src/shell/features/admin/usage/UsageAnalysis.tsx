import MenuItem from '@mui/material/MenuItem';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';

import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { PendingRecords } from '../../../components/records/PendingRecords.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createAdminService } from '../adminService.ts';
import { ViewFrame } from '../ViewFrame.tsx';
import { fetchUsage, type DataKind, type UsageRows } from './usageFetch.ts';
import { CallTable, UserTable } from './UsageTables.tsx';

import './usage.css';

const LABEL = 'admin.analysis.label';

interface Choice {
  selectedTeams: string[];
  selectedFilterData: DataKind | '';
}

/** The members of chosen teams with their sign-ins, or the calls that they took part in. */
export default function UsageAnalysis() {
  const { bookmarks, http, logger, toast } = useShell();
  const adminService = useService(createAdminService);
  const t = useTexts();
  const list = useRecords(adminService.getTeams);
  const { records } = list;
  const isKnown = Array.isArray(records);
  const teams = isKnown ? records : [];
  const { view, change } = useBookmark<Choice>('ADMIN usage-analysis', {
    selectedTeams: [],
    selectedFilterData: '',
  });
  const { selectedTeams, selectedFilterData } = view;
  const [found, setFound] = useState<UsageRows | null>(null);
  const [hasFailed, setFailed] = useState(false);
  /** In percent, while a fetch runs. */
  const [progress, setProgress] = useState<number | null>(null);
  const running = useRef<AbortController>(null);
  const stop = useCallback(() => {
    running.current?.abort();
    running.current = null;
  }, []);
  useEffect(() => stop, [stop]);

  const fail = (error?: unknown) => {
    if (error) logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
  };

  async function fetchAll(chosen: string[], kind: DataKind | '') {
    if (running.current) return;
    if (chosen.length === 0 || !kind) return fail();
    const { signal } = (running.current = new AbortController());
    setProgress(0);
    setFailed(false);
    const members = teams.filter(({ _id }) => chosen.includes(_id)).flatMap(({ user }) => user ?? []);
    try {
      const tell = (percent: number) => signal.aborted || setProgress(percent);
      const answer = await fetchUsage({ http }, members, kind, tell, signal);
      if (!signal.aborted) setFound(answer);
    } catch (error) {
      if (!signal.aborted) {
        fail(error);
        setFailed(true);
      }
    }
    if (signal.aborted) return;
    running.current = null;
    setProgress(null);
  }

  function selectionChanged(chosen: string[], kind: DataKind | '') {
    // The tables, too, begin anew.
    bookmarks.forget('ADMIN usage-analysis');
    change({ selectedTeams: chosen, selectedFilterData: kind });
    // Figures of another choice would be read as those of this one.
    stop();
    setFound(null);
    if (chosen.length > 0 && kind) return void fetchAll(chosen, kind);
    setProgress(null);
    setFailed(false);
  }

  const showLeft = useEffectEvent(() => {
    if (selectedTeams.length > 0 && selectedFilterData) void fetchAll(selectedTeams, selectedFilterData);
  });
  useEffect(() => {
    // oxlint-disable-next-line react/set-state-in-effect -- it tells how far the request is
    if (isKnown) showLeft();
  }, [isKnown]);

  const actions = (
    <button
      type="button"
      className="bar-button"
      aria-busy={progress !== null}
      onClick={() => void fetchAll(selectedTeams, selectedFilterData)}
      vuzix-focus="true"
    >
      <Icon name="navigation:refresh" />
      {t('admin.analysis.button.refresh')}
    </button>
  );
  return (
    <ViewFrame actions={actions}>
      {!isKnown && <PendingRecords {...list} />}
      {isKnown && (
        <div className="usage-choices">
          <StyledTextField
            select
            fullWidth
            label={t(`${LABEL}.selectCustomerTeam`)}
            value={selectedTeams}
            onChange={({ target }) => selectionChanged([target.value].flat(), selectedFilterData)}
            slotProps={{ select: { multiple: true } }}
          >
            {teams.map(({ _id, name }) => (
              <MenuItem key={_id} value={_id}>
                {name}
              </MenuItem>
            ))}
          </StyledTextField>
          {selectedTeams.length > 0 && (
            <StyledTextField
              select
              fullWidth
              label={t(`${LABEL}.selectData`)}
              value={selectedFilterData}
              onChange={({ target }) => selectionChanged(selectedTeams, target.value as DataKind)}
            >
              <MenuItem value="userdata">{t('admin.analysis.option.userData')}</MenuItem>
              <MenuItem value="calldata">{t('admin.analysis.option.callData')}</MenuItem>
            </StyledTextField>
          )}
        </div>
      )}
      {progress !== null && (
        <output className="usage-progress">
          <Loader size="small" />
          {progress}%
        </output>
      )}
      {progress === null && Array.isArray(records) && !(hasFailed && !found) && <Found found={found} />}
      {progress === null && hasFailed && !found && (
        <ListNotice
          icon="cloud_off"
          text={t('general.label.systemNotReachable')}
          onRetry={() => void fetchAll(selectedTeams, selectedFilterData)}
        />
      )}
    </ViewFrame>
  );
}

function Found({ found }: { found: UsageRows | null }) {
  const t = useTexts();
  if (!found) return <ListNotice icon="device:data_usage" text={t('admin.analysis.text.noData')} />;
  if (found.rows.length === 0) return <ListNotice icon="search_off" text={t('general.label.noMatches')} />;
  return found.kind === 'userdata' ? <UserTable users={found.rows} /> : <CallTable calls={found.rows} />;
}
