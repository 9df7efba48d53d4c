import { useEffect, useEffectEvent, useState } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createMonitoringActions } from '../monitoringActions.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { createQuickfilterItems, defaultOption, periodOf, type QuickFilterOption } from './quickFilters.ts';

export interface QuickFilters {
  options: QuickFilterOption[];
  /** The place of the current one. */
  chosen: number;
  choose(place: number): void;
  /** Counts the current one's days from today again. */
  renew(): void;
}

/** The periods to choose from. The installation's default holds until somebody chooses, in whatever language. */
export function useQuickFilters(): QuickFilters {
  const t = useTexts();
  const { language } = useKit();
  const { setFilterStartDate, setFilterEndDate } = useService(createMonitoringActions);
  const config = useWidgetsState((state) => monitoringSlice.of(state).config);
  const options = createQuickfilterItems(config, t, language);
  const [place, setPlace] = useState<number>();
  const chosen = place ?? defaultOption(options, config);

  function apply(option: QuickFilterOption | undefined) {
    const period = option && periodOf(option);
    if (!period) return;
    setFilterStartDate({ filterStartDate: period.startDate });
    setFilterEndDate({ filterEndDate: period.endDate });
  }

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
