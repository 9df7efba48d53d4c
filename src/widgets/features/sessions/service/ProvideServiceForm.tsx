import { useSnackbar } from 'notistack';
import { Suspense, useRef, useState, type FormEvent } from 'react';

import { NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../../shared/serviceNumber.ts';
import { Icon } from '../../../../ui/Icon.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { ServiceNumberField } from '../../../../ui/ServiceNumberField.tsx';
import type { ScreenProps } from '../../../app/routes.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { useAddress } from '../useAddress.ts';
import { remoteServiceLocalSlice } from './lastUsed.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import { createServiceSessions } from './serviceSessions.ts';

// Its window arrives beside the form, which is there to be filled in first.
const SessionAlert = lazyPart(() => import('./SessionAlert.tsx'));

/** Where the expert enters the customer's number and password. */
export default function ProvideServiceForm(address: ScreenProps) {
  const { widgetsStore, router, createLogger } = useWidgets();
  const { dispatch } = widgetsStore;
  const serviceSessions = useService(createServiceSessions);
  const t = useTexts();
  const { enqueueSnackbar } = useSnackbar();
  const { provideInformation, establishingConnection } = useWidgetsState(remoteServiceSlice.of);
  const { servicenumber, password } = provideInformation;
  const { lastUsedServiceNumbers } = useWidgetsState(remoteServiceLocalSlice.of);
  const [isCreating, setCreating] = useState(false);
  const passwordField = useRef<HTMLInputElement>(null);
  useAddress(address);

  const isBusy = establishingConnection || isCreating;
  const complain = (key: string) =>
    enqueueSnackbar(t(`provide.provideService.snackbarInformation.${key}`), {
      variant: 'error',
      preventDuplicate: true,
      anchorOrigin: { vertical: 'bottom', horizontal: 'center' },
    });

  const setNumber = (digits: string) => {
    dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', digits));
    if (digits.length === NUMBER_LENGTH && digits !== servicenumber) passwordField.current?.focus();
  };

  const connect = (event: FormEvent) => {
    event.preventDefault();
    if (isBusy) return;
    if (servicenumber && password) dispatch(serviceSessions.provideServiceConnect());
    else complain('serviceIdAndPasswordRequired');
  };

  const create = async () => {
    setCreating(true);
    try {
      router.go(await dispatch(serviceSessions.createServiceSession()));
    } catch (error) {
      createLogger('Provide-Service').error('Could not create a service session.', error);
      complain('couldNotCreateServiceSession');
      setCreating(false);
    }
  };

  return (
    <form id="provide-info-form" className="provide-info-form" noValidate onSubmit={connect}>
      <ServiceNumberField
        label={t('provide.servicenumber')}
        value={servicenumber}
        length={NUMBER_LENGTH}
        onChange={setNumber}
        // The form is sent from its last field.
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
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
        inputRef={passwordField}
      />
      <button
        type="submit"
        className="button is-primary"
        disabled={isCreating}
        aria-busy={establishingConnection}
        vuzix-focus="true"
      >
        <Icon name="support_agent" />
        {t('provide.button.establishConnection')}
      </button>
      <button type="button" className="button" disabled={isBusy} onClick={() => void create()}>
        {t('provide.button.createServiceSession')}
      </button>
      <Suspense>
        <SessionAlert />
      </Suspense>
    </form>
  );
}
