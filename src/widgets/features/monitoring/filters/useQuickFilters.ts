import { useEffect, useEffectEvent, useState } from 'react';

import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { getDateFilter } from '../calendar.ts';
import { createMonitoringActions } from '../monitoringActions.ts';
import { monitoringSlice, type Monitoring } from '../monitoringSlice.ts';
import { createQuickfilterItems, defaultOption, periodOf, type QuickFilterOption } from './quickFilters.ts';

export interface QuickFilters {
  options: QuickFilterOption[];
  /** The place of the current one. */
  chosen: number;
  choose(place: number): void;
  /** Counts the current one's days from today again. */
  renew(): void;
}

interface Left extends Pick<Monitoring, 'filterStartDate' | 'filterEndDate' | 'selectableTeamFilters'> {
  place?: number;
}

const NOTHING: Left = { filterStartDate: null, filterEndDate: null, selectableTeamFilters: [] };

/**
 * The periods to choose from. The installation's default holds until somebody chooses, in whatever language. Whoever comes
 * back from a call finds their period and teams again.
 */
export function useQuickFilters(): QuickFilters {
  const t = useTexts();
  const { language } = useKit();
  const { setFilterStartDate, setFilterEndDate, setFilterMonthAmount, setSelectableTeamFilters } =
    useService(createMonitoringActions);
  const { config, filterStartDate, filterEndDate, selectableTeamFilters } = useWidgetsState(
    monitoringSlice.of,
  );
  const options = createQuickfilterItems(config, t, language);
  const { view: left, keep } = useBookmark('ADMIN monitoring filters', NOTHING);
  const [place, setPlace] = useState(left.place);
  const chosen = place ?? defaultOption(options, config);

  function apply(option: QuickFilterOption | undefined) {
    const period = option && periodOf(option);
    if (!period) return;
    setFilterStartDate({ filterStartDate: period.startDate });
    setFilterEndDate({ filterEndDate: period.endDate });
  }

  const begin = useEffectEvent(() => {
    const { calculatedStartDate, calculatedEndDate, monthAmount } = getDateFilter(
      left.filterStartDate,
      left.filterEndDate,
    );
    setFilterStartDate({ filterStartDate: calculatedStartDate });
    setFilterEndDate({ filterEndDate: calculatedEndDate });
    setFilterMonthAmount({ filterMonthAmount: monthAmount });
    setSelectableTeamFilters(left.selectableTeamFilters);
  });
  useEffect(() => begin(), []);
  useEffect(
    () => keep({ place, filterStartDate, filterEndDate, selectableTeamFilters }),
    [keep, place, filterStartDate, filterEndDate, selectableTeamFilters],
  );

  const hasOptions = config.filter?.quickfilter !== undefined;
  const applyDefault = useEffectEvent(() => apply(options[chosen]));
  useEffect(() => {
    if (hasOptions) applyDefault();
  }, [hasOptions]);

  return {
    options,
    chosen,
    renew: () => apply(options[chosen]),
    choose(next) {
      setPlace(next);
      apply(options[next]);
    },
  };
}
