import { useEffect, useRef, useState, type FormEvent } from 'react';

import { digitsOf, inGroups, NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../shared/rules/serviceNumber.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { ServiceNumberField } from '../../../ui/inputs/ServiceNumberField.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { WidgetsScreen } from '../embedded/WidgetsPage.tsx';
import { suggestionsFor, withRecent } from './recentNumbers.ts';
import { ServiceTabs } from './ServiceTabs.tsx';
import { useSessionAlerts } from './useSessionAlerts.ts';

import './service.css';

/**
 * Where an expert enters a customer's number and password.
 * Nothing opens it: people use `widgets/features/sessions/service/`.
 */
export default function Provide() {
  const { auth, callControl, platform, router, storage, toast } = useShell();
  const t = useTexts();
  const given = useValue(router.current)?.params;
  const isGiven = Boolean(given?.serviceId && given.password);
  const [serviceId, setServiceId] = useState(() => (isGiven ? digitsOf(String(given?.serviceId)) : ''));
  const [password, setPassword] = useState(() => (isGiven ? digitsOf(String(given?.password)) : ''));
  const [recent, setRecent] = useState(storage.data.previouslyUsedServiceIds);
  const form = useRef<HTMLFormElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);
  useSessionAlerts(inGroups(serviceId));

  const isExpert = auth.getRole() === 'expert';
  useEffect(() => {
    if (!isExpert) void router.go('GET_SERVICE');
  }, [isExpert, router]);

  useEffect(() => {
    const life = new AbortController();
    document.addEventListener('keydown', walkThroughSuggestions, life);
    // With the focus in a field the form hears it by itself.
    const connect = ({ key, target }: KeyboardEvent) =>
      key === 'Enter' && target === document.body && form.current?.requestSubmit();
    document.addEventListener('keydown', connect, life);
    return () => life.abort();
  }, []);

  const keep = (numbers: string[]) => {
    storage.set('previouslyUsedServiceIds', numbers);
    setRecent(numbers);
  };
  const type = (digits: string) => {
    setServiceId(digits);
    if (digits.length === NUMBER_LENGTH && digits !== serviceId) passwordField.current?.focus();
  };
  const establishServiceSession = (event: FormEvent) => {
    event.preventDefault();
    if (!serviceId || !password) {
      toast.show({ text: 'views.provide.error.serviceIdAndPasswordRequired', type: 'error' });
      return;
    }
    callControl.establishServiceSession(serviceId, password);
    keep(withRecent(recent, serviceId));
  };

  return (
    <section className="service-page">
      <h1>{t('state.title.provideService')}</h1>
      <ServiceTabs current="PROVIDE_SERVICE" />
      <form ref={form} noValidate onSubmit={establishServiceSession}>
        <ServiceNumberField
          label={t('views.main.label.serviceNumber')}
          value={serviceId}
          length={NUMBER_LENGTH}
          onChange={type}
          suggestions={platform.isPhoneApp ? [] : suggestionsFor(recent, serviceId)}
          onForget={(number) => keep(recent.filter((other) => other !== number))}
        />
        <ServiceNumberField
          label={t('views.main.label.password')}
          value={password}
          length={PASSWORD_LENGTH}
          onChange={setPassword}
          inputRef={passwordField}
        />
        <button type="submit" className="button is-primary" vuzix-focus="true">
          {t('views.provide.button.establishConnection')}
        </button>
        {storage.states.hostnameMissmatch && <p>{t('general.label.hostnameMissmatch')}</p>}
      </form>
      <WidgetsScreen page={{ name: 'PROVIDE_SERVICE', params: {} }} />
    </section>
  );
}

/** Up and down go round and round through the suggested numbers. */
function walkThroughSuggestions(event: KeyboardEvent) {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  const suggestions = [
    ...document.querySelectorAll<HTMLElement>('.number-field-suggestions button:first-child'),
  ];
  if (!step || suggestions.length === 0) return;
  event.preventDefault();
  const focused = suggestions.findIndex((suggestion) => suggestion === document.activeElement);
  const next = focused < 0 && step < 0 ? -1 : focused + step;
  suggestions.at(next % suggestions.length)?.focus();
}
