import { memo, useDeferredValue, useEffect, useMemo } from 'react';

import { FloatingButtonColumn } from '../../../../ui/bars/FloatingButtonColumn.tsx';
import { useNow } from '../../../../ui/hooks/useNow.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { useNewest } from '../../listing/useNewest.ts';
import { createAgenda } from './agenda.ts';
import { AgendaCard } from './AgendaCard.tsx';
import { choicesOf, filter, group, type AgendaMonth } from './agendaRules.ts';
import { agendaSlice } from './agendaSlice.ts';

import './agenda.css';

/** In px: there the first day stands that the month's heading doesn't hide. */
const BELOW_MONTH = 60;

/** The calls that a user has planned or is invited to. */
export default function SchedulingAgenda() {
  const { router, platformService } = useWidgets();
  const agenda = useService(createAgenda);
  const t = useTexts();
  const { calls, filters, searchText, status } = useWidgetsState(agendaSlice.of);
  const isExpert = useWidgetsState(({ user }) => user.me.user?.role === 'expert');

  useEffect(() => {
    agenda.open();
    const life = new AbortController();
    agenda.follow(life.signal);
    return () => life.abort();
  }, [agenda]);
  useNewest(agenda.refresh);
  useEffect(() => {
    if (status !== 'loaded') return;
    const wanted = agenda.dayInSight() ?? new Date().setHours(0, 0, 0, 0);
    const show = () => {
      const days = [...document.querySelectorAll<HTMLElement>('.agenda-day')];
      const next = days.find(({ dataset }) => Number(dataset.day) >= wanted) ?? days.at(-1);
      next?.scrollIntoView({ block: 'start' });
    };
    const note = () => {
      const day = document.elementFromPoint(innerWidth / 2, BELOW_MONTH)?.closest<HTMLElement>('.agenda-day');
      if (day) agenda.keepInSight(Number(day.dataset.day));
    };
    show();
    // The cards in sight get their true height only when they are drawn, which moves the day away again.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        show();
        document.addEventListener('scroll', note, { passive: true });
      });
    });
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener('scroll', note);
    };
  }, [agenda, status]);

  // The field answers each key at once, however many cards follow it.
  const searched = useDeferredValue(searchText);
  const months = useMemo(
    () => (status === 'loaded' ? group(filter(calls, filters, searched)) : []),
    [status, calls, filters, searched],
  );
  const create = () => router.go('/scheduling/create');

  return (
    <main className="agenda">
      <h1>{t('scheduling.agenda.title')}</h1>
      {calls.length > 0 && (
        <div className="agenda-filters">
          <SearchBar value={searchText} onChange={agenda.search} />
          {filters.map(({ name, enabled }) => (
            <button
              key={name}
              type="button"
              className="bar-button"
              aria-pressed={enabled}
              onClick={() => agenda.toggleYear(name)}
              vuzix-focus="true"
            >
              {name}
              <Icon name={enabled ? 'done' : 'clear'} size={20} />
            </button>
          ))}
        </div>
      )}
      {status === 'loading' && <Loader size="small" />}
      {status === 'error' && (
        <ListNotice
          icon="error_outline"
          text={t('general.label.error')}
          onRetry={() => void agenda.requestAgenda()}
        />
      )}
      {status === 'loaded' && months.length === 0 && calls.length > 0 && (
        <ListNotice icon="search_off" text={t('reusable.list.noDataFallback')} />
      )}
      {status === 'loaded' && calls.length === 0 && (
        <button type="button" className="agenda-placeholder" onClick={create} vuzix-focus="true">
          <Icon name="add_circle_outline" size={64} />
          {t('scheduling.agenda.label.noAgenda')}
        </button>
      )}
      <Months months={months} />
      {isExpert && calls.length > 0 && !platformService.isSmartGlasses() && (
        <Themed>
          <FloatingButtonColumn
            buttons={[{ icon: 'add', text: t('products.catalog.addContent'), onClick: create }]}
          />
        </Themed>
      )}
    </main>
  );
}

const Months = memo(function Months({ months }: { months: AgendaMonth[] }) {
  const { getMonthHeading, getShortDay } = useWidgets().translationService;
  // The names of months and days change with the texts.
  useTexts();
  const userID = useWidgetsState(({ user }) => user.me.user?._id);
  const now = useNow();
  const today = new Date(now).toDateString();

  return months.map(({ year, month, days }) => (
    <section key={`${year} ${month}`} className="agenda-month">
      <h2>{getMonthHeading(year, month)}</h2>
      {days.map(({ date, calls }) => (
        <div key={date.getDate()} className="agenda-day" data-day={new Date(date).setHours(0, 0, 0, 0)}>
          <p className="agenda-date" aria-current={date.toDateString() === today ? 'date' : undefined}>
            <span>{getShortDay(date)}</span>
            <b>{date.getDate()}</b>
          </p>
          {calls.map((call) => (
            <AgendaCard key={call._id} call={call} userID={userID} {...choicesOf(call, userID, now)} />
          ))}
        </div>
      ))}
    </section>
  ));
});
