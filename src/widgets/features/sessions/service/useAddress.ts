import { useEffect } from 'react';

import { fromAddress, NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../../shared/rules/serviceNumber.ts';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useWidgets } from '../../../app/useWidgets.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

/** Notes from another system's link, which may write JSON with apostrophes to keep its own quotes. */
function readReferral(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(text.replaceAll("'", '"'));
  }
}

/** Fills the form with what a link brought along: number, password and notes. */
export function useAddress({ params: { serviceId, servicePassword }, query }: ScreenProps): void {
  const { widgetsStore, createLogger } = useWidgets();
  const refdata = query.get('refdata');

  useEffect(() => {
    const { dispatch } = widgetsStore;
    const { action } = remoteServiceSlice;
    const number = fromAddress(serviceId, NUMBER_LENGTH);
    const password = fromAddress(servicePassword, PASSWORD_LENGTH);
    if (number) dispatch(action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', number));
    if (password) dispatch(action('REMOTE_SERVICE/SET_PROVIDE_PASSWORD', password));
  }, [widgetsStore, serviceId, servicePassword]);

  // The number comes first: another customer's takes the former notes away.
  useEffect(() => {
    const { dispatch, getState } = widgetsStore;
    // After a look at the other tab the form still has its notes.
    if (!refdata || refdata === remoteServiceSlice.of(getState()).refdata) return;
    try {
      const data = readReferral(refdata);
      dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_DATA_FROM_URL', { refdata, data }));
    } catch (error) {
      createLogger('Provide-Service').error('Could not parse referral data.', error);
    }
  }, [widgetsStore, createLogger, refdata]);
}
