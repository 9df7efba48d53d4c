import Divider from '@mui/material/Divider';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { DateField, type DateFieldProps } from '../../../../ui/inputs/dates/DateField.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { endOf, startOf } from '../calendar.ts';
import { createMonitoringActions } from '../monitoringActions.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { TeamFilters } from './TeamFilters.tsx';
import type { QuickFilters } from './useQuickFilters.ts';

const EARLIEST = new Date(2010, 0, 1);
const endOfToday = () => endOf('days', new Date());

interface FilterBarProps {
  quickFilters: QuickFilters;
  hasEnd: boolean;
}

/** Which period and which teams the statistics are about. */
export function FilterBar({ quickFilters, hasEnd }: FilterBarProps) {
  const t = useTexts();
  const { setFilterStartDate, setFilterEndDate } = useService(createMonitoringActions);
  const { filterStartDate, filterEndDate } = useWidgetsState(monitoringSlice.of);
  const isLocked = quickFilters.options[quickFilters.chosen]?.type !== 'custom';
  return (
    <section className="monitoring-filter" aria-label={t('reusable.filter')}>
      <QuickFilterMenu {...quickFilters} />
      <PeriodEnd
        label={t('monitoring.filter.label.filter.startDate')}
        value={filterStartDate}
        min={EARLIEST}
        disabled={isLocked}
        onChange={(date) => {
          setFilterStartDate({ filterStartDate: startOf('days', date) });
          if (!hasEnd && filterEndDate && date > filterEndDate)
            setFilterEndDate({ filterEndDate: endOfToday() });
        }}
      />
      {hasEnd && (
        <PeriodEnd
          label={t('monitoring.filter.label.filter.endDate')}
          value={filterEndDate}
          min={filterStartDate ?? EARLIEST}
          disabled={isLocked}
          onChange={(date) => setFilterEndDate({ filterEndDate: endOf('days', date) })}
        />
      )}
      <TeamFilters />
    </section>
  );
}

function QuickFilterMenu({ options, chosen, choose, renew }: QuickFilters) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const { setFilterStartDate } = useService(createMonitoringActions);
  const filterStartDate = useWidgetsState((state) => monitoringSlice.of(state).filterStartDate);
  const [button, setButton] = useState<HTMLElement | null>(null);
  const current = options[chosen];
  return (
    <div className="monitoring-quick-filter">
      <button
        type="button"
        className="button"
        onClick={() => {
          if (current?.type !== 'custom') renew();
          else if (filterStartDate) setFilterStartDate({ filterStartDate: startOf('days', filterStartDate) });
        }}
        vuzix-focus="true"
      >
        {current && 'label' in current ? current.label : ''}
      </button>
      <button
        type="button"
        className="button"
        aria-label={t('monitoring.filter.tooltip.quick-filter')}
        aria-haspopup="menu"
        aria-expanded={button !== null}
        onClick={({ currentTarget }) => setButton(currentTarget.parentElement)}
        vuzix-focus="true"
      >
        <Icon name="arrow_drop_down" />
      </button>
      <Menu
        id="menu-quick-filter"
        open={button !== null}
        anchorEl={button}
        onClose={() => setButton(null)}
        slotProps={{ transition: { onEntered: updateKeyFocus, onExited: updateKeyFocus } }}
      >
        {options.map((option, place) =>
          // oxlint-disable react/no-array-index-key -- the options keep their places, and some share a label
          option.type === 'divider' ? (
            <Divider key={place} />
          ) : (
            <MenuItem
              key={place}
              selected={place === chosen}
              sx={{ '&&': { minHeight: 48 } }}
              onClick={() => {
                setButton(null);
                choose(place);
              }}
            >
              {` ${option.label}`}
            </MenuItem>
          ),
        )}
      </Menu>
    </div>
  );
}

interface PeriodEndProps extends Pick<DateFieldProps, 'label' | 'value' | 'disabled'> {
  min: Date;
  onChange(date: Date): void;
}

/**
 * What is typed passes through dates that are none, or lie too far away: those change nothing. A day beyond the other end
 * counts: whoever moves the whole period types one end first.
 */
function PeriodEnd({ value, min, onChange, ...field }: PeriodEndProps) {
  const [typed, setTyped] = useState<Date | null>();
  // The page may have been open since yesterday: who comes to the field finds it drawn anew.
  const [, setReached] = useState<Date>();
  const today = endOfToday();
  return (
    <div
      className="monitoring-date"
      onFocus={() => setReached(new Date())}
      onBlur={() => setTyped(undefined)}
    >
      <DateField
        {...field}
        min={min}
        max={today}
        value={typed === undefined ? value : typed}
        onClose={() => setTyped(undefined)}
        onChange={(date) => {
          setTyped(date);
          if (date && date >= EARLIEST && date <= today) onChange(date);
        }}
      />
    </div>
  );
}
