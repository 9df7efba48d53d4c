import { useEffect, useRef, useState, type FormEvent, type KeyboardEvent } from 'react';

import { NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../../shared/rules/serviceNumber.ts';
import { RemoteServiceIcon } from '../../../../ui/icons/RemoteServiceIcon.tsx';
import { ServiceNumberField } from '../../../../ui/inputs/ServiceNumberField.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { ExtensionArea } from './ExtensionArea.tsx';
import { remoteServiceLocalSlice } from './lastUsed.ts';
import { missingField } from './provideRules.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import { createServiceSessions } from './serviceSessions.ts';
import { useAddress } from './useAddress.ts';
import { useComplaint } from './useComplaint.ts';
import { useExtension } from './useExtension.ts';
import { useLeftForm } from './useLeftForm.ts';

/** Where the expert enters the customer's number and password. */
export default function ProvideServiceForm(address: ScreenProps) {
  const { widgetsStore, router, createLogger } = useWidgets();
  const { dispatch } = widgetsStore;
  const serviceSessions = useService(createServiceSessions);
  const t = useTexts();
  const complain = useComplaint();
  const extension = useExtension();
  const { provideInformation, establishingConnection } = useWidgetsState(remoteServiceSlice.of);
  const { servicenumber, password } = provideInformation;
  const { lastUsedServiceNumbers } = useWidgetsState(remoteServiceLocalSlice.of);
  const [isCreating, setCreating] = useState(false);
  const passwordField = useRef<HTMLInputElement>(null);
  /** The focus went on by itself, and no key was pressed since. */
  const hasJumped = useRef(false);
  useLeftForm();
  useAddress(address);
  const { servicePassword } = address.params;
  // Whoever comes by the customer's link only presses Enter.
  useEffect(() => void (servicePassword && passwordField.current?.focus()), [servicePassword]);
  useEffect(() => dispatch(serviceSessions.requestLocalContacts()), [dispatch, serviceSessions]);

  const isBusy = establishingConnection || isCreating;

  const setNumber = (digits: string) => {
    dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', digits));
    if (digits.length !== NUMBER_LENGTH || digits === servicenumber) return;
    passwordField.current?.focus();
    hasJumped.current = true;
  };

  const connect = (event: FormEvent) => {
    event.preventDefault();
    if (isBusy) return;
    if (!extension.commitPendingEntries()) return complain('incorrectInput');
    if (!servicenumber || !password) return complain('serviceIdAndPasswordRequired');
    const missing = missingField(
      extension.config,
      remoteServiceSlice.of(widgetsStore.getState()).callInformation,
    );
    if (!missing) return dispatch(serviceSessions.provideServiceConnect());
    extension.expand(missing);
    complain(`${missing}Required`);
  };

  const holdKeys = (event: KeyboardEvent) => {
    // People who are used to pressing Tab after the number do so in the password's field, too, where the focus has come
    // by itself.
    const isHabit = event.key === 'Tab' && !event.shiftKey && event.target === passwordField.current;
    if (isHabit && hasJumped.current) event.preventDefault();
    hasJumped.current = false;
    // Only the password's field sends the form.
    const isOtherField = event.target instanceof HTMLInputElement && event.target !== passwordField.current;
    if (event.key === 'Enter' && isOtherField) event.preventDefault();
  };

  const create = async () => {
    if (!extension.commitPendingEntries()) return complain('incorrectInput');
    setCreating(true);
    const { path } = router;
    const here = path.get();
    try {
      const session = await dispatch(serviceSessions.createServiceSession());
      // A call that was accepted meanwhile has taken over this frame.
      if (path.get() === here) router.go(session);
    } catch (error) {
      createLogger('Provide-Service').error('Could not create a service session.', error);
      complain('couldNotCreateServiceSession');
      setCreating(false);
    }
  };

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it hears the keys of its fields
    <form
      id="provide-info-form"
      className="provide-info-form"
      noValidate
      onSubmit={connect}
      onKeyDown={holdKeys}
    >
      <ServiceNumberField
        label={t('provide.servicenumber')}
        value={servicenumber}
        length={NUMBER_LENGTH}
        onChange={setNumber}
        suggestions={lastUsedServiceNumbers}
        onForget={(number) =>
          dispatch(remoteServiceLocalSlice.action('REMOTE_SERVICE/REMOVE_SERVICENUMBER', number))
        }
        autoFocus={!servicenumber}
      />
      <ServiceNumberField
        label={t('provide.password')}
        value={password}
        length={PASSWORD_LENGTH}
        onChange={(digits) =>
          dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_PROVIDE_PASSWORD', digits))
        }
        inputClassName="lunderby-provide-password-input"
        inputRef={passwordField}
      />
      <ExtensionArea extension={extension} />
      <button
        type="submit"
        className="button is-primary"
        disabled={isCreating}
        aria-busy={establishingConnection}
        vuzix-focus="true"
      >
        <RemoteServiceIcon fill="currentColor" aria-hidden />
        {t('provide.button.establishConnection')}
      </button>
      <button type="button" className="button" disabled={isBusy} onClick={() => void create()}>
        {t('provide.button.createServiceSession')}
      </button>
    </form>
  );
}
