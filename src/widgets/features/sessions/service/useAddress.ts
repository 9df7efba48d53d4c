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
    const { dispatch, getState } = widgetsStore;
    const { action, of } = remoteServiceSlice;
    const link = JSON.stringify([serviceId, servicePassword, refdata]);
    // After a look at the other tab the form still has what was written over it.
    if (link === of(getState()).link) return;
    dispatch(action('REMOTE_SERVICE/SET_LINK', link));
    const number = fromAddress(serviceId, NUMBER_LENGTH);
    const password = fromAddress(servicePassword, PASSWORD_LENGTH);
    // The number comes first: another customer's takes the former notes away.
    if (number) dispatch(action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', number));
    if (password) dispatch(action('REMOTE_SERVICE/SET_PROVIDE_PASSWORD', password));
    if (!refdata) return;
    try {
      dispatch(action('REMOTE_SERVICE/SET_DATA_FROM_URL', readReferral(refdata)));
    } catch (error) {
      createLogger('Provide-Service').error('Could not parse referral data.', error);
    }
  }, [widgetsStore, createLogger, serviceId, servicePassword, refdata]);
}
