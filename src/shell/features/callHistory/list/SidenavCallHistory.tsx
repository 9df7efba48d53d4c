import { MOST_CALLS_IN_A_PDF } from '../../../../protocol/callRecords.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { HistoryScreen } from '../historyScreen.ts';
import { useExports } from '../useExports.ts';
import { CallRows } from './CallRows.tsx';
import { getFilterString } from './filter.ts';
import { FilterPanel } from './FilterPanel.tsx';

import './callList.css';

interface ScreenProps {
  screen: HistoryScreen;
}

/** The list of calls, with its search, its filters and its exports. */
export function SidenavCallHistory({ screen, onPick }: ScreenProps & { onPick(callID: string): void }) {
  const { calls, filterActive, selectedCalls, selectedID } = useValue(screen);

  function pick(callID: string) {
    if (!selectedCalls) screen.change({ isListOpen: false });
    onPick(callID);
  }

  function callChecked(callID: string) {
    const others = selectedCalls?.filter((other) => other !== callID) ?? [];
    screen.change({ selectedCalls: selectedCalls?.includes(callID) ? others : [...others, callID] });
  }

  return (
    <div id="callhistorysidenav" className="call-list">
      {selectedCalls ? (
        <SelectionHead screen={screen} selectedCalls={selectedCalls} />
      ) : (
        <Head screen={screen} />
      )}
      {filterActive && !selectedCalls && <FilterPanel screen={screen} />}
      <ListState screen={screen} />
      {calls.length > 0 && (
        <CallRows {...{ calls, selectedID, selectedCalls }} onPick={pick} onCheck={callChecked} />
      )}
    </div>
  );
}

/** Says why the list is empty, or not up to date. */
export function ListState({ screen }: ScreenProps) {
  const t = useTexts();
  const { calls, filterObject, listStatus } = useValue(screen);
  if (listStatus === 'failed') {
    return <ListNotice icon="cloud_off" text={t('dialog.callhistory.error.list')} onRetry={screen.retry} />;
  }
  if (calls.length > 0) return null;
  if (listStatus === 'loading') return <ListNotice text={t('general.label.loading')} />;
  return filterObject ? (
    <ListNotice icon="search_off" text={t('dialog.callhistory.sidenav.text.nothingFound')} />
  ) : (
    <ListNotice icon="history" text={t('dialog.callhistory.sidenav.text.noCalls')} />
  );
}

function Head({ screen }: ScreenProps) {
  const t = useTexts();
  const { calls, filterActive, filterObject, filters } = useValue(screen);
  const { isOffered, addressOf } = useExports();
  const actions = () => [
    {
      icon: 'table_chart',
      text: t('dialog.callhistory.sidenav.button.exportListAsCSV'),
      href: addressOf(`export/csv?${getFilterString(filterObject)}`),
    },
    {
      icon: 'picture_as_pdf',
      text: t('dialog.callhistory.sidenav.button.exportSelectedPDFs'),
      run: () => screen.change({ selectedCalls: [] }),
    },
  ];
  return (
    <div className="call-list-head">
      <SearchBar
        value={filters.searchText}
        placeholder={t('dialog.callhistory.sidenav.text.search')}
        onChange={screen.setSearchText}
      />
      <button
        type="button"
        className="bar-button"
        aria-expanded={filterActive}
        onClick={() => screen.change({ filterActive: !filterActive })}
        vuzix-focus="true"
      >
        {t('general.button.filter')}
        <Icon name={filterActive ? 'expand_less' : 'expand_more'} />
      </button>
      {isOffered && (
        <ActionMenu
          icon="download"
          label={t('dialog.callhistory.sidenav.button.export')}
          disabled={calls.length === 0}
          actions={actions}
        />
      )}
    </div>
  );
}

function SelectionHead({ screen, selectedCalls }: ScreenProps & { selectedCalls: string[] }) {
  const t = useTexts();
  const { filterObject } = useValue(screen);
  const calls = encodeURIComponent(JSON.stringify(selectedCalls));
  const href = useExports().addressOf(`export/pdf?${getFilterString(filterObject)}&calls=${calls}`);
  // The browser follows a link after its click was handled: until then it must stand.
  const endSelection = () => setTimeout(() => screen.change({ selectedCalls: undefined }));
  return (
    <div className="call-list-head">
      <output>{`${selectedCalls.length} / ${MOST_CALLS_IN_A_PDF}`}</output>
      <button type="button" className="bar-button" autoFocus onClick={endSelection} vuzix-focus="true">
        {t('general.button.cancel')}
      </button>
      <a
        className="bar-button is-primary"
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        onClick={endSelection}
        vuzix-focus="true"
      >
        {t('general.button.download')}
      </a>
    </div>
  );
}
