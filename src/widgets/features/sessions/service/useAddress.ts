import { useEffect } from 'react';

import { fromAddress, NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../../shared/rules/serviceNumber.ts';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useWidgets } from '../../../app/useWidgets.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import { useNotes } from './useNotes.ts';

/** Fills the form with what a link brought along: number, password and notes. */
export function useAddress({ params: { serviceId, servicePassword }, query }: ScreenProps): void {
  const { widgetsStore } = useWidgets();
  useNotes(query.get('refdata'));

  useEffect(() => {
    const { dispatch } = widgetsStore;
    const { action } = remoteServiceSlice;
    const number = fromAddress(serviceId, NUMBER_LENGTH);
    const password = fromAddress(servicePassword, PASSWORD_LENGTH);
    if (number) dispatch(action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', number));
    if (password) dispatch(action('REMOTE_SERVICE/SET_PROVIDE_PASSWORD', password));
  }, [widgetsStore, serviceId, servicePassword]);
}
